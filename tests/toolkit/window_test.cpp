/*
 * Checks how a toolkit window is moved, sized, run as a dialog and kept between sessions, using
 * the simulated input and screen of ControlFixture. Make builds a window whose panel can collapse
 * and carries a switch, which gives the tests some state to save; Open also shows it and pumps the
 * events. Dialogs are shown within Run, so that the test can go on and end them while ShowModal
 * waits.
 */
#include <filesystem>
#include <fstream>

#include "control_fixture.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/panel.h"
#include "gui/layout/side_layout.h"

namespace {
// The window takes its directions from its contents, so one panel that stretches both ways lets
// all its edges be dragged.
struct Stretchy : RPanel {
    using RPanel::RPanel;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
};

class Window : public ControlFixture {
public:
    /// At least 200 pixels wide, and resizable both ways.
    std::unique_ptr<RWindow> Make(const RString& name = {}, RControl* owner = nullptr) {
        auto window = std::make_unique<RWindow>(owner, name, "Title", RPoint{400, 300});
        RControl& panel = window->AddLayout<RLayoutVertical>().Add<Stretchy>("My panel");
        panel.minimalClientSize = {200, 50};
        panel.flags.collapsable = true;
        panel.SetCaption("Panel");
        // The button works on the fixture's field itself, so a test can set the switch and see it
        // restored there.
        panel.AddCaptionButton(std::make_unique<RCaptionButton>("Switch on", "On", on));
        return window;
    }
    std::unique_ptr<RWindow> Open(const RString& name = {}) {
        auto window = Make(name);
        window->Show();
        Pump();
        return window;
    }
    static RRect Bounds(const RControl& window) { return window.GetNativeWindow()->GetBounds(); }

    bool on = false;
};

TEST_F(Window, IsMovedByItsCaptionAndSizedByItsEdges) {
    const auto window = Open();
    const RRect start = Bounds(*window);
    Drag(*window, {100, 15}, {130, 35});
    EXPECT_EQ(Bounds(*window), start.Moved({30, 20}));
    // This drag starts below the caption, and must leave the window where it is.
    Drag(*window, {100, 150}, {130, 170});
    EXPECT_EQ(Bounds(*window), start.Moved({30, 20}));

    Drag(*window, {398, 298}, {450, 350});
    // The corner goes to the pointer: 450 by 350, not 400 by 300 plus the 52 that the mouse has
    // travelled.
    EXPECT_EQ(Bounds(*window).Size(), (RPoint{450, 350}));
    const int right = Bounds(*window).right;
    // Would leave some ten pixels of width. The left edge stops at the minimum, and the right one
    // must not be pushed along.
    Drag(*window, {2, 150}, {440, 150});
    EXPECT_EQ(window->size.x, window->minimalSize.x);
    EXPECT_EQ(Bounds(*window).right, right);
}

TEST_F(Window, ADialogBlocksItsOwnerAndTellsHowItEnded) {
    const auto owner = Open();
    std::unique_ptr<RWindow> dialog;
    const std::pair<std::function<void()>, int> endings[] = {
        {[&] { Click("okbutton"); }, kModalOk},
        {[&] { PressKey(RKey::Escape); }, kModalCancel},
        {[&] { dialog->EndModal(5), dialog->EndModal(7); }, 5},
        {[&] { dialog->Close(); }, kModalCancel},
        {[&] { dialog.reset(); }, kModalCancel},
        {[&] { owner->Close(); }, kModalCancel},
    };
    for (const auto& [end, expected] : endings) {
        dialog = Make();
        dialog->AddOkCancel();
        dialog->MoveLastLayoutTo(0);
        int result = -1;
        Run([&] { result = dialog->ShowModal(owner.get()); });
        const RRect before = Bounds(*owner);
        Drag(*owner, {100, 15}, {130, 35});
        // A blocked owner does not follow the mouse.
        EXPECT_EQ(Bounds(*owner), before);
        EXPECT_EQ(result, -1);
        end();
        Pump();
        EXPECT_EQ(result, expected);
        EXPECT_FALSE(owner->GetBlockingModal());
    }
    EXPECT_EQ(CountShownWindows(), 0);
}

TEST_F(Window, ADialogThatFailsToOpenBlocksNobody) {
    const auto owner = Open(), dialog = Make();
    dialog->AddClient<RPanel>().flags.plastic = true;  // a panel cannot be measured that way
    // The exception is caught inside Run, where ShowModal is called.
    Run([&] { EXPECT_THROW(dialog->ShowModal(owner.get()), RException); });
    EXPECT_FALSE(owner->GetBlockingModal());
    EXPECT_NO_THROW(owner->Show());
}

TEST_F(Window, NeverOwnsItsOwner) {
    const auto first = Open(), second = Make({}, first.get());
    // This would close a circle, as the second window already belongs to the first, so it is
    // refused.
    first->SetOwner(second.get());
    ASSERT_EQ(first->GetOwner(), nullptr);
    EXPECT_FALSE(second->GetBlockingModal());
}

TEST_F(Window, APopupGoesWithTheFocus) {
    const auto owner = Open(), popup = Make();
    popup->flags.closesOnFocusLoss = true;
    int result = -1;
    Run([&] { result = popup->ShowModal(owner.get()); });
    EXPECT_EQ(result, -1);
    ClickOutside();
    EXPECT_EQ(result, kModalCancel);
}

TEST_F(Window, IsFoundAsItWasLeft) {
    auto window = Open("Kept");
    window->SetWindowRect({50, 60, 549, 459});
    Find("My panel").SetCollapsed(true);
    on = true;
    window->Close();
    // Cleared after the state was saved, so that a true found below can only come from the file.
    on = false;

    window = Open("Kept");
    EXPECT_EQ(Bounds(*window), (RRect{50, 60, 549, 459}));
    EXPECT_TRUE(Find("My panel").IsCollapsed());
    EXPECT_TRUE(on);

    // A window that is deleted while it shows keeps its place, and loses nothing else.
    window->SetWindowRect({70, 60, 569, 459});
    // Deleted before the next one opens: in a plain assignment the new window would read the file
    // before the old one had written its place.
    window.reset();
    window = Open("Kept");
    EXPECT_EQ(Bounds(*window).left, 70);
    EXPECT_TRUE(Find("My panel").IsCollapsed());
}

TEST_F(Window, ThatOpenedMaximizedIsRestoredWhole) {
    auto window = Open("Large");
    window->Maximize();
    window->Close();

    window = Make("Large");
    // Leaves no size to go back to, so Restore has to fall back on the minimal one.
    window->SetWindowRect({0, 0, 0, 0});  // as one that leaves its size to its contents
    window->Show();
    EXPECT_EQ(Bounds(*window), windowSystem.GetWorkArea());
    window->Restore();
    EXPECT_EQ(Bounds(*window).Size(), window->minimalSize);
}

TEST_F(Window, WithoutANameKeepsNoState) {
    const auto window = Open();
    window->Close();
    EXPECT_FALSE(std::filesystem::exists(window->GetStateFilePath().ToUTF8()));
}

TEST_F(Window, OpensWholeAndOnTheScreenWhateverItsFileSays) {
    const RRect screen = windowSystem.GetWorkArea();
    const std::string path = Make("Odd")->GetStateFilePath().ToUTF8();
    // Among these are an empty and a broken file, places off the screen, a height of -9, a width
    // of 2500, and numbers whose sum overflows an int.
    for (const char* text : {"", "<ControlState windowposx=", R"(<s windowposx="-5000" windowposy="0"/>)",
                             R"(<s windowposx="1800" windowposy="-100" windowsizex="400"/>)",
                             R"(<s windowposx="0" windowposy="0" windowsizex="2500" windowsizey="-9"/>)",
                             R"(<s windowposx="1900" windowposy="1070" windowsizex="1" windowsizey="1"/>)",
                             R"(<s windowposx="2147483647" windowsizex="2147483647"/>)"}) {
        std::ofstream(path) << text;
        const auto window = Open("Odd");
        // A window that equals its own intersection with the screen lies wholly on it.
        EXPECT_EQ(Bounds(*window).Intersection(screen), Bounds(*window)) << text;
        EXPECT_EQ(Max(Bounds(*window).Size(), window->minimalSize), window->size) << text;
    }

    std::filesystem::remove(path);
    // A directory that is not empty takes the place of the file, so the state can neither be read
    // nor written there.
    std::filesystem::create_directories(path + "/in the way");
    // Static, so that the hook can count without capturing anything.
    static int reports;
    SetExceptionReportHook([](const RString&) { reports++; });
    Open("Odd")->Close();
    // The failure is reported and not thrown, and the window still closes.
    EXPECT_GT(reports, 0);
    EXPECT_EQ(CountShownWindows(), 0);
}
}  // namespace
