/*
 * Checks the shape generator from its fixed tables up to the finished shape of 8192 values per
 * turn. Settings have no effect on the shape until an update builds it, after which it is read
 * whole or by phase, where 1 is a full turn. Harmonics can come from a sample, a seed or a drawn
 * shape and switch the settings to their own mode. The expected values are mostly formulas written
 * out here, independent of the generator. The last part interrupts an update made aside, to see
 * which of two shapes stays.
 */
#include "dsp/shapes/signal_generator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <numbers>
#include <thread>

#include "audiofile/audio_loader.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

double Sine(double phase) {
    return std::sin(kTurn * phase);
}
double Triangle(double phase) {
    // The arcsine of a sine is a triangle between plus and minus a quarter turn, scaled here to 1:
    // phase 0.125 gives 0.5 and 0.25 gives 1.
    return std::asin(Sine(phase)) * 4 / kTurn;
}

TEST(ShapeTables, HoldTheirFormulas) {
    const auto& [shapes, steps] = RShapeTables::Get();
    // Index 2048 of 8192 is phase 0.25, the top of the sine, and 6144 is its bottom at 0.75.
    EXPECT_EQ(shapes[5][2048], 1);
    EXPECT_EQ(shapes[5][6144], -1);
    EXPECT_FLOAT_EQ(shapes[0][1024], 0.0625f);
    EXPECT_FLOAT_EQ(shapes[10][4096 + 1024], float(-std::pow(0.5, 0.1)));
    EXPECT_FLOAT_EQ(shapes[7][2048], 0.5f);
    EXPECT_EQ(shapes[8][8191], 0);
    EXPECT_FLOAT_EQ(shapes[11][4096 + 3], -0.2f);
    EXPECT_EQ(shapes[12][8191], 1 / 8192.f);
    EXPECT_EQ(shapes[13][8191], -1 + 1 / 4096.f);
    EXPECT_FLOAT_EQ(shapes[14][0], 38 * 2 / 32767.f - 1);
    // The remainder is 39906, which scales to 0.079812 - 1 = -0.920188.
    EXPECT_FLOAT_EQ(shapes[15][0], 0xCCDD1122u % 1000000 * 0.000002f - 1);
    // A step runs over indices 0 to 1023, and 341 is a third of that. Counted from the end, the
    // value is the third squared.
    EXPECT_FLOAT_EQ(steps[4][1023 - 341], 1 / 9.f);
    EXPECT_EQ(steps[13], steps[14]);
    EXPECT_EQ(steps[18][100], 1 - steps[17][100]);
    EXPECT_FLOAT_EQ(steps[26][341], float(std::pow(2 / 3.0, 0.625) * (0.8 + 0.2 / 3)));
    // 23 and 1000 add up to 1023, so this is the same curve read backwards.
    EXPECT_EQ(steps[36][23], steps[28][1000]);
    // A new step type needs a name as well.
    EXPECT_EQ(kStepTypeNames.Count(), RShapeTables::kStepTypeCount);
}

TEST(SignalGenerator, BuildsItsShapeFromTheSettings) {
    using Settings = RShapeSettings;
    struct Case {
        const char* name;
        std::function<void(Settings&)> set;
        std::function<double(double phase)> shape;
    };
    // Leaves 0, 0.5 and 1 in place and draws the rest towards the middle, so 0.25 becomes 0.4375.
    const auto warped = [](double x) { return 4 * x * x * x - 6 * x * x + 3 * x; };  // skew 1
    const Case cases[] = {
        {"as it comes", [](Settings&) {}, Sine},
        {"a mix of two", [](Settings& s) { s.shape = 4.5; },
         [](double x) { return (Sine(x) * std::abs(Sine(x)) + Sine(x)) / 2; }},
        {"envelope", [](Settings& s) { s.envelopeDepth = 1; }, Triangle},
        {"half an envelope", [](Settings& s) { s.envelopeDepth = 0.5; },
         [](double x) { return (Sine(x) + Triangle(x)) / 2; }},
        {"steps",
         [](Settings& s) {
             s.steps.depth = 1;
             s.steps.count = 2;
             s.steps.levels = {0.5, -1};
             // The first step is of type 1 and climbs from -1 to its level 0.5 over its half of
             // the turn, hence 3x - 1. The second keeps type 0 and stays flat at -1.
             s.steps.types = {1};
         },
         [](double x) { return x < 0.5 ? 3 * x - 1 : -1; }},
        {"steps below an envelope",
         [](Settings& s) {
             s.envelopeDepth = 1;
             // Steps are mixed in after the envelope: half of the constant level 1 and half of the
             // triangle.
             s.steps.depth = 0.5;
             s.steps.count = 1;
             s.steps.levels = {1};
         },
         [](double x) { return 0.5 + 0.5 * Triangle(x); }},
        {"phase", [](Settings& s) { s.operations.phase = 0.25; }, [](double x) { return Sine(x - 0.25); }},
        {"negative phase", [](Settings& s) { s.operations.phase = -0.75; },
         [](double x) { return Sine(x - 0.25); }},
        {"skew", [](Settings& s) { s.operations.skew = 1; }, [&](double x) { return Sine(warped(x)); }},
        {"full skew", [](Settings& s) { s.operations.fullSkew = std::log10(2); },
         [](double x) { return Sine(x * x); }},
        {"negative full skew", [](Settings& s) { s.operations.fullSkew = -std::log10(2); },
         [](double x) { return Sine(2 * x - x * x); }},
        {"halve", [](Settings& s) { s.operations.halve = -0.5; },
         [](double x) { return Sine(x < 0.25 ? 2 * x : 0.5 + (x - 0.25) / 1.5); }},
        {"added harmonic",
         [](Settings& s) {
             // The list starts at the second harmonic, so index 1 is the third. Its phase of half
             // a turn flips the sign, and at phase 0.25 both parts add up to 1 + 0.5, which the
             // result is divided by.
             s.operations.harmonics[1] = 0.5;
             s.operations.harmonicPhases[1] = 0.5;
         },
         [](double x) { return (Sine(x) - 0.5 * Sine(3 * x)) / 1.5; }},
        {"transform",
         [](Settings& s) {
             s.operations.transformEnable = true;
             // The curve maps phase to phase; ending at 0.5, it reads just the first half of the
             // sine.
             s.transform.points.Last().y = 0.5;
         },
         [](double x) { return Sine(x / 2); }},
        {"amplitude transform",
         [](Settings& s) {
             s.operations.amplitudeTransformEnable = true;
             // This curve maps amplitudes, and with its start raised to 1 it is flat, whatever
             // goes in.
             s.amplitudeTransform.points[0].y = 1;
         },
         [](double) { return 1; }},
        {"harmonics",
         [](Settings& s) {
             s.mode = Settings::Harmonics;
             s.harmonics.phases = {0.25, 0.25};
             // A magnitude is the root of a level, so 0.5 sounds at 0.25. Both sines peak at x =
             // 0, where the sum is 1.25.
             s.harmonics.magnitudes[1] = 0.5;
         },
         [](double x) { return (Sine(x + 0.25) + 0.25 * Sine(2 * x + 0.25)) / 1.25; }},
    };
    for (const Case& c : cases) {
        RSignalGenerator generator;
        c.set(generator.settings);
        generator.Update();
        double worst = 0;
        for (int i = 0; i < 8192; i += 7)
            worst = std::max(worst, std::abs(generator.GetShape()[i] - c.shape(i / 8192.0)));
        EXPECT_LT(worst, 2e-3) << c.name;
    }
}

TEST(SignalGenerator, ReadsByPhase) {
    RSignalGenerator generator;
    // 0.99999 falls between the last entry and the first, which have to be joined, and 7.25 wraps
    // to 0.25.
    for (double phase : {0.0, 0.125, 0.99999, 1.0, 7.25})
        EXPECT_NEAR(generator.LookupLinear(phase), Sine(phase), 1e-6) << phase;
}

TEST(SignalGenerator, RebuildsOnlyOnRequest) {
    RSignalGenerator generator;
    generator.settings.shape = 1;
    EXPECT_FALSE(generator.UpdateIfNeeded());
    generator.RequestUpdate(false);
    EXPECT_TRUE(generator.UpdateIfNeeded());
    EXPECT_FALSE(generator.UpdateIfNeeded());
    // The sine from before the rebuild would give 0.707 here.
    EXPECT_FLOAT_EQ(generator.LookupLinear(0.125), 0.5);
}

TEST(SignalGenerator, StaysWholeForReadersOnOtherThreads) {
    RSignalGenerator generator;
    generator.settings.operations.phase = 0.5;  // one shape is the other one upside down
    std::atomic<bool> done = false;
    // Reads without a lock while shapes are being replaced. Both shapes have magnitude 1 at this
    // phase, so a half-written or blended one would show as a smaller value.
    std::thread reader([&] {
        while (!done) EXPECT_NEAR(std::abs(generator.LookupLinear(0.25)), 1, 1e-3);
    });
    for (int i = 0; i < 200; ++i) {
        generator.settings.operations.phase = i % 2 * 0.5;
        generator.Update();
    }
    // The reader loops until this is set, so it has to come before the join.
    done = true;
    reader.join();
}

RAudioSampleBuffer Sample(int length, const std::function<double(int)>& value) {
    RAudioSampleBuffer sample;
    sample.Resize(1, length);
    for (int i = 0; i < length; ++i) sample.Channel(0)[i] = static_cast<float>(value(i));
    return sample;
}

TEST(SignalGenerator, TakesASampleAsItsShape) {
    RSignalGenerator generator;
    // The samples are 0, 0.25, 0.5 and NaN. NaN becomes 0 and the peak of 0.5 is raised to 1,
    // which leaves 0, 0.5, 1 and 0.
    generator.SetCustomSample(Sample(4, [](int i) { return i == 3 ? NAN : 0.25 * i; }));
    generator.settings.custom.depth = 1;
    generator.Update();
    EXPECT_EQ(generator.LookupLinear(0), 0);
    // 0.3 of four samples is position 1.2, which gives sample 1 as it is, without interpolation.
    EXPECT_EQ(generator.LookupLinear(0.3), 0.5);
    EXPECT_EQ(generator.LookupLinear(0.5), 1);
    EXPECT_EQ(generator.LookupLinear(0.9), 0);
    EXPECT_THROW(generator.SetCustomSample({}), RException);
}

TEST(SignalGenerator, SoundsLikeAFile) {
    // Two cycles of a sine, from every format and back to full scale.
    const auto files = std::filesystem::path(TEST_DATA).parent_path().parent_path() / "audiofile/data";
    for (const char* name : {"sine16.wav", "sine24.aiff", "sine16.flac"}) {
        RAudioSampleBuffer sample;
        LoadAudioFile(sample, RString::FromUTF8((files / name).string()));
        RSignalGenerator generator;
        generator.SetCustomSample(sample);
        generator.settings.custom.depth = 1;
        generator.Update();
        for (double phase = 0; phase < 1; phase += 0.01)
            EXPECT_NEAR(generator.LookupLinear(phase), Sine(2 * phase), 0.07) << name;
    }
}

TEST(Harmonics, ComeFromAPeriodOfASample) {
    RSignalGenerator generator;
    RHarmonics& harmonics = generator.settings.harmonics;
    generator.AnalyzeSamplePitch();
    EXPECT_EQ(harmonics.GetAnalysisMessage(), "Sample not loaded or too short.");
    // Long enough to get past the length check, but without a period to find.
    generator.SetAnalysisSample(Sample(9000, [](int) { return 0; }), "silence.wav");
    generator.AnalyzeSamplePitch();
    EXPECT_EQ(harmonics.GetAnalysisMessage(), "Unable to detect sample pitch.");
    EXPECT_EQ(generator.settings.mode, RShapeSettings::Normal);

    // 100 samples a period; the magnitudes stand for the square roots of the levels.
    const auto tone = [](int i) { return 0.5 * Sine(i / 100.0) + 0.125 * Sine(i / 50.0 + 0.25); };
    for (int length : {8200, 60000}) {
        generator.SetAnalysisSample(Sample(length, tone), "tone.wav");
        generator.AnalyzeSamplePitch();
        generator.Update();
        EXPECT_EQ(generator.settings.mode, RShapeSettings::Harmonics);
        EXPECT_NEAR(harmonics.magnitudes[0], 1, 1e-3) << length;
        EXPECT_NEAR(harmonics.magnitudes[1], 0.5, 0.01) << length;
        // Because of the root, this still admits a level of 0.01.
        EXPECT_LT(harmonics.magnitudes[2], 0.1) << length;
        EXPECT_GE(harmonics.GetAnalysisMessage().FindNoCase("period 101 samples"), 0);
    }
}

TEST(Harmonics, ASeedBringsTheSameSeriesBack) {
    RSignalGenerator a, b;
    EXPECT_NE(a.settings.harmonics.seed, b.settings.harmonics.seed);
    for (RSignalGenerator* generator : {&a, &b}) {
        RHarmonics& harmonics = generator->settings.harmonics;
        harmonics.seed = 1;
        // With these settings nothing but a common factor separates the levels from the random
        // draws.
        harmonics.slope = harmonics.harmonicity = 0;
        harmonics.fullness = 1;
        harmonics.fundamentalMinimum = 0;
        generator->AnalyzeSamplePitch();
    }
    // Independent of the code: the first draws after seed 1, the phase of a harmonic before its level.
    uint64_t x = 2 * 0xABCDEF12ull;
    double draws[5];
    // The product wraps at 64 bits, and the scaling brings it to the range 0 to 1. Harmonic 1
    // takes draws 1 and 2, harmonic 2 takes draws 3 and 4. Levels are compared as a ratio, which
    // cancels their common factor.
    for (double& draw : draws) draw = (x = x * 214013 + 2531011) * 0x1p-64;
    const RHarmonics& harmonics = a.settings.harmonics;
    EXPECT_EQ(harmonics.magnitudes, b.settings.harmonics.magnitudes);
    EXPECT_FLOAT_EQ(harmonics.phases[1], float(draws[1]));
    EXPECT_FLOAT_EQ(harmonics.phases[2], float(draws[3]));
    EXPECT_FLOAT_EQ(harmonics.magnitudes[1] / harmonics.magnitudes[2], float(draws[2] / draws[4]));
}

TEST(Harmonics, ArePostProcessed) {
    // A sample that is a plain sine leaves one harmonic to begin with.
    const auto process = [](const std::function<void(RHarmonics&)>& set) {
        RSignalGenerator generator;
        generator.SetAnalysisSample(
            Sample(30000, [](int i) { return Sine(i / 100.0) + 0.25 * Sine(i / 50.0); }), "");
        set(generator.settings.harmonics);
        generator.AnalyzeSamplePitch();
        return generator.settings.harmonics.magnitudes;
    };
    const auto plain = process([](RHarmonics&) {});
    EXPECT_NEAR(plain[1], 0.5, 0.01);
    // Sharpening by 0.5 squares the magnitude, so 0.5 becomes 0.25.
    EXPECT_NEAR(process([](RHarmonics& h) { h.sharpen = 0.5; })[1], plain[1] * plain[1], 1e-4);
    // The magnitude of about 0.5 lies below 0.7 and is removed.
    EXPECT_EQ(process([](RHarmonics& h) { h.clean = 0.7; })[1], 0);
    // Full compression squeezes the range from 0.001 to 1 into 0.999 to 1, so 0.5 ends near
    // 0.9995.
    EXPECT_NEAR(process([](RHarmonics& h) { h.compress = 1; })[1], 0.999 + (plain[1] - 0.001) * 0.001 / 0.999,
                1e-4);
    // The fourth harmonic gains from those one and two octaves below, halved per octave: 0.5 * 0.5
    // from the first and plain[1] * 0.5 from the second.
    EXPECT_NEAR(process([](RHarmonics& h) { h.harmonize = 0.5; })[3], plain[3] + 0.25 + plain[1] / 2, 1e-3);
    EXPECT_NE(process([](RHarmonics& h) { h.noise = 0.5; })[1], plain[1]);
}

TEST(Harmonics, ComeFromAShape) {
    RSignalGenerator generator;
    RShape shape;
    for (int i = 0; i < kShapeLength; ++i) {
        const double phase = double(i) / kShapeLength;
        shape[i] = float(Sine(phase) + 0.25 * Sine(3 * phase + 0.25));
    }
    // Also rebuilds the shape, which is read below without an Update.
    generator.HarmonicsFromShape(shape);
    const RHarmonics& harmonics = generator.settings.harmonics;
    EXPECT_EQ(generator.settings.mode, RShapeSettings::Harmonics);
    EXPECT_NEAR(harmonics.magnitudes[0], 1, 1e-3);
    EXPECT_NEAR(harmonics.magnitudes[1], 0, 1e-3);
    EXPECT_NEAR(harmonics.magnitudes[2], 0.5, 1e-3) << "the root of its level";
    EXPECT_NEAR(harmonics.phases[2], 0.25, 1e-3);
    // The generator scales its result to a peak of 1, so the drawn shape needs the same scaling
    // before they are compared.
    const float peak = std::max(std::ranges::max(shape), -std::ranges::min(shape));
    for (int i = 0; i < kShapeLength; i += 100)
        ASSERT_NEAR(generator.GetShape()[i], shape[i] / peak, 2e-3) << i;
}

TEST(Harmonics, RandomizeWithinTheirRanges) {
    RHarmonics harmonics;
    const uint64_t seed = harmonics.seed;
    harmonics.Randomize(0.25);
    // A small amount varies the settings around their values but keeps the seed; the larger
    // amounts below replace it.
    EXPECT_EQ(harmonics.seed, seed);
    EXPECT_NEAR(harmonics.harmonicity, 0.5, 0.25);
    for (int i = 0; i < 100; ++i) {
        harmonics.Randomize(i % 2 ? 1 : 0.9);
        for (double value : {harmonics.harmonicity, harmonics.slope, harmonics.sharpen})
            EXPECT_LE(std::abs(value), 1);
        for (double value : {harmonics.fullness, harmonics.noise, harmonics.sampleRatio})
            EXPECT_TRUE(value >= 0 && value <= 1);
    }
    EXPECT_NE(harmonics.seed, seed);
}

}  // namespace

namespace {

/// Lets something else happen whenever the lock is given up.
struct InterruptedLock final : RSynchronizer {
    // Succeeds at once whatever the timeout, and counts nested locks.
    bool Lock(uint32_t) override { return ++depth; }
    void Unlock() override {
        // Acts when the outermost lock is released, so meanwhile can take the lock itself. Its own
        // releases push the count past the chosen one, which keeps it from running again. With
        // when at 0 it does not run at all, as the first release counts as 1.
        if (--depth == 0 && ++releases == when) meanwhile();
    }
    int depth = 0, releases = 0, when = 0;
    std::function<void()> meanwhile;
};

TEST(ShapeBuiltAside, NeverReplacesANewerOne) {
    constexpr double kRectangle = 11, kFullSaw = 13, kPhase = 0.375;
    const auto generator = std::make_unique<RSignalGenerator>(),
               scratch = std::make_unique<RSignalGenerator>();
    // Round 0 is undisturbed and keeps the rectangle, 1 at this phase. The others build the saw at
    // the first, second or third release, and its 1 - 2 * 0.375 = 0.25 must remain. If that
    // release did not come, the rectangle would stay and the check would fail.
    for (int when = 0; when <= 3; when++) {
        InterruptedLock lock;
        lock.when = when;
        lock.meanwhile = [&] {
            generator->settings.shape = kFullSaw;
            generator->Update();
        };
        generator->SetLock(&lock);
        generator->settings.shape = kRectangle;
        generator->UpdateAside(*scratch);
        EXPECT_NEAR(generator->LookupLinear(kPhase), when == 0 ? 1 : 0.25, 0.001) << when;
        // The generator outlives the lock, which ends with this round.
        generator->SetLock(nullptr);
    }
}

}  // namespace
