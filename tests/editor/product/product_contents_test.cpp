/*
 * Checks that the editor and the sound engine agree: audio, MIDI notes, host automation and clicks
 * go in, and the texts of controls, the fields of processors and the values sent to the host are
 * compared. The editor is open when a test starts. Idle() follows processing so that the editor
 * can take up the new state, while changes made directly to a control go through Run().
 */
#include "../editor_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "product/effect.h"

namespace {

class ProductContentsTest : public EditorFixture {
protected:
    BrivokelAudioEffectPlugin& Effect() const { return Editor().GetEffect(); }
    void ClickInCaption(RControl& panel, const char* key) { Click(CaptionButton(panel, key)); }
    static std::string Shown(const RControl& window, const char* key) {
        return Find<RControlValue>(window, key).GetContent().GetText().ToUTF8();
    }
    std::string Shown(const char* key) { return Shown(Editor(), key); }
    // Sends a note-on for the first channel (0x90) with velocity 100; the fourth byte is unused
    // and zero.
    void PlayNote(uint8_t note) {
        const uint8_t message[4] = {0x90, note, 100};
        plugin.ProcessMIDIEvent(0, message);
        Idle();
    }
};

TEST_F(ProductContentsTest, TheMetersShowTheSoundAndRestWhileTheEditorIsClosed) {
    Idle();
    Play(Signal(1024, 0.5f));
    Idle();
    // A level of 0.5 is 20 * log10(0.5) = -6.02 dB. Side is the difference of the channels and
    // vanishes when both carry the same samples.
    EXPECT_EQ(Find<RButton>("right/In/Content").GetContent().GetText(), "-6.02");
    EXPECT_EQ(Find<RButton>("right/Side/Content").GetContent().GetText(), "silence");

    CloseEditor();
    EXPECT_FALSE(Effect().meters.IsActive());
    OpenEditor();
    Idle();
    EXPECT_TRUE(Effect().meters.IsActive());
}

TEST_F(ProductContentsTest, MIDIFollowHasOneWindowForTheFilterThatWasClickedLast) {
    ClickInCaption(PanelOfFilter(0), "MIDIFollow");
    ClickInCaption(PanelOfFilter(1), "MIDIFollow");
    // The editor and one window: the second click turned the window over to filter 2 instead of
    // opening another.
    EXPECT_EQ(CountShownWindows(), 2);
    EXPECT_FALSE(Find("MinNote").IsEnabled());
    Click(CaptionButton(Top(), "enabled"));

    // On a range from -84 to +84 semitones, position 96/168 is 96 - 84 = +12.
    Run([&] { Find<RControlValue>("Offset").SetNormalizedValue(96.0 / 168); });
    Pump();
    EXPECT_EQ(Find<RControlValue>("Offset").GetContent().GetText(), "+12.00 semitones");
    EXPECT_EQ(host.ValuesOf(IndexOf("Filter 2 - Follow MIDI offset")).size(), 1u);
    Run([&] { Find<RControlValue>("MaxNote").SetNormalizedValue(69.0 / 127); });

    // Note 69 is 440 Hz, and 12 semitones more make 880 Hz. Note 70 lies above MaxNote and must
    // leave the filter there, while filter 1 does not follow at all.
    PlayNote(69);
    PlayNote(70);
    EXPECT_EQ(Shown("F2"), "880 Hz");
    EXPECT_EQ(Shown("F1"), "800 Hz");

    CloseEditor();
    EXPECT_EQ(CountShownWindows(), 0);
}

TEST_F(ProductContentsTest, ASliderThatWasSwitchedOffTakesNoMoreKeys) {
    ClickInCaption(PanelOfFilter(0), "MIDIFollow");
    RControl& onOff = CaptionButton(Top(), "enabled");
    Click(onOff);
    // The click gives the slider the keyboard focus and may move it, so its text is read
    // afterwards. End would send it to its maximum if it still took keys.
    Click("MinVelocity");
    const std::string before = Shown(Top(), "MinVelocity");
    Click(onOff);
    PressKey(RKey::End);
    EXPECT_EQ(Shown(Top(), "MinVelocity"), before);
}

TEST_F(ProductContentsTest, EachControlOfMIDIResetHasItsOwnSetting) {
    const RMIDIResetProcessor& reset = Effect().GetMIDIReset();
    const RXmlItem before = SaveState();
    ClickInCaption(PanelOf(Parameters::Sync), "MIDIReset");
    Click(CaptionButton(Top(), "enabled"));
    EXPECT_TRUE(reset.isOn);

    // Pairs each check box with the live flag it must flip, so two boxes wired the wrong way round
    // are noticed.
    for (const auto& [key, flag] : {std::pair{"NoteOn", &reset.noteOn},
                                    {"NoteOnOnlyFirst", &reset.noteOnOnlyFirst},
                                    {"NoteOff", &reset.noteOff},
                                    {"NoteOffOnlyLast", &reset.noteOffOnlyLast}}) {
        const bool was = *flag;
        Click(key);
        EXPECT_NE(*flag, was) << key;
    }
    // Every slider gets a different eighth, from 0.125 to 0.75, so a mix-up shows. For the notes
    // 0.375 * 127 = 47.6 rounds to 48 and 0.5 * 127 = 63.5 to 64; for the channel 0.75 * 16 = 12.
    double position = 0;
    for (const char* key : {"MinVelocity", "MaxVelocity", "MinNote", "MaxNote", "Phase", "Channel"})
        Run([&] { Find<RControlValue>(key).SetNormalizedValue(position += 0.125); });
    EXPECT_EQ((std::vector<double>{reset.minVelocity, reset.maxVelocity, reset.phase}),
              (std::vector{0.125, 0.25, 0.625}));
    EXPECT_EQ((std::vector<int>{reset.minNote, reset.maxNote, reset.channel}), (std::vector{48, 64, 12}));

    // The window stays open during the load and must show the old state, in which the reset was
    // off.
    LoadState(before);
    EXPECT_EQ(Find<RControlValue>("Channel").GetContent().GetText(), "All");
    EXPECT_FALSE(Find("Channel").IsEnabled());
    PressKey(RKey::Escape);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(ProductContentsTest, SetRateTakesOverTheSpeedOfTheSong) {
    Automate("Synchronization - Synchronization", 1);
    // 180 beats a minute are 3 a second, hence the 3.00 Hz. The tempo is set before Play(), as
    // processing is when the plug-in gets to see it.
    plugin.transport.tempo = 180;
    Play();
    RControl& sync = PanelOf(Parameters::Sync);
    ClickInCaption(sync, "SetAsRate");
    Idle();
    EXPECT_EQ(Shown("LFORate"), "3.00 Hz");
    const int rate = IndexOf("LFO - Rate");
    EXPECT_EQ(host.ValuesOf(rate).back(), plugin.GetParameter(rate));
    EXPECT_TRUE(sync.GetCaptionButtons().back()->help.StartsWithNoCase(
        "<name>Set Rate button</name> sets the <reference>Rate</reference>"));
}

}  // namespace
