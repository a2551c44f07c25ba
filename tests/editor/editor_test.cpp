/*
 * Tests the editor as a whole against the plug-in and the recording host: its size, its
 * notifications, commands to the host and use from several threads. Most tests change something in
 * the plug-in, let the editor catch up with Idle or SetMode, and then compare what the editor
 * shows or what the host was told. The threaded test checks its result only after the other
 * threads have ended.
 */
#include <thread>

#include "allocations.h"
#include "editor/editor_settings.h"
#include "editor_fixture.h"
#include "geometry_printing.h"
#include "plugin/parameters/automation_adapter.h"

namespace {

using EditorTest = EditorFixture;
using Call = RecordingHost::Call;

TEST_F(EditorTest, EveryModeFitsTheScreenAndTheHostIsToldItsSize) {
    for (const auto mode : {RValueControlKind::Knob, RValueControlKind::Button, RValueControlKind::Tracker}) {
        // Counted before the rebuild, so that contents built a second time must replace the old
        // ones and not add to them.
        const size_t buttons = Editor().GetCaptionButtons().size(), layouts = Editor().GetLayouts().size();
        SetMode(mode);
        EXPECT_EQ((RPoint{host.size.width, host.size.height}), Editor().size);
        // Min works on each coordinate, so this holds only if neither side exceeds 1920 by 1080.
        EXPECT_EQ(Min(Editor().size, {1920, 1080}), Editor().size);
        EXPECT_EQ(Editor().GetCaptionButtons().size(), buttons);
        EXPECT_EQ(Editor().GetLayouts().size(), layouts);
    }
    EXPECT_TRUE(host.calls.empty());
}

TEST_F(EditorTest, TheDefaultSizeLiesBetweenTheContentsAndTheScreen) {
    // Read in the mode that the editor opened with but compared in tracker mode, so the second
    // case relies on both having the same minimum.
    const RPoint least = Editor().minimalSize;
    const std::pair<REditorSize, RPoint> cases[] = {
        {{1500, 1040}, {1500, 1040}}, {{10, 10}, least}, {{5000, 99999}, {1889, 1049}}};
    for (const auto& [stored, shown] : cases) {
        plugin.SetDefaultSize(stored);
        SetMode(RValueControlKind::Tracker);
        EXPECT_EQ(Editor().size, shown);
    }
    // The size last asked for was 5000 wide, but the editor shows 1889, and that is what must be
    // stored.
    SetDefaultSizeToCurrent(Editor());
    EXPECT_EQ(plugin.GetDefaultSize().width, 1889);
}

TEST_F(EditorTest, KeepsItsSizeWhenTheHostRefusesAnother) {
    const RPoint before = Editor().size;
    host.allowsResizing = false;
    // The drag starts 2 pixels inside the bottom right corner and would make the editor 52 pixels
    // larger each way if the host agreed.
    Drag(Editor(), before - RPoint{2, 2}, before + RPoint{50, 50});
    EXPECT_EQ(Editor().size, before);
}

TEST_F(EditorTest, TellsEachChangeOnceAndTakesNoteWithoutMemory) {
    REventTarget listener;
    std::vector<int> parameters;
    std::vector<const RParameterToEditContainer*> lists;
    int replacements = 0;
    Editor().OnParameterChanged.Connect(&listener,
                                        [&](auto*, auto& e) { parameters.push_back(e.item->firstIndex); });
    Editor().OnTargetsReplaced.Connect(&listener, [&](auto*, auto& e) { lists.push_back(e.item); });
    Editor().OnSettingsReplaced.Connect(&listener, [&](auto*, auto&) { replacements++; });

    const int index = IndexOf("LFO 2 - Frequency");
    const AllocationWatch allocations;
    for (const double value : {0.1, 0.2}) plugin.SetParameter(index, value, false);
    // Counted right after the loop, so that the work of Clear and Idle below stays out of it.
    EXPECT_EQ(allocations.Count(), 0);
    RParameterToEditContainer& targets = plugin.modulation.modulators[2].targets;
    targets.Clear();
    targets.Clear();
    Idle();
    // Two values for one parameter, and two Clear calls on one list, give one notification each,
    // because the editor reports them together when it idles.
    EXPECT_EQ(parameters, std::vector{index});
    EXPECT_EQ(lists, std::vector<const RParameterToEditContainer*>{&targets});
    EXPECT_EQ(replacements, 0);

    LoadState(SaveState());
    EXPECT_EQ(replacements, 1);
    CloseEditor();
    OpenEditor();
    // Opening the editor again counts as a replacement too, since the settings may have changed
    // while it was closed.
    EXPECT_EQ(replacements, 2);
}

TEST_F(EditorTest, CommandsReachTheHostFromItsOwnStack) {
    // Both commands are given inside Run, on the editor's stack. The recording host fails the test
    // if it is called from there, so the calls have to arrive later.
    Run([&] {
        plugin.SetUpsamplingFactor(4);
        plugin.ResendAllAutomation();
    });
    EXPECT_EQ(host.Count(Call::Latency), 1);
    for (const auto kind : {Call::Begin, Call::Value, Call::End})
        EXPECT_EQ(host.Count(kind), plugin.GetParameterCount());
}

// For the order of the locks, and for the thread sanitizer.
TEST_F(EditorTest, IsUsedWhileBlocksPlayAndStatesAreLoaded) {
    {
        // The work runs about once a millisecond until the thread is asked to stop. The jthread's
        // destructor does that and then joins.
        const auto repeat = [](std::function<void()> work) {
            return std::jthread([=](const std::stop_token& stop) {
                for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(1)))
                    work();
            });
        };
        const int frequency = IndexOf("Filter 1 - Frequency");
        const std::jthread player = repeat([&] {
            plugin.SetParameter(frequency, 0.3, false);
            Play();
        });
        const std::jthread loader = repeat([&] {
            // Loads straight through the plug-in, because LoadState would also call Idle, which
            // belongs to the test's own thread.
            RXmlItem state = SaveState();
            plugin.Store(RXmlContext::Load(state));
        });
        for (const auto mode : {RValueControlKind::Knob, RValueControlKind::Tracker}) {
            SetMode(mode);
            for (int i = 0; i < 5; i++) {
                Wheel(Find("Depth"), -1);
                Idle();
            }
            CloseEditor();
            OpenEditor();
        }
    }
    // Both threads were joined at the end of the block above, so no state can be loaded between
    // this Idle and the comparison.
    Idle();
    EXPECT_EQ(Find<RControlValue>("Depth").GetShownRange().high, plugin.GetParameter(IndexOf("Dry/wet")));
}

TEST_F(EditorTest, TabletModeIsStoredAndLeavesThePointerAlone) {
    tabletMode = true;
    LoadTabletMode();  // nothing is stored yet
    EXPECT_FALSE(Editor().SetMousePosition({5, 5}));
    SaveTabletMode();
    tabletMode = false;
    EXPECT_TRUE(Editor().SetMousePosition({5, 5}));
    LoadTabletMode();
    // Sets the global back to false, so that tablet mode does not leak into later tests.
    EXPECT_TRUE(std::exchange(tabletMode, false));
}

}  // namespace
