/*
 * Opens questions, error boxes and the text viewer over a main window and checks how keys, buttons
 * and outside events end them. A modal call runs inside Run and writes its result to a member or
 * local once it returns, so the test can act while it waits. The last test does without the
 * fixture and lends a window system to the module.
 */
#include "gui/dialogs/message_dialog.h"

#include "control_fixture.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/static.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/dialogs/windows_module.h"
#include "module/module.h"

namespace {
class MessageDialogTest : public ControlFixture {
public:
    MessageDialogTest() { window->Show(); }
    void Ask(bool defaultYes) {
        // An empty answer means that the question is still open, which tells an ignored key from a
        // no.
        answer.reset();
        Run([=, this] { answer = RMessageDialog::AskQuestion("Really?", window.get(), defaultYes); });
    }
    std::string Message() { return Find<RStatic>("Info").GetContent().GetText().ToUTF8(); }

    std::unique_ptr<RWindow> window = std::make_unique<RWindow>(nullptr, "", "Main", RPoint{200, 100});
    std::optional<bool> answer;
};

TEST_F(MessageDialogTest, AQuestionIsAnsweredByItsButtonsAlone) {
    for (const bool defaultYes : {false, true}) {
        Ask(defaultYes);
        // Escape must not answer, while Enter takes the default.
        PressKey(RKey::Escape);
        EXPECT_EQ(answer, std::nullopt);
        PressKey(RKey::Enter);
        EXPECT_EQ(answer, defaultYes);
    }
    Ask(false);
    Click("Button");
    EXPECT_EQ(answer, true);
}

TEST_F(MessageDialogTest, AQuestionThatIsEndedFromOutsideMeansNo) {
    // The default is yes here, so a false answer can only come from the ending itself.
    Ask(true);
    EndWaits();
    EXPECT_EQ(answer, false);
    Ask(true);
    // The owner is destroyed while its question is open. Pump lets the waiting call return, and no
    // window may be left.
    window.reset();
    Pump();
    EXPECT_EQ(answer, false);
    EXPECT_EQ(CountShownWindows(), 0);
}

TEST_F(MessageDialogTest, AFailureShowsWholeInAnErrorBox) {
    RString message;
    // The text is long and contains what looks like a tag. It must appear literally and in full,
    // in a box that grows but stays narrower than the screen.
    for (int i = 0; i < 60; i++) message += "No <such> file. ";
    Run([&] { answer = RMessageDialog::RunOrShowError(window.get(), [&] { throw RException(message); }); });
    EXPECT_EQ(Top().GetCaption(), "Error");
    EXPECT_EQ(Message(), message.ToUTF8());
    const auto& info = Find<RStatic>("Info");
    EXPECT_GE(info.GetHeight(), MeasureContentHeight(info.GetContent(), info, info.GetWidth()));
    EXPECT_LT(Top().GetWidth(), windowSystem.GetWorkArea().Width());
    PressKey(RKey::Escape);
    EXPECT_EQ(answer, false);
}

TEST_F(MessageDialogTest, CodeWithoutWindowsCanReportAnError) {
    RWindowsModule::Install();
    // The caller has no window and does not wait, so the box appears once Pump runs.
    RShowErrorMessage("Broken");
    Pump();
    EXPECT_EQ(Message(), "Broken");
}

TEST_F(MessageDialogTest, AWindowCanAskBeforeItCloses) {
    window->flags.confirmClose = true;
    // "Button2" declines and the window stays, which the next round checks first. "Button" then
    // lets it close.
    for (const char* button : {"Button2", "Button"}) {
        EXPECT_TRUE(window->IsWindowVisible());
        PressKey(RKey::Escape);
        Click(button);
    }
    EXPECT_FALSE(window->IsWindowVisible());
}

TEST_F(MessageDialogTest, TheViewerScrollsALongTextInHalfTheScreen) {
    RString text;
    // The 36,000 characters cannot fit, so the viewer has to limit its height and scroll.
    for (int i = 0; i < 3000; i++) text += "Some words. ";
    int result = kModalNone;
    Run([&] {
        result = RViewerWindow(window.get(), "help", RContentDataPtr::CreateWithSTML(text)).ShowModal();
    });
    EXPECT_EQ(Top().GetCaption(), "Information");
    EXPECT_LT(Top().GetHeight(), windowSystem.GetWorkArea().Height() * 2 / 3);
    Wheel(Find("viewer"), -1);
    EXPECT_GT(Find<RScrollBar>("vscrollbar").GetPosition(), 0);
    PressKey(RKey::Enter);
    EXPECT_EQ(result, kModalOk);
}

TEST(WindowsModule, TakesTheWindowSystemOfAnotherLibraryForCodeOutsideEditors) {
    // Clears what earlier tests in the process left behind, so that Install starts afresh.
    RLibraryShutdown();
    RWindowsModule::Install();
    RModule& module = RModule::GetInstance();
    {
        RWindowSystem lent(std::make_unique<RBitmapDisplay>());
        RDispatchArguments arguments(&lent);
        EXPECT_EQ(module.CallService("RWindowsConfiguration", arguments), 0);
        EXPECT_EQ(RWindowSystem::CurrentOrNull(), &lent);
    }
    // The lent system died with the block, and the current pointer must not outlive it.
    EXPECT_EQ(RWindowSystem::CurrentOrNull(), nullptr);
}

}  // namespace
