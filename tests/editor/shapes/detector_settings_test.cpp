/*
 * Opens the advanced settings of the second modulator's follower and checks that they reach the
 * detector, are enabled only when used and close with their owner. Whether an edit is heard is
 * decided by Rise(), which feeds the follower the same signal each time and returns its level.
 * That works only because every run starts from long silence, so two runs without an edit between
 * them agree.
 */
#include "../modulation/modulator_fixture.h"
#include "editor/shapes/equalizer_editor.h"

namespace {

class DetectorSettings : public ModulatorFixture {
protected:
    // The mode must be set before the window opens, and Idle() lets the editor take it up.
    // OpenWindow(1) belongs to the same modulator as the member below, which is already bound when
    // this body runs.
    DetectorSettings() {
        modulator.settings.mode = RLFOMode::Envelope;  // the follower
        Idle();
        Click(Find<RButton>(OpenWindow(1), "Follower/Advanced"));
    }
    /// The follower's level a moment after a tone has come out of silence.
    double Rise() {
        const auto follow = [&](const Signal& signal) {
            const float* channel = signal.data();
            return modulator.follower.Process({&channel, 1, int(signal.size())}, modulator.settings);
        };
        // Five seconds of silence let the level left by an earlier run die away.
        follow(Signal(size_t(5 * kRate), 0.0f));
        Signal tone(240);
        // 240 samples at 0.13 radians each make about five periods, short enough for the shape of
        // the attack to matter.
        for (size_t i = 0; i < tone.size(); i++) tone[i] = float(0.2 * std::sin(0.13 * double(i)));
        follow(tone);
        return follow(Signal(1, 0.0f));
    }
    void SetCurve(const char* key, RFollowerParams::CurveMode mode) {
        // The modes are numbered from 0 and spread evenly over the slider, so mode n lies at n /
        // 7.
        Run([&] { Find<RControlValue>(key).SetNormalizedValue(int(mode) / 7.0); });
        Pump();
    }

    RLFO& modulator = plugin.modulation.modulators[1];
};

TEST_F(DetectorSettings, TheHelpNamesItsStageEverywhere) {
    for (const auto& [key, start, end] :
         {std::tuple{"AttackMode", "the shape of attack stage", "actual attack time"},
          {"ReleaseMode", "the shape of release stage", "actual release time"}})
        for (const char* part : {start, end}) EXPECT_GE(Find(key).GetHelp().FindNoCase(part), 0) << part;
}

TEST_F(DetectorSettings, EveryEditIsHeardAtOnce) {
    Automate("LFO 2 - Follower - RMS length", 0.3);
    const auto moveBand = [&] {
        auto& graph = Find<REqualizerEditor>("EqEditor");
        Click(CaptionButton(Find("SideChainEq"), "Enabled"));
        // Starts where the fourth band lies by default, at 0 dB, and pulls it 40 pixels down,
        // which lowers its gain.
        const RPoint from = graph.bandGraph.ToHitPixel({REqualizerProcessor::DefaultFrequencyOf(3), 0});
        Drag(graph, from, from + RPoint{0, 40});
    };
    const auto drawAttack = [&] {
        auto& graph = Find<RGraphEditor>("AttackShape");
        DoubleClick(graph, graph.GetPlotRect().TopLeft() + RPoint{12, 12});
    };
    // The edits add up, and their order counts: the attack curve can only be drawn once the mode
    // is Custom.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"true RMS", [&] { Click("TrueRMS"); }},
        {"prefilter", [&] { Click("DynamicsPsychoAcousticPrefiltering"); }},
        {"smoothing", [&] { Click("ThreePhaseFiltering"); }},
        {"band", moveBand},
        {"attack mode", [&] { SetCurve("AttackMode", RFollowerParams::Slow); }},
        {"custom attack", [&] { SetCurve("AttackMode", RFollowerParams::Custom); }},
        {"attack curve", drawAttack},
    };
    for (const auto& [what, edit] : edits) {
        const double before = Rise();
        // The repeated run must agree ten times more closely than the change demanded below;
        // otherwise a difference would prove nothing about the edit.
        ASSERT_NEAR(Rise(), before, 1e-4) << what;
        edit();
        EXPECT_GT(std::abs(Rise() - before), 1e-3) << what;
    }
}

TEST_F(DetectorSettings, OnlyWhatIsInUseCanBeEdited) {
    const auto enabled = [&] {
        return std::tuple(Find("AttackShape").IsEnabled(), Find("ReleaseShape").IsEnabled(),
                          Find("EqEditor").IsEnabled());
    };
    const RXmlItem before = SaveState();
    SetCurve("ReleaseMode", RFollowerParams::CustomLogarithmic);
    Click(CaptionButton(Find("SideChainEq"), "Enabled"));
    // Only the release got a custom mode, so the attack shape remains disabled.
    EXPECT_EQ(enabled(), std::tuple(false, true, true));
    LoadState(before);
    EXPECT_EQ(enabled(), std::tuple(false, false, false));
}

TEST_F(DetectorSettings, ItsWindowsGoWithThatOfTheModulator) {
    Click(CaptionButton(Find("SideChainEq"), "Enabled"));
    // Taken before the right click, which puts the window of a band on top. At that point the top
    // one is the detector's, and its owner is the modulator's.
    RControl& modulatorWindow = *Top().GetOwner();
    auto& graph = Find<REqualizerEditor>("EqEditor");
    Click(graph, graph.bandGraph.ToHitPixel({REqualizerProcessor::DefaultFrequencyOf(0), 0}),
          RModifier::RightButton);
    EXPECT_EQ(CountShownWindows(), 4);
    CloseFromDesktop(*modulatorWindow.GetNativeWindow());
    // Only the editor is left: the detector's window and that of the band went with the one
    // closed.
    EXPECT_EQ(CountShownWindows(), 1);
}

}  // namespace
