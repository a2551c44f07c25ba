/*
 * Checks the buttons in the captions of panels and windows: where they stand, when they react and
 * what they do. The fixture is its own help service and event target, so clicks end up in log,
 * which the tests compare as a whole. Tests set captions, flags and buttons first, then call Show,
 * and reach the real button behind a caption object through ButtonOf. Changes made after Show need
 * a Refresh of the panel to reach the buttons.
 */
#include <map>

#include "control_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/help_service.h"
#include "gui/controls/panel.h"
#include "gui/controls/tab_set.h"
#include "gui/layout/side_layout.h"
#include "gui/raster/font.h"
#include "gui/style/style.h"

namespace {
class CaptionBar : public ControlFixture, public REventTarget, public RHelpService {
public:
    CaptionBar() {
        // The service points to this object, so the destructor has to take it out again before the
        // fixture is gone.
        RHelpService::Install(this);
        panel.SetCaption("Synchronization");
        panel.SetHelp("Follows the host.");
        panel.AddLayout<RLayoutTop>().Insert(inside);
        panel.AddClient<RTabSet>();  // makes the window resizable
    }
    ~CaptionBar() override { RHelpService::Install(nullptr); }

    void Show() {
        window.ShowModeless();
        Pump();
    }
    RCaptionButton& AddSwitch() {
        // The caption button and the button named inside share isOn, so a test sees from one flag
        // whether either of them has worked.
        auto& object = panel.AddCaptionButton(std::make_unique<RCaptionButton>("on", RStdIcon::Enable, isOn));
        object.OnClick.Connect(this, &CaptionBar::OnSwitch);
        return object;
    }
    RButton& ButtonOf(const RCaptionButton& object) {
        return *panel.GetStyle().GetCaptionButton(panel, object);
    }
    /// From the right to the left.
    static std::string ListButtons(const RControl& control) {
        // The map sorts by key, and the negated position puts the rightmost button first: x = 200
        // becomes -200 and comes before -170. Invisible buttons are left out.
        std::map<int, std::string> names;
        for (const RControl& child : control.GetChildren())
            if (child.GetName() == "CaptionPanel" && child.IsVisible())
                for (const RControl& button : child.GetChildren())
                    if (button.IsVisible()) names[-button.position.x] = button.GetName().ToUTF8();
        std::string list;
        for (const auto& entry : names) list += entry.second + " ";
        return list;
    }

    void OnSwitch(const ROnItemParams<RCaptionButton*>& click) {
        EXPECT_EQ(click.sender, &panel);
        // isOn has already changed when the event arrives, so the log shows the new state.
        log += isOn ? "on " : "off ";
    }
    void ShowControlHelp(RControl& about, Request) override {
        log += "help:" + about.GetName().ToUTF8() + " ";
    }
    void GenerateDocumentation(RControl&) override { log += "manual "; }
    void SavePicture(RControl&) override { log += "picture "; }

    bool isOn = false;
    std::string log;
    RWindow window{nullptr, "", "W"};
    // The order of these members matters: the panel is made by the window, and the inner button by
    // the panel with a reference to isOn.
    RPanel& panel = window.AddClient<RPanel>("Sync");
    RButton& inside = panel.Add<RButton>("inside", "Inside", isOn);
};
}  // namespace

TEST_F(CaptionBar, ButtonsLineUpFromTheRightAndLeaveRoomForTheText) {
    RCaptionButton& first = panel.AddCaptionButton("reset", "MIDI reset");
    RCaptionButton& hidden = panel.AddCaptionButton("hidden", "Hidden");
    RCaptionButton& last = panel.AddCaptionButton("rate", "Set Rate");
    first.separated = true;
    // A hidden button still uses up its number, which is why the list below has Button2 and
    // Button0 but no Button1.
    hidden.visible = false;
    panel.flags.collapsable = true;
    window.SetShowHelp(kCaptionClose | kCaptionMaximize);
    Show();

    EXPECT_EQ(ListButtons(window), "Close Maximize ");
    EXPECT_EQ(ListButtons(panel), "Collapse Help Button2 Button0 ");
    // 3 pixels lie between neighbours, and a separated button adds 8. The right edge belongs to
    // the button, hence the - 1.
    EXPECT_EQ(ButtonOf(last).GetRect().left - ButtonOf(first).GetRect().right - 1, 3 + 8);
    EXPECT_GT(ButtonOf(first).position.x,
              panel.GetStyle().GetFont(RStdFont::Large1).GetTextWidth(panel.GetCaption()));

    // Destroys the caption objects, so first, hidden and last must not be used from here on. The
    // standard buttons stay.
    panel.DeleteOwnedObjects();
    panel.Refresh();
    EXPECT_EQ(ListButtons(panel), "Collapse Help ");
    panel.SetCaptionType(RCaptionType::None);
    EXPECT_EQ(ListButtons(panel), "");
}

TEST_F(CaptionBar, ASwitchWorksWhileItsOwnPanelIsDisabled) {
    RCaptionButton& object = AddSwitch();
    panel.SetEnabled(false);
    Show();

    // The disabled panel blocks the button inside it, while the switch in its caption goes on
    // working, so that it can turn the panel on again.
    Click(inside);
    EXPECT_FALSE(isOn);
    Click(ButtonOf(object));
    Click(ButtonOf(object));
    EXPECT_EQ(log, "on off ");

    object.enabled = false;
    panel.Refresh();
    Click(ButtonOf(object));
    object.enabled = true;
    panel.Refresh();
    // The switch is enabled again by now, but a window that disables its children stops it too,
    // and the log stays as it was.
    window.flags.enablesChildren = false;
    Click(ButtonOf(object));
    EXPECT_EQ(log, "on off ");
}

TEST_F(CaptionBar, TwoQuickClicksOnAButtonAreTwoClicks) {
    RCaptionButton& object = AddSwitch();
    panel.flags.collapsable = true;
    Show();
    // Both clicks must switch, on and off again. The panel is collapsable, so a double click
    // passed on to its caption would collapse it.
    DoubleClick(ButtonOf(object), Middle(ButtonOf(object)));
    EXPECT_EQ(log, "on off ");
    EXPECT_FALSE(panel.IsCollapsed());
}

TEST_F(CaptionBar, AButtonMayOutliveItsObject) {
    RCaptionButton& object = AddSwitch();
    Show();
    RButton& button = ButtonOf(object);
    // No Refresh follows, so the button is still there while its caption object is gone. The click
    // must find that out and do nothing.
    panel.DeleteOwnedObjects();
    Click(button);
    EXPECT_FALSE(isOn);
    EXPECT_EQ(log, "");
}

TEST_F(CaptionBar, HelpDoesMoreWithAllThreeModifiers) {
    Show();
    RControl& help = Find(panel, "Help");
    Click(help);
    // Without the modifiers a right click adds nothing to the log; with them the left click makes
    // the manual and the right click the picture.
    RightClick(help);
    Hold(RModifier::Keys);
    Click(help);
    RightClick(help);
    EXPECT_EQ(log, "help:Sync manual picture ");
}

TEST_F(CaptionBar, StandardButtonsAndDoubleClicksWorkTheirControl) {
    panel.flags.collapsable = true;
    Show();

    Click(Find(panel, "Collapse"));
    EXPECT_EQ(panel.GetHeight(), 29 + 6);
    // A double click on the caption undoes the collapse, and further down it undoes the maximizing
    // of the window in the same way.
    DoubleClick(panel, {20, 12});
    EXPECT_FALSE(panel.IsCollapsed());

    Click("Maximize");
    EXPECT_TRUE(window.IsMaximized());
    EXPECT_TRUE(Find<RButton>("Maximize").IsSwitched());
    DoubleClick(window, {20, 16});
    EXPECT_FALSE(window.IsMaximized());

    Click("Close");
    EXPECT_EQ(CountShownWindows(), 0);
}
