/*
 * Checks the bars, the time estimate and the cancelling of a progress window. StartWork runs an
 * endless loop on a simulated clock. AddPosition is where the loop lets the host go on and where a
 * cancelled run breaks off with an exception, whose text ends up in the ending member.
 */
#include "gui/dialogs/progress_window.h"

#include "control_fixture.h"
#include "failure_message.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/static.h"

namespace {
constexpr const char* kCancelled = "Processing has been cancelled.";

class ProgressWindowTest : public ControlFixture {
public:
    ProgressWindowTest() { owner->Show(); }
    /// Work that never ends by itself.
    void StartWork() {
        ending = "working";
        Run([this] {
            ending = FailureMessage([this] {
                RProgressWindow progress(owner.get(), "Working", {.maximum = 1e6});
                progress.ShowNow();
                for (;; steps++) {
                    // Without this step no time would pass for the window, because the clock moves
                    // only by hand.
                    display.now += 50;
                    progress.AddPosition(1);
                }
            });
        });
    }
    static std::vector<double> Bars(const RControl& window) {
        std::vector<double> values;
        for (const RControl& child : window.GetChildren())
            if (auto* bar = dynamic_cast<const RProgressBar*>(&child); bar && bar->IsVisible())
                values.push_back(bar->GetValue());
        return values;
    }

    std::unique_ptr<RWindow> owner = std::make_unique<RWindow>(nullptr, "", "Main", RPoint{200, 100});
    std::string ending;
    int steps = 0;
};

TEST_F(ProgressWindowTest, ABarMovesOnWithTheLevelBelowIt) {
    RProgressWindow progress(owner.get(), "Working", {.maximum = 4, .levels = 2});
    progress.SetPosition(1);
    progress.SetPosition(2, 1);
    // The lower bar stands at 2 of 4, which is half a step of the upper one: 1 + 2 / 4 = 1.5.
    EXPECT_EQ(Bars(progress), (std::vector{1.5, 2.0}));
    // The sum stops at the maximum of 4, and moving the upper bar sets the lower one back to 0.
    progress.AddPosition(9);
    EXPECT_EQ(Bars(progress), (std::vector{4.0, 0.0}));
    // The number of bars is held between 1 and 4.
    for (const auto& [asked, shown] : {std::pair{0, 1u}, {7, 4u}}) {
        progress.SetBarCount(asked);
        EXPECT_EQ(Bars(progress).size(), shown);
    }
}

TEST_F(ProgressWindowTest, EstimatesTheTimeAndMakesRoomForItsTexts) {
    RProgressWindow progress(owner.get(), "Working", {.maximum = 4});
    progress.ShowNow();
    progress.SetPosition(1);
    // One of 4 steps took 90 seconds, so all take 360 and 270 remain.
    Advance(90'000);
    EXPECT_EQ(Find<RStatic>("Statistics").GetContent().GetText().ToUTF8(),
              "Elapsed: 1 min, 30 sec\nEstimated: 6 min, 0 sec\nRemaining: 4 min, 30 sec");
    progress.SetInfo(RString::FromWide(std::u16string(80, u'W')));
    EXPECT_GE(Find("info").GetWidth(), Find("info").GetContentSize().x);
}

TEST_F(ProgressWindowTest, TheHostGoesOnAndCancelStopsTheWorkOnceConfirmed) {
    StartWork();
    Click("cancel");
    Click("Button2");
    // "Button2" declined to cancel, so the count must go on rising.
    const int before = steps;
    Pump();
    EXPECT_GT(steps, before);
    Click("cancel");
    Click("Button");
    Pump();
    EXPECT_EQ(ending, kCancelled);
    // The progress window and its question are gone, and the owner remains.
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(ProgressWindowTest, TheWorkEndsWithTheEditorOrTheOwner) {
    StartWork();
    EndWaits();
    EXPECT_EQ(ending, kCancelled);
    StartWork();
    // The owner goes while the work still runs on its behalf, so the work must stop as if
    // cancelled.
    owner.reset();
    Pump();
    EXPECT_EQ(ending, kCancelled);
}
}  // namespace
