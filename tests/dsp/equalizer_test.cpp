/*
 * Sets fields of an equalizer, calls Update to put them into force, and compares the gains it then
 * has with known decibels. The gains come from an impulse response that FilterChannelInto makes in
 * a fresh channel state, and a field changed later needs another Update before the next
 * measurement. Further tests store and load the settings as XML items, set them through numbered
 * parameters, and filter in one thread while another changes them.
 */
#include <gtest/gtest.h>

#include <thread>

#include "dsp/equalizer/equalizer_parameters.h"
#include "response.h"

using RAudioFilters::FilterType;

constexpr double kRate = 44100;

/// An item on one line: its name, its attributes and, in brackets, what it contains.
static std::string TextOf(const RXmlItem& item) {
    // Inner items go through the same function, so nesting and order count when two texts are
    // compared: A with b=1 and an empty C inside gives "A b=1 (C)".
    std::string text = item.GetName().ToUTF8();
    for (const RXmlItem::Attribute& attribute : item.GetAttributes())
        text += " " + attribute.name.ToUTF8() + "=" + attribute.value.ToUTF8();
    for (const RXmlItem& inner : item.GetSubItems()) text += " (" + TextOf(inner) + ")";
    return text;
}

/// Gain of the whole equalizer in dB at some frequencies.
static std::vector<double> Curve(REqualizerProcessor& equalizer, std::vector<double> frequencies) {
    REqualizerProcessor::ChannelState state;
    const auto response = ImpulseResponse(
        [&](float* buffer, int count) { equalizer.FilterChannelInto(state, buffer, buffer, count); });
    // The gains replace the frequencies in place and keep their order. The equalizer's own rate is
    // used because a test may leave it at its default.
    for (double& value : frequencies)
        value = Decibels(std::abs(ResponseAt(response, value, equalizer.sampleRate)));
    return frequencies;
}

// Needs as many decibels as frequencies, since one index reads both.
static void ExpectCurve(REqualizerProcessor& equalizer, std::vector<double> frequencies,
                        std::vector<double> decibels, double tolerance = 0.05) {
    const auto curve = Curve(equalizer, frequencies);
    for (size_t i = 0; i < curve.size(); i++)
        EXPECT_NEAR(curve[i], decibels[i], tolerance) << "at " << frequencies[i] << " Hz";
}

/// An equalizer with one band at 1 kHz.
struct OneBand : REqualizerProcessor {
    // Frequencies are powers of ten, so an x of 3 is 1000 Hz. The band is not switched on here:
    // the tests rely on band 3 being on from the start.
    explicit OneBand(FilterType type) {
        sampleRate = kRate;
        band.x = 3;
        band.type = type;
    }
    RBandPoint& band = bands[3];
};

TEST(Equalizer, StartsFlat) {
    REqualizerProcessor equalizer;
    equalizer.Update();
    ExpectCurve(equalizer, {30, 1000, 15000}, {0, 0, 0});
}

// Copies lie at 2, 4, 8 and 16 times the frequency, and a depth of 0.5 halves the decibels from
// one to the next: 12, 6, 3, 1.5, 0.75. Nothing lies at 3000 Hz yet.
TEST(Equalizer, RepeatsABandAtItsHarmonics) {
    OneBand equalizer(FilterType::Peak);
    equalizer.band.y = 12;
    equalizer.band.q = 0.0001;  // narrow, so that the peaks stand alone
    equalizer.band.harmonics.depth = 0.5;
    equalizer.Update();
    ExpectCurve(equalizer, {1000, 2000, 3000, 4000, 8000, 16000}, {12, 6, 0, 3, 1.5, 0.75}, 0.15);

    // A copy that is switched off keeps its place in the row. Linear copies at 2, 3, 4 and 5 times
    // the frequency would have 6, 3, 1.5 and 0.75 dB; now 2000 Hz falls to 0 while 3000 Hz still
    // gets 3.
    equalizer.band.harmonics.enabled[0] = false;
    equalizer.band.harmonics.linear = true;
    equalizer.Update();
    ExpectCurve(equalizer, {1000, 2000, 3000, 4000, 5000}, {12, 0, 3, 1.5, 0.75}, 0.15);
}

TEST(Equalizer, SteepensABandWithItsOrder) {
    OneBand equalizer(FilterType::LowPass);
    equalizer.band.order = 3;
    equalizer.band.harmonics.enabled[1] = false;  // the third of the four copies
    equalizer.Update();
    // With the default Q of 0.7071 a low-pass has -3.01 dB at its corner, so the three that are
    // left give -9.03 dB.
    ExpectCurve(equalizer, {1000}, {3 * -3.01});
}

TEST(Equalizer, PassFiltersWorkInsideTheirRange) {
    REqualizerProcessor equalizer;
    // Two sections of 12 dB per octave: at 50 Hz, an octave below the corner, the power is 1 / (1
    // + 2^8), which is -24.1 dB.
    equalizer.highPass = {std::log10(100), 2};
    equalizer.lowPass = {std::log10(5000), 1};
    equalizer.Update();
    ExpectCurve(equalizer, {50, 100, 1000, 5000}, {-24.1, -3.01, 0, -3.01}, 0.1);
    // Listening takes the pass filters out of the path as well, so 50 Hz comes back from -24.1 dB
    // to 0.
    equalizer.bandUnderEdit = 0;
    equalizer.autoListen = true;  // of a band that is switched off
    equalizer.Update();
    ExpectCurve(equalizer, {50, 5000}, {0, 0});
}

TEST(Equalizer, ListensToOneBand) {
    OneBand equalizer(FilterType::Peak);
    equalizer.band.y = 12;
    equalizer.bands[5].enabled = true;
    equalizer.bands[5].y = 24;
    equalizer.autoListen = true;
    equalizer.bandUnderEdit = 3;
    equalizer.Update();
    const auto alone = Curve(equalizer, {1000, 20, 15000});
    EXPECT_NEAR(alone[0], 12, 0.1);
    EXPECT_LT(alone[1], -10);
    EXPECT_LT(alone[2], -10);

    // The pointer goes before the band under edit, although autoListen is still on: 1 kHz drops
    // from 12 dB to below -20.
    equalizer.pointerListening = true;
    equalizer.listenFrequency = 5000;
    equalizer.Update();
    const auto pointer = Curve(equalizer, {5000, 1000});
    EXPECT_NEAR(pointer[0], 0, 0.1);
    EXPECT_LT(pointer[1], -20);
}

// Puts extreme settings together, at rates where the highest frequencies lie above half the rate
// as well as far below it. The curve does not matter here, just that the samples stay finite.
TEST(Equalizer, HoldsTheWidestSettingsAtEveryRate) {
    for (double rate : {8000.0, 32000.0, 768000.0}) {
        REqualizerProcessor equalizer;
        equalizer.sampleRate = rate;
        equalizer.lowPass = {kMaxLogFrequency - 0.01, 10};
        for (int i = 0; i < 6; i++) {
            RBandPoint& band = equalizer.bands[i];
            band.enabled = true;
            band.type = FilterType(i);
            band.x = i % 2 ? kMaxLogFrequency : kMinLogFrequency;
            band.y = 24;
            band.q = i % 2;
            band.order = 9;
            band.harmonics.depth = 1;
            band.harmonics.semitones = 1;
        }
        equalizer.Update();
        REqualizerProcessor::ChannelState state;
        const auto response = ImpulseResponse(
            [&](float* buffer, int count) { equalizer.FilterChannelInto(state, buffer, buffer, count); });
        EXPECT_TRUE(AllFinite(response)) << rate;
    }
}

// Update must hand new filters to a FilterChannelInto that is running in the other thread, without
// a half-written one turning the samples infinite or into NaN.
TEST(Equalizer, PlaysWhileItsSettingsMove) {
    REqualizerProcessor equalizer;
    REqualizerParameters parameters(equalizer);
    REqualizerProcessor::ChannelState state;
    std::atomic<bool> done = false;
    std::thread editor([&] {
        for (int i = 0; i < 300; i++) {
            parameters.Set(i % 42, i % 7 / 6.0);
            equalizer.Update();
        }
        done = true;
    });
    std::vector<float> buffer(64);
    while (!done) {
        // The last block was filtered in place, so the input has to be written again.
        std::fill(buffer.begin(), buffer.end(), 0.1f);
        equalizer.FilterChannelInto(state, buffer.data(), buffer.data(), 64);
        ASSERT_TRUE(AllFinite(buffer));
    }
    editor.join();
}

TEST(Equalizer, StoresItsSettings) {
    REqualizerProcessor equalizer;
    RBandPoint& band = equalizer.bands[1];
    band.type = FilterType::LowPass6;
    band.enabled = band.left = false;
    band.q = 0.25;
    band.order = 4;
    band.harmonics.depth = -0.5;
    band.harmonics.semitones = 7;
    band.harmonics.enabled[15] = false;
    equalizer.highPass = {2, 10};
    equalizer.autoListen = true;
    RXmlItem stored, again;
    equalizer.areas.rowHeight = 30;
    equalizer.areas.areas = {{.text = "Bass", .start = 1.5, .color = {1, 2, 3, 4}, .row = 2, .state = 2}};
    equalizer.ReadWriteXML(RXmlContext::Store(stored));

    REqualizerProcessor loaded;
    loaded.ReadWriteXML(RXmlContext::Load(stored));
    // Storing once more makes the loaded settings comparable as text. A setting that is never
    // written would escape this comparison, so two of them are also read directly below.
    loaded.ReadWriteXML(RXmlContext::Store(again));
    EXPECT_EQ(TextOf(again), TextOf(stored));
    EXPECT_EQ(loaded.bands[1].harmonics.semitones, 7);
    EXPECT_FALSE(loaded.bands[1].harmonics.enabled[15]);

    // A band at its defaults writes only what has no default.
    const RXmlItem* point = stored.FindSubItem("Graph")->GetSubItems()[3];
    EXPECT_EQ(TextOf(*point), "point q=0.707107 type=Peak x=3.01531570995 y=0 (Harmonics)");
}

TEST(Equalizer, LimitsDamagedSettings) {
    RXmlItem stored;
    RXmlItem& point = stored.GetOrAddSubItem("Graph").AddSubItem("point");
    // The value lies far below the ranges, so x, y, the order and the semitones must come out at
    // their lower ends.
    for (const char* key :
         {"x", "y", "Order", "Harmonics.Depth", "Harmonics.MaxCount", "Harmonics.Semitones"})
        point.SetAttribute(key, "-1e300");
    point.SetAttribute("type", "AllPass");
    // The item holds the Q itself, while the field runs from 0 to 1 the other way round: a Q of
    // 0.05 is 1, and 25 lies near 0.0039.
    point.SetAttribute("q", "25");
    stored.SetAttribute("HighPassType", "nonsense");
    REqualizerProcessor equalizer;
    equalizer.ReadWriteXML(RXmlContext::Load(stored));
    const RBandPoint& band = equalizer.bands[0];
    EXPECT_EQ(band.x, kMinLogFrequency);
    EXPECT_EQ(band.y, -24);
    EXPECT_EQ(band.order, 0);
    EXPECT_EQ(band.harmonics.semitones, 1);
    EXPECT_EQ(band.type, FilterType::Notch);
    EXPECT_NEAR(band.q, 0.0039, 1e-4);
    EXPECT_FALSE(equalizer.bands[3].enabled);  // it has no point
    EXPECT_EQ(equalizer.highPass.order, 0);
}

TEST(Equalizer, IsAutomatedByNumbersFromZeroToOne) {
    REqualizerProcessor equalizer;
    REqualizerParameters parameters(equalizer);
    // Parameters 7 to 13 belong to the second band.
    const struct {
        int index;
        const char* name;
        double value;
        const char* text;
    } cases[] = {
        {7, "Equalizer band 2 - Enable 2", 1, "On"},
        {8, "Equalizer band 2 - Frequency 2", 1, "20.0 kHz"},
        {9, "Equalizer band 2 - Gain 2", 0.25, "-12.00 dB"},
        {10, "Equalizer band 2 - Q 2", 1, "0.050000"},
        {11, "Equalizer band 2 - Type 2", 0.5625, "Low-pass (6 dB/oct)"},
        {12, "Equalizer band 2 - Harmonics 2", 0.75, "50.0%"},
        {13, "Equalizer band 2 - Harmonics semitones 2", 0, "1.00"},
    };
    // Goes both ways between value, setting and text. The gain row shows the scale: -24 + 0.25 *
    // 48 is -12 dB.
    for (const auto& c : cases) {
        EXPECT_EQ(REqualizerParameters::NameOf(c.index), c.name);
        parameters.Set(c.index, c.value);
        EXPECT_EQ(parameters.TextOf(c.index).ToUTF8(), c.text);
        // The value read back can differ from the one set: 0.5625 * 8 = 4.5 lies midway between
        // two kinds and goes to the upper one, so 0.625 comes back.
        const double value = parameters.Get(c.index);
        EXPECT_NEAR(value, c.value, 0.0626);  // kinds lie an eighth apart
        EXPECT_NEAR(REqualizerParameters::ValueOf(c.index, c.text), value, 1e-6) << c.name;
        EXPECT_EQ(REqualizerParameters::TextOf(c.index, value).ToUTF8(), c.text);
    }
    EXPECT_EQ(equalizer.bands[1].type, FilterType::LowPass6);

    equalizer.bands[1].type = FilterType::HighPass;
    equalizer.bands[1].order = 2;
    EXPECT_EQ(parameters.TextOf(11), "High-pass (36 dB/oct)");
    // The value stands for the kind alone, so the slope of 12 * (2 + 1) = 36 dB in the text does
    // not change it.
    EXPECT_EQ(REqualizerParameters::ValueOf(11, parameters.TextOf(11)), 0.5);
}
