/*
 * Builds the levels and phases of 256 harmonics from a seeded random series, from one period cut
 * out of a sample, or from a mix of both, and renders them as one cycle of a waveform. `Generate`
 * runs the whole chain: analysis, spectrum of the period, series, scaling to a peak of 1, then
 * post-processing. The result of the analysis is kept with the position it was made for, and a new
 * sample invalidates it. Magnitudes are kept as square roots of the amplitudes, so measuring and
 * rendering must stay each other's inverse.
 */
#include "dsp/shapes/harmonics.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "audiofile/analysis/pitch_detector.h"
#include "audiofile/analysis/resampling.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "numeric/vector/stretch.h"
#include "numeric/vmath/vmath.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

/// How well a harmonic fits the fundamental, by its distance in semitones above an octave.
constexpr double kConsonance[12] = {1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};

// The factor turns a natural logarithm into octaves. Harmonic 3 lies 19.02 semitones up, which is
// entry 7 with hardly any detuning, about 0.8. Harmonic 7 lies at 33.69, so entry 10 loses 0.39 of
// its 0.45 for being off the semitone.
double ConsonanceOf(int harmonic) {
    const double semitones = std::log(harmonic) * 1.4426950408889634 * 12;
    const double nearest = std::floor(semitones + 0.5);
    const double detuned = (semitones - nearest) * 2;
    return std::max(0.0, kConsonance[static_cast<int>(nearest) % 12] - detuned * detuned);
}

/// From dissonant harmonics only (-1) over all of them (0) to consonant ones only (1).
double HarmonicityFactor(double harmonicity, double consonance) {
    // The branches meet without a step: at 0.5 the factor is the consonance itself, at 0 it is 1,
    // at -0.5 it is 1 minus the consonance. Towards either end the exponent grows from 1 to 5.
    if (harmonicity >= 0.5) return std::pow(consonance, (harmonicity - 0.5) * 8 + 1);
    if (harmonicity >= 0) {
        const double all = 1 - 2 * harmonicity;
        return (1 - all) * consonance + all;
    }
    if (harmonicity > -0.5) return 1 + 2 * harmonicity * consonance;
    return std::pow(1 - consonance, (-harmonicity - 0.5) * 8 + 1);
}

}  // namespace

void RHarmonics::SetSample(RAudioSampleBuffer newSample, const RString& path) {
    // Files of floats may hold anything, even values that no spectrum survives.
    for (int c = 0; c < newSample.ChannelCount(); ++c)
        for (float& value : std::span(newSample.Channel(c), newSample.Length()))
            value = std::isfinite(value) ? std::clamp(value, -1e9f, 1e9f) : 0;
    // A new object instead of a change to the old one, since copies may still share that.
    sample = std::make_shared<RAudioSampleBuffer>(std::move(newSample));
    sampleFilePath = path;
    // No position from 0 to 1 equals -1, so the next `AnalyzeSample` has to work again.
    analysedPosition = -1;
}

void RHarmonics::SwapSample(RHarmonics& other) {
    std::swap(sample, other.sample);
    std::swap(sampleFilePath, other.sampleFilePath);
    // The periods are not swapped, so neither side may go on using its own.
    analysedPosition = other.analysedPosition = -1;
}

void RHarmonics::AdoptAnalysis(const RHarmonics& copy) {
    // Compares the pointers, not the contents: copies share one sample until either gets another.
    if (sample != copy.sample) return;
    period = copy.period;
    analysisMessage = copy.analysisMessage;
    analysedPosition = copy.analysedPosition;
    hasPeriod = copy.hasPeriod;
}

bool RHarmonics::Generate(RFFTHolder& fft, RShape& work) {
    const bool analysed = AnalyzeSample();
    if (analysed) ReadFromShape(period.Channel(0), fft, work);

    RRandom64State random = RRandom64State::FromSeed(seed);
    // Without a usable period the series makes up the whole, whatever the ratio says.
    const double share = analysed ? 1 - sampleRatio : 1;
    if (std::abs(share) >= 1e-50) AddSeries(share, random);
    const float peak = *std::max_element(magnitudes.begin(), magnitudes.end());
    if (peak > 1e-10f) VecMulCInPlace_F32(1 / peak, magnitudes.data(), kCount);
    // Goes on with the same generator, so the noise depends on the seed as well.
    PostProcess(random);
    return analysed;
}

/// The period only depends on the sample and the position in it, so automation of the other settings, which
/// arrives on the audio thread, finds it ready.
bool RHarmonics::AnalyzeSample() {
    if (analysedPosition == samplePosition) return hasPeriod;
    // Noted before the outcome is known, so a failure is remembered too and not tried again for
    // the same position.
    analysedPosition = samplePosition;
    hasPeriod = false;
    const int length = sample->ChannelCount() ? sample->Length() : 0;
    if (length < kShapeLength) {
        analysisMessage = RTranslate("Sample not loaded or too short.");
        return false;
    }
    const int wanted = static_cast<int>(length * std::clamp(samplePosition, 0.0, 1.0));
    // Leaves two shape lengths where the sample has them: one to search for a rise, one for the
    // period behind it. A shorter sample is read from its start.
    const int start = std::max(0, std::min(wanted, length - 2 * kShapeLength));
    const std::span<const float> from(sample->Channel(0) + start, length - start);

    RPitchDetectorFFT detector;
    detector.Prepare(sample->sampleRate);
    detector.minFrequency = 20;
    // About one second is analysed, but no less than a shape length unless the sample ends before.
    const double second = std::max<double>(kShapeLength, sample->sampleRate + 0.5);
    detector.AnalyzeBlock(from.data(), static_cast<int>(std::min<double>(second, from.size())));
    if (detector.GetPitch() <= 10) {
        analysisMessage = RTranslate("Unable to detect sample pitch.");
        return false;
    }
    CutPeriod(from, detector.GetPitch());
    return hasPeriod = true;
}

/// One period lasts from one rise through 0 to the next.
void RHarmonics::CutPeriod(std::span<const float> from, double pitch) {
    const auto rises = [&](int i) { return from[i - 1] < 0 && from[i] >= 0; };
    const int size = static_cast<int>(from.size());
    // Starts at 1 because `rises` looks at the sample before.
    int start = 1;
    while (start < size && start <= kShapeLength && !rises(start)) ++start;
    // Without a rise within reach the cut starts anywhere that still leaves a whole shape length.
    if (start == size || start > kShapeLength) start = std::min(kShapeLength, size - kShapeLength);

    const int expected = static_cast<int>(std::min<double>(sample->sampleRate / pitch, kShapeLength));
    const int longest = std::min(kShapeLength, size - start);
    // The search begins two samples early, as the detected pitch need not be exact. At 44100 Hz
    // and a pitch of 441 Hz it starts at 98. Without a rise the period becomes as long as allowed.
    int length = std::max(1, expected - 2);
    while (length < longest && !rises(start + length)) ++length;
    length = std::min(length + 1, longest);

    period.sampleRate = sample->sampleRate;
    period.Resize(1, kShapeLength);
    std::copy_n(from.begin() + start, length, period.Channel(0));
    StretchLinearInPlace(period.Channel(0), length, kShapeLength);
    analysisMessage =
        RStringFormat(
            RTranslate("Sample analyzed successfuly.\nDetected pitch {0}Hz, length of a period {1} samples"))
        << pitch << length;
}

void RHarmonics::ReadFromShape(const float* shape, RFFTHolder& fft, RShape& work) {
    std::copy_n(shape, kShapeLength, work.begin());
    fft.Forward(work.data());
    // Skips the constant part, which is no harmonic. `Render` leaves the same place at 0.
    const auto* harmonics = reinterpret_cast<const ComplexF32*>(work.data()) + 1;
    VecMagnitude_C32(harmonics, magnitudes.data(), kCount);
    VecPhase_C32(harmonics, phases.data(), kCount);
    VecSqrtA_F32(magnitudes.data(), magnitudes.data(), kCount);
    NormalizeRange(magnitudes.data(), kCount);
    for (int i = 0; i < kCount; ++i) {
        // A quarter turn between the cosines of a spectrum and the sines that shapes are made of.
        const double phase = std::fmod(phases[i] + kTurn / 4 + kTurn, kTurn) / kTurn;
        // The phase of a nearly silent harmonic means nothing, and one just short of a full turn
        // is as good as 0.
        phases[i] = magnitudes[i] > 0.001f && phase < 0.99999 ? static_cast<float>(phase) : 0;
    }
}

void RHarmonics::Render(RShape& shape, RFFTHolder& fft) const {
    Levels angles, sines, cosines;
    for (int i = 0; i < kCount; ++i) angles[i] = phases[i] * static_cast<float>(kTurn);
    VecSinCosA_F32(angles.data(), sines.data(), cosines.data(), kCount);
    shape.fill(0);
    for (int i = 0; i < count; ++i) {
        // Undoes the square root taken in `ReadFromShape`.
        const float level = magnitudes[i] * magnitudes[i];
        shape[2 * i + 2] = level * sines[i];
        shape[2 * i + 3] = -(level * cosines[i]);
    }
    fft.Inverse(shape.data());
    float low, high;
    VecMinMax_F32(shape.data(), kShapeLength, &low, &high);
    const float peak = std::max(-low, high);
    if (peak > 1e-10f) VecMulCInPlace_F32(1 / peak, shape.data(), kShapeLength);
}

/// Two random numbers a harmonic, the phase first: stored seeds bring back the same sound only in this order.
void RHarmonics::AddSeries(double share, RRandom64State& random) {
    // Fullness decides how many draws survive the clamp below. At 1 the range is 0 to 1 and the
    // presence equals the draw; at 0 it is -1000 to 201, so only draws above about 0.83 leave
    // anything.
    const double empty = std::pow(1 - fullness, 10);
    const double lowest = -1000 * empty, highest = 200 * empty + 1;
    const double steepness = 10 * slope * slope;
    Levels series;
    series[0] = static_cast<float>(fundamentalMinimum + (1 - fundamentalMinimum) * random.NextUnit());
    // The series has phase 0 here and takes no random number for it.
    phases[0] = static_cast<float>(phases[0] * (1 - share));
    for (int k = 1; k < kCount; ++k) {
        phases[k] = static_cast<float>(random.NextUnit() * share + phases[k] * (1 - share));
        const double draw = random.NextUnit();
        const double presence = std::clamp((1 - draw) * lowest + draw * highest, 0.0, 1.0);
        const double way = static_cast<double>(k) / kCount;
        // The sign of the slope chooses the end that is loud, its square how steeply the rest
        // falls. At -0.5 the exponent is 2.5, so harmonic 129 keeps 0.18; at 0 all stay level.
        const double sloped = std::pow(slope >= 0 ? way : 1 - way, steepness);
        series[k] =
            static_cast<float>(presence * sloped * HarmonicityFactor(harmonicity, ConsonanceOf(k + 1)));
    }
    if (std::abs(share - 1) < 1e-50) {
        magnitudes = series;
        return;
    }
    const float own = static_cast<float>(1 - share), others = static_cast<float>(share);
    for (int i = 0; i < kCount; ++i) magnitudes[i] = magnitudes[i] * own + others * series[i];
}

void RHarmonics::PostProcess(RRandom64State& random) {
    constexpr double least = 1e-5;
    // The exponent runs from 1/4 to 4: at a full 1, a level of 0.5 becomes 0.0625.
    if (std::abs(sharpen) >= 1e-50)
        VecPowxA_F32(magnitudes.data(), static_cast<float>(std::pow(4, sharpen)), magnitudes.data(), kCount);
    // The fundamental gets no noise.
    if (noise > least)
        for (int i = 1; i < kCount; ++i)
            magnitudes[i] =
                static_cast<float>(std::clamp(magnitudes[i] + (2 * random.NextUnit() - 1) * noise, 0.0, 1.0));
    if (clean > least) {
        // Levels below 90% of the threshold vanish, and those just under it are stretched to avoid
        // a step. With 0.5, a level of 0.44 becomes 0, 0.475 becomes 0.25 and 0.5 stays.
        const float full = static_cast<float>(clean), none = 0.9f * full;
        for (float& m : magnitudes)
            if (m < none)
                m = 0;
            else if (m < full)
                m = (m - none) * full / (full - none);
    }
    if (compress > least) {
        // Two straight lines that meet where `t` becomes `u`, with 0 and 1 fixed. At 0.5, a level
        // of 0.2505 is raised to 0.7495.
        const double t = 0.5 - 0.499 * compress, u = 1 - t;
        for (float& m : magnitudes) m = static_cast<float>(m < t ? m * u / t : (m - t) * t / u + u);
    }
    // Passes each harmonic on to its octaves: with 0.5, a fundamental of 1 adds 0.5 to harmonic 2
    // and 0.25 to harmonic 4. Counting down matters, because a harmonic then hands on its own
    // level before it receives from lower ones.
    if (harmonize > least)
        for (int j = kCount / 2; j >= 1; --j) {
            double passed = magnitudes[j - 1];
            for (int n = 2 * j; n <= kCount && passed >= least; n *= 2) {
                passed *= harmonize;
                magnitudes[n - 1] += static_cast<float>(passed);
            }
        }
    for (float& m : magnitudes) m = std::clamp(m, 0.0f, 1.0f);
}

void RHarmonics::Clear() {
    static_cast<RHarmonicsSettings&>(*this) = {};
    sampleFilePath = {};
}

bool RHarmonics::IsClear() const {
    RHarmonicsSettings standard;
    // Every default set draws its own seed, so without this the comparison would fail.
    standard.seed = seed;
    return standard == *this && sampleFilePath.IsEmpty();
}

void RHarmonics::Randomize(double amount) {
    // Small amounts leave the seed alone, so the series keeps its character. The harmonics
    // themselves change only with the next `Generate`.
    if (amount < 1) {
        const std::pair<double*, double> walk[] = {
            // each with its lowest value
            {&harmonicity, -1}, {&slope, -1}, {&fullness, 0}, {&fundamentalMinimum, 0}, {&sharpen, -1},
            {&noise, 0},        {&clean, 0},  {&compress, 0}, {&harmonize, 0},          {&sampleRatio, 0},
        };
        for (auto [value, lowest] : walk)
            *value = std::clamp(*value + RRandom::NextNoise() * amount, lowest, 1.0);
        return;
    }
    const auto drawOrNothing = [] { return RRandom::NextUnit() > 0.5 ? 0 : RRandom::NextUnit(); };
    // The root favours high values, hence consonant harmonics; the square below favours low ones,
    // hence levels that fall towards the top.
    harmonicity = std::sqrt(RRandom::NextUnit()) * 2 - 1;
    slope = std::pow(RRandom::NextUnit(), 2) * 2 - 1;
    fullness = RRandom::NextUnit();
    fundamentalMinimum = std::sqrt(RRandom::NextUnit());
    seed = RRandom64::Next();
    sharpen = drawOrNothing() * 2 - 1;
    for (double* value : {&noise, &clean, &compress, &harmonize, &sampleRatio}) *value = drawOrNothing();
}
