#include "dsp/envelopes/adsr.h"

#include <gtest/gtest.h>

namespace {

double AdvanceTo(const RADSR& adsr, RADSR::State& state, int samples, double step = 1) {
    double value = 0;
    for (double i = 0; i < samples; i += step) value = adsr.Advance(state, step);
    return value;
}

TEST(Adsr, RunsThroughItsStages) {
    RADSR adsr;  // 441 samples up, 441 down to one half, 2205 to the silence
    RADSR::State voice;
    EXPECT_EQ(adsr.Advance(voice, 1), 0);
    adsr.NoteOn(voice, 0);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 442), 1, 1e-12);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 100000), 0.5, 1e-12);
    adsr.NoteOff(voice, 10);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 11), 0.5, 1e-12);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 1 + 1102.5), 0.25, 1e-3);
    adsr.NoteOn(voice, 0);
    EXPECT_NEAR(adsr.Advance(voice, 1), 0.25, 1e-3);  // climbs on from there
    EXPECT_NEAR(AdvanceTo(adsr, voice, 331), 1, 1e-2);
}

TEST(Adsr, HoldsAndReleasesAtAnyBlockLength) {
    for (double step : {1, 256, 2048, 16384})
        for (double rate : {8000, 44100, 768000}) {
            RADSR adsr;
            adsr.sampleRate = rate;
            adsr.Update();
            RADSR::State voice;
            adsr.NoteOn(voice, 0);
            EXPECT_NEAR(AdvanceTo(adsr, voice, rate + 3 * step, step), 0.5, 1e-9) << rate << " / " << step;
            adsr.NoteOff(voice, 0);
            EXPECT_NEAR(AdvanceTo(adsr, voice, 0.06 * rate + 3 * step, step), 0, 1e-9)
                << rate << " / " << step;
        }
}

TEST(Adsr, CurvedAttackIsRejoinedAtTheSameLevel) {
    RADSR adsr;
    adsr.attackShape = 0.8;
    adsr.smoothing = 0.5;
    adsr.Update();
    RADSR::State voice;
    adsr.NoteOn(voice, 0);
    AdvanceTo(adsr, voice, 2000);
    adsr.NoteOn(voice, 0);
    EXPECT_LT(voice.position, 441);
    EXPECT_NEAR(adsr.Advance(voice, 1), 0.5, 1e-4);
}

TEST(Adsr, JoinsTheDrawnCurves) {
    RADSR adsr;
    adsr.customShape = true;
    adsr.customAttack.points.Last().y = 0.8;
    adsr.customRelease.points.Insert(1, {.x = 0.5, .y = 0.5});
    adsr.Update();
    RADSR::State voice;
    adsr.NoteOn(voice, 0);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 5000), 0.8, 1e-9);
    adsr.NoteOff(voice, 0);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 3), 0.8, 1e-3);
    EXPECT_NEAR(AdvanceTo(adsr, voice, 1103), 0.4, 1e-3);
}

TEST(Adsr, ComesBackFromXml) {
    for (bool custom : {false, true}) {
        RADSR adsr;
        adsr.attack = 0.5;
        adsr.sustain = 0.25;
        adsr.decayShape = -0.5;
        adsr.customShape = custom;
        adsr.customRelease.points[0].y = 0.75;
        RXmlItem item("MIDIEnvelope");
        adsr.ReadWriteXML(RXmlContext::Store(item));
        EXPECT_EQ(item.GetAttributes().Count(), custom ? 3 : 10);
        RADSR loaded;
        loaded.ReadWriteXML(RXmlContext::Load(item));
        EXPECT_EQ(loaded.customShape, custom);
        EXPECT_EQ(loaded.attack, 0.5);
        EXPECT_EQ(loaded.sustain, custom ? 0.5 : 0.25);
        EXPECT_EQ(loaded.customRelease.points[0].y, custom ? 0.75 : 1);
        EXPECT_EQ(loaded.GetCurve().points.Count(), 5);
    }
    RXmlItem wild("MIDIEnvelope");
    for (const char* key : {"Attack", "Release", "Decay", "Sustain", "Smoothing"})
        wild.SetAttribute(key, "-1e200");
    RADSR adsr;
    adsr.ReadWriteXML(RXmlContext::Load(wild));
    RADSR::State voice;
    adsr.NoteOn(voice, 0);
    for (int i = 0; i < 5000; ++i) ASSERT_TRUE(std::isfinite(adsr.Advance(voice, 1)));
}

}  // namespace
