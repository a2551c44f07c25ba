/*
 * Searches the editor's windows for controls that offer help but have none. Walk checks a window
 * and all its controls, then clicks the buttons that may open something, and does the same with
 * each window that appears. Window names already seen are kept in a set, which ends the recursion
 * when windows lead to each other. The tests start the walk at the editor and behind menu
 * commands.
 */
#include <set>

#include "gui/controls/button.h"
#include "gui/layout/stml/stml.h"
#include "help/help_page.h"
#include "platform/keys.h"
#include "shell_fixture.h"

namespace {

class EditorHelp : public ShellFixture {
public:
    /// Looks at a window, and at all that its buttons open.
    void Walk(RControl& window) {
        if (!seen.insert(window.GetName().ToUTF8()).second) return;
        // Collected before the first click and held weakly, because a click may destroy other
        // buttons or the window itself.
        std::vector<RWeakPtr<RControl>> buttons;
        Check(window, buttons);
        const RWeakPtr<RControl> alive = &window;
        for (const RWeakPtr<RControl>& button : buttons) {
            if (!button || !button->IsShown() || !button->IsEnabled()) continue;
            const int before = CountShownWindows();
            Click(*button);
            if (CountShownWindows() > before) Walk(Top());
            // Closes whatever the click left open, so that the next button starts from the same
            // number of windows.
            for (int open = CountShownWindows(); open > before; open--) CloseFromDesktop(TopWindow());
            // The weak pointer is tested first, since the reference to the window is invalid once
            // the window is gone.
            if (!alive || !window.IsWindowVisible()) return;
        }
    }

    std::set<std::string> seen;

private:
    static void Check(RControl& control, std::vector<RWeakPtr<RControl>>& buttons) {
        SCOPED_TRACE(control.GetName().ToUTF8());
        const RHelpPage page(control);
        EXPECT_NO_THROW(RSTML().SetText(page.GetMarkup()));
        // Help counts as offered only if the control has a caption, shows the help button in it
        // and does not use its parent's text.
        const bool offersHelp = control.GetCaptionType() != RCaptionType::None &&
                                (control.GetShowHelp() & kCaptionHelp) && !control.flags.useParentHelp;
        EXPECT_FALSE(offersHelp && page.IsEmpty());
        if (MayOpenAWindow(control)) buttons.push_back(&control);
        for (RControl& child : control.GetChildren()) Check(child, buttons);
    }

    /// Chance would lead another way each time.
    static bool MayOpenAWindow(const RControl& control) {
        const auto* button = dynamic_cast<const RButton*>(&control);
        // Leaves out buttons that end a dialog, which would close the window being walked, and
        // those that only switch a setting.
        if (!button || button->modalValue != kModalNone || button->switchable) return false;
        const RString name = button->GetName();
        if (name == "ok" || name == "onlinepresetexchangenow") return false;  // no files, no network
        if (button->GetControlType() == RControlType::CaptionButton && !name.StartsWithNoCase("Button"))
            return false;
        return (name + button->GetContent().GetText()).FindNoCase("random") < 0;
    }
};

}  // namespace

TEST_F(EditorHelp, NoHelpThatAButtonOffersIsEmpty) {
    Walk(Editor());
    // These windows prove that the walk really got far; if it stopped early, it would find no
    // empty help and pass.
    for (const char* far : {"ModulatorEditor4", "ParameterSelector", "RSignalGeneratorHarmonicsGenerator"})
        EXPECT_TRUE(seen.contains(far)) << far;

    // In the middle of this button lies its slider.
    RControl& button = Find(Editor(), "multiparam0");
    Click(button, {Middle(button).x, 8});
    Walk(Top());
    EXPECT_TRUE(seen.contains("MultiParameterEditor1"));
}

TEST_F(EditorHelp, NorIsAnyBehindTheMenu) {
    for (const Command command : {Settings, MIDISettings, Style, ContactSupport, SubmitPreset}) {
        SCOPED_TRACE(command);
        const int before = CountShownWindows();
        Choose(command);
        // Without a new window, Top would be no window of this command, and the walk would check
        // the wrong one.
        ASSERT_GT(CountShownWindows(), before);
        // Each command starts afresh, so a window reached by an earlier one is walked again.
        seen.clear();
        Walk(Top());
        for (int open = CountShownWindows(); open > before; open--) CloseFromDesktop(TopWindow());
    }
}

TEST_F(EditorHelp, TheFrameHasItsDocumentationTexts) {
    EXPECT_FALSE(Editor().GetHelp().IsEmpty());
    for (const char* key : {"random", "presetbutton", "ChannelMode", "settings"})
        EXPECT_FALSE(CaptionButton(Editor(), key).GetHelp().IsEmpty()) << key;
    for (const RControl& control : Find(Editor(), "AGC").GetParent()->GetChildren())
        EXPECT_FALSE(control.GetHelp().IsEmpty()) << control.GetName().ToUTF8();

    RControl& button = Find(Editor(), "AGC");
    // The pointer only rests on the button; F1 has to open the help without a click.
    MoveTo(button, Middle(button));
    PressKey(RKey::F1);
    EXPECT_EQ(Top().GetName(), "help");
}
