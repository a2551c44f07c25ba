/*
 * Clicks through the main editor's own buttons and checks what follows from it: parameter values,
 * the saved state, the sound, and what a recording host was told. One filter frequency stands for
 * the settings in most checks, as a normalised value that Automate sets and Frequency reads. The
 * fixture's helpers work the random button, the snapshot letters and a test tone. Time passes by
 * Advance, so a wait of seconds is a plain number. The morphing tests start from FillCorners,
 * which also empties the host's record, so that later checks see just what the morph sent.
 */
#include <cmath>

#include "core/clipboard.h"
#include "core/random.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "plugin/parameters/parameter_base.h"
#include "shell_fixture.h"

namespace {

constexpr const char* kFrequency = "Filter 1 - Frequency";

class MainEditor : public ShellFixture {
public:
    double Frequency() const { return plugin.GetParameter(IndexOf(kFrequency)); }
    // In the order of the parameter indices, so two results can be compared element by element.
    std::vector<double> Values() const {
        std::vector<double> values;
        for (int i = 0; i < plugin.GetParameterCount(); i++) values.push_back(plugin.GetParameter(i));
        return values;
    }
    void ExpectValues(const std::vector<double>& expected) const {
        constexpr double kSmallestStep = 1e-5;  // of a morph
        for (int i = 0; i < plugin.GetParameterCount(); i++)
            EXPECT_NEAR(plugin.GetParameter(i), expected[i], kSmallestStep)
                << plugin.GetParameterID(i).ToUTF8();
    }
    /// The host has heard the present value of all that is different now.
    void ExpectHostKnows(const std::vector<double>& earlier) const {
        for (int i = 0; i < plugin.GetParameterCount(); i++) {
            const std::vector<double> sent = host.ValuesOf(i);
            // A parameter that was never sent must still have its earlier value. With 0.1 earlier
            // and 0.3 and 0.5 sent, the present value has to be 0.5; with nothing sent it has to
            // be 0.1.
            EXPECT_NEAR(sent.empty() ? earlier[i] : sent.back(), plugin.GetParameter(i), 1e-6)
                << plugin.GetParameterID(i).ToUTF8();
        }
    }

    void ClickRandom(uint8_t keys = 0) {
        // The keys are held for this click alone; left down, they would change the meaning of the
        // next one.
        Hold(keys);
        Click(CaptionButton(Editor(), "random"));
        Hold(0);
    }
    RSelector& Letters() { return Find<RSelector>(Editor(), "container/presets"); }
    void ClickLetter(char letter) {
        const RRect cell = Letters().GetItemRect(letter - 'A');
        Click(Letters(), {cell.left + 5, cell.top + 5});
    }
    /// Leaves the frequency at 0.1, 0.3, 0.5 and 0.9 in A to D, and A current.
    void FillCorners() {
        // Goes backwards so that A is filled last and stays current. The letter is clicked first
        // because a value goes into the current snapshot.
        for (const auto& [letter, value] : {std::pair{'D', 0.9}, {'C', 0.5}, {'B', 0.3}, {'A', 0.1}}) {
            ClickLetter(letter);
            Automate(kFrequency, value);
        }
        // Drops what the filling sent, so tests can require that no call at all follows.
        host.calls.clear();
    }
    double OutputGain() const { return plugin.FindOutputGain()->value; }
    /// Plays three seconds of a tone that the filter damps, and gives the factor by which it comes out.
    double HearTone() {
        Signal tone(3 * kRate);
        for (size_t i = 0; i < tone.size(); i++) tone[i] = 0.1 * std::sin(2 * M_PI * 1900 * i / kRate);
        const Signal heard = Play(tone)[0];
        // Takes the peak of the last 1000 samples, when the filter and a running compensation have
        // settled. A peak of 0.05 from the tone's 0.1 gives 0.5.
        return *std::max_element(heard.end() - 1000, heard.end()) / 0.1;
    }
};

// With nothing to take back, Shift leaves the values exactly as they were. After two
// randomisations it returns to the first result, and a further Shift does nothing.
TEST_F(MainEditor, ShiftTakesTheLastRandomisationBackOnce) {
    const std::vector<double> fresh = Values();
    ClickRandom(RModifier::Shift);
    EXPECT_EQ(Values(), fresh);

    ClickRandom(RModifier::Alt);
    const std::vector<double> first = Values();
    EXPECT_NE(first, fresh);
    ExpectHostKnows(fresh);

    ClickRandom();
    EXPECT_NE(Values(), first);
    // Changing the kind of the controls in between must not lose what Shift takes back.
    SetMode(RValueControlKind::Knob);
    ClickRandom(RModifier::Shift);
    ExpectValues(first);
    ExpectHostKnows(fresh);

    // A known value shows that the second Shift restores nothing: it would be overwritten
    // otherwise.
    Automate(kFrequency, 0.25);
    ClickRandom(RModifier::Shift);
    EXPECT_NEAR(Frequency(), 0.25, 1e-9);
}

// Paste is the button clicked last. If a key pressed it again, the copied settings would replace
// the 0.25 that was set afterwards.
TEST_F(MainEditor, EnterAndSpacePressNothingAndGoOnToTheHost) {
    Click("copy");
    Click("paste");
    Automate(kFrequency, 0.25);
    for (const uint32_t key : {RKey::Enter, RKey::Space}) PressKey(key);
    EXPECT_NEAR(Frequency(), 0.25, 1e-6);
    EXPECT_EQ(display.keysPassedToHost, 2);
}

TEST_F(MainEditor, CtrlRandomisesSlightly) {
    // The result is random, so it is tried ten times. A step may be a tenth of the range, with a
    // little room for rounding.
    for (int i = 0; i < 10; i++) {
        const double before = Frequency();
        ClickRandom(RModifier::Ctrl);
        EXPECT_LE(std::abs(Frequency() - before), 0.1001);
    }
}

TEST_F(MainEditor, TheChannelModeIsHeardAndShown) {
    const auto caption = [&] {
        return dynamic_cast<RButton&>(CaptionButton(Editor(), "ChannelMode")).GetContent().GetText().ToUTF8();
    };
    const RXmlItem stereo = SaveState();
    EXPECT_EQ(caption(), "L+R");
    Click(CaptionButton(Editor(), "ChannelMode"));
    ChooseRow(static_cast<int>(RChannelMode::Surround));  // which is not activated
    // The refused row leaves the menu open, so this choice needs no second click on the button.
    ChooseRow(static_cast<int>(RChannelMode::Left));
    EXPECT_EQ(caption(), "L");
    const std::vector<Signal> heard = Play();
    EXPECT_NE(heard[0], Noise(1024));
    // In the mode for the left channel the right one has to pass through bit for bit, hence the
    // exact comparison.
    EXPECT_EQ(heard[1], Noise(1024));

    LoadState(stereo);
    EXPECT_EQ(caption(), "L+R");
}

TEST_F(MainEditor, UpsamplingTellsTheHostOfItsLatency) {
    auto& switcher = Find<RSwitcher>("upsampling");
    Click(switcher);
    ChooseRow(3);
    EXPECT_EQ(switcher.GetContent().GetText(), "4x");
    // The effect itself runs at the raised rate, four times that of the host.
    EXPECT_EQ(plugin.sampleRate, 4 * kRate);
    EXPECT_EQ(host.Count(RecordingHost::Call::Latency), 1);

    Choose(Settings);
    Click("hqupsampling");
    EXPECT_EQ(host.Count(RecordingHost::Call::Latency), 2);
}

TEST_F(MainEditor, SetListensForFourSecondsAndKeepsTheSwitchOff) {
    // The tone has to come out clearly quieter at first, or there would be nothing for the
    // measurement to make up for.
    ASSERT_LT(HearTone(), 0.5);
    Click("SetAGC");
    HearTone();
    // 3000 ms are short of the four seconds, so nothing is set yet; the 1100 below make it 4100
    // and end the listening.
    Advance(3000);
    EXPECT_EQ(SaveState().GetAttribute("AGC"), "0");
    EXPECT_EQ(OutputGain(), 0);

    Advance(1100);
    EXPECT_EQ(&Top(), &Editor());
    EXPECT_NEAR(HearTone(), 1, 0.02);
    // The result goes to the host as one value of the output gain, not as a series, and the
    // running compensation stays out of it.
    EXPECT_EQ(host.ValuesOf(plugin.FindOutputGain()->adapter->firstIndex).size(), 1u);
    EXPECT_EQ(plugin.GetCompensationGain(), 0);
}

TEST_F(MainEditor, SetTakesWhatARunningCompensationHasFound) {
    Click("AGC");
    EXPECT_NEAR(HearTone(), 1, 0.02);
    // No time passes here: the gain already found is taken at once. Switching the compensation off
    // afterwards leaves the tone at the same level, which shows that the output gain has taken it
    // over.
    Click("SetAGC");
    EXPECT_EQ(SaveState().GetAttribute("AGC"), "1");
    Click("AGC");
    EXPECT_NEAR(HearTone(), 1, 0.02);
}

TEST_F(MainEditor, SetChangesNothingWithoutSoundOrWhenTheEditorCloses) {
    Click("SetAGC");
    Advance(4100);
    EXPECT_EQ(OutputGain(), 0);

    // Closing in the middle of the listening has to drop the measurement although sound was heard,
    // and to give the cursor back.
    Click("SetAGC");
    HearTone();
    CloseEditor();
    EXPECT_EQ(OutputGain(), 0);
    EXPECT_FALSE(plugin.IsMeasuringGain());
    EXPECT_EQ(windowSystem.GetCursorOverride(), RWindowSystem::kNoCursorOverride);
}

TEST_F(MainEditor, SnapshotsKeepTheirSettingsAndABAlternates) {
    Automate(kFrequency, 0.2);
    Click("AH");
    EXPECT_EQ(Letters().GetSelected(), 1);
    Automate(kFrequency, 0.7);
    ClickLetter('G');
    Click("AH");
    EXPECT_NEAR(host.ValuesOf(IndexOf(kFrequency)).back(), 0.7, 1e-6);
    // Switching snapshots may leave no gesture open, so beginnings and ends have to balance.
    EXPECT_EQ(host.Count(RecordingHost::Call::Begin), host.Count(RecordingHost::Call::End));

    // This change comes from the plug-in and not from a click, so the letters follow with the next
    // idle call.
    plugin.SelectSnapshot(0);
    Idle();
    EXPECT_EQ(Letters().GetSelected(), 0);
    EXPECT_NEAR(Frequency(), 0.2, 1e-6);
}

TEST_F(MainEditor, PasteTakesOnlyCopiedSettings) {
    Automate(kFrequency, 0.2);
    Click("copy");
    Automate(kFrequency, 0.7);
    Click("paste");
    EXPECT_NEAR(host.ValuesOf(IndexOf(kFrequency)).at(0), 0.2, 1e-6);

    Automate(kFrequency, 0.7);
    // Well-formed text that holds no copied settings: it is ignored, without a message window.
    Run([] { RClipboard::SetText("<RAudioPluginSettings/>"); });
    Click("paste");
    EXPECT_NEAR(Frequency(), 0.7, 1e-6);
    EXPECT_EQ(&Top(), &Editor());
}

// The corners are A at the top left, B at the top right, C at the bottom left and D at the bottom
// right. The middle gives their mean, (0.1 + 0.3 + 0.5 + 0.9) / 4 = 0.45. Places outside the
// square count as the nearest corner.
TEST_F(MainEditor, MorphingBlendsTheCornersAndCancelGoesBack) {
    FillCorners();
    const std::vector<double> before = Values();
    Click("Morph");
    RControl& square = Find("Square");
    Click(square, {12, 12});  // on the handle
    EXPECT_TRUE(host.calls.empty());
    EXPECT_NE(PixelAt(square, {8, 8}), PixelAt(square, {40, 8}));

    const RPoint far = square.size + RPoint{50, 50};
    const std::pair<RPoint, double> places[] = {
        {{far.x, -50}, 0.3}, {{-50, far.y}, 0.5}, {Middle(square), 0.45}, {far, 0.9}};
    for (const auto& [place, value] : places) {
        Drag(square, Middle(square), place);
        EXPECT_NEAR(Frequency(), value, 0.003);
    }
    EXPECT_NEAR(host.ValuesOf(IndexOf(kFrequency)).back(), 0.9, 1e-6);
    // The four snapshots differ in the frequency alone, so nothing else may be sent.
    for (const RecordingHost::Call& call : host.calls) ASSERT_EQ(call.index, IndexOf(kFrequency));

    Click("cancelbutton");
    ExpectValues(before);
    ExpectHostKnows(before);
}

TEST_F(MainEditor, AtACornerEveryParameterIsThatSnapshots) {
    // A fixed seed makes the random snapshot in D the same on each run.
    RRandom::Seed(1);
    ClickLetter('D');
    ClickRandom(RModifier::Alt);
    ClickLetter('A');
    const std::vector<double> a = Values();
    Click("Morph");
    RControl& square = Find("Square");
    Drag(square, Middle(square), square.size);
    Play();
    Drag(square, Middle(square), {});
    ExpectValues(a);

    Drag(square, Middle(square), square.size);
    // Read before the cancellation, which puts A back; D is then loaded as a snapshot and has to
    // equal what the morph gave in its corner.
    const std::vector<double> morphed = Values();
    Click("cancelbutton");
    ClickLetter('D');
    ExpectValues(morphed);
}

TEST_F(MainEditor, AMorphMovesToEAndLeavesItsCornerAsItWas) {
    FillCorners();
    Click("Morph");
    Click("Square");
    Click("okbutton");
    // The result of the moved handle goes to E after a question. The second round below moves
    // nothing, so no question comes and the editor is on top again.
    Answer();
    EXPECT_EQ(Letters().GetSelected(), 4);

    Click("Morph");
    Click("okbutton");
    EXPECT_EQ(&Top(), &Editor());
    ClickLetter('A');
    EXPECT_NEAR(Frequency(), 0.1, 1e-6);
    ClickLetter('E');
    EXPECT_NEAR(Frequency(), 0.45, 0.003);
}

TEST_F(MainEditor, CancellingAMorphLeavesASongThatWasLoadedMeanwhile) {
    Automate(kFrequency, 0.7);
    const RXmlItem song = SaveState();
    FillCorners();
    Click("Morph");
    Click("Square");
    // The song replaces the settings while the window is open. Cancelling must not put back the
    // 0.1 from before the morph over the song's 0.7.
    LoadState(song);
    Click("cancelbutton");
    EXPECT_NEAR(Frequency(), 0.7, 1e-6);
}

TEST_F(MainEditor, LookingAtTheMorphingWindowCutsNoSoundOff) {
    FillCorners();
    Play();
    Click("Morph");
    Click("cancelbutton");
    // Silence goes in, so a sound coming out is the filter still ringing from the block before. A
    // reset by the window would give zeros.
    EXPECT_NE(Play(Signal(16))[0], Signal(16));
    EXPECT_TRUE(host.calls.empty());
}

}  // namespace
