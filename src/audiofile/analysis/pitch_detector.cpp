#include "audiofile/analysis/pitch_detector.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kLowestPitch = 50, kHighestPitch = 2000;  // Hz

int IndexOfLargest(const float* values, int from, int to) {
    return static_cast<int>(std::max_element(values + from, values + std::max(from, to)) - values);
}

}  // namespace

void RPitchDetectorFFT::Configure(int frameSize, double overlap) {
    RAudioFFTReader::Configure(std::min(frameSize, kUsualFrame), overlap);
    Prepare(sampleRate);
}

void RPitchDetectorFFT::Prepare(double newSampleRate) {
    sampleRate = newSampleRate;
    pitch = 0;
    lastCandidate = 0;
    stabilizationCountdown = 0;
    UpdateStabilizationCount();
    UpdateGlide();
    // A rate that is no number or too low for these frequencies leaves no bin to look at.
    const auto binOf = [this](double hz) {
        const double bin = FrameSize() * hz / sampleRate;
        return bin >= 0 ? static_cast<int>(std::min(bin, Bins() - 1.0)) : 0;
    };
    minBin = binOf(kLowestPitch);
    maxBin = binOf(kHighestPitch);
    binFrequencies.fill(0);
    previousPhases.fill(0);
}

void RPitchDetectorFFT::UpdateStabilizationCount() {
    const double frames = sampleRate / Hop() * stabilizationTime;
    stabilizationCount = frames >= 0 ? static_cast<int>(std::min(frames + 0.5, 1e9)) : 0;
}

void RPitchDetectorFFT::UpdateGlide() {
    glideEnabled = speed + 1e-50 < 1;
    glideStep = (std::pow(speed, 4) * 20 + 0.01) * Hop() / sampleRate * std::max(stabilizationCount, 1);
}

void RPitchDetectorFFT::AnalyzeFrame(const float* spectrum) {
    MeasureBins(spectrum);
    float lowest, highest;
    VecMinMax_F32(magnitudes.data(), Bins(), &lowest, &highest);
    if (highest < 1 || (levelThreshold > 0 && highest < Bins() * levelThreshold)) return;
    const int bin = FindPitchBin(lowest);
    if (bin < 1) return;
    const double frequency = binFrequencies[bin];
    if (frequency >= minFrequency && frequency <= maxFrequency) TakeCandidate(frequency);
}

/// Magnitudes of all bins, and the true frequencies of those that may hold the pitch.
void RPitchDetectorFFT::MeasureBins(const float* spectrum) {
    const auto* pairs = reinterpret_cast<const ComplexF32*>(spectrum);
    VecPhase_C32(pairs + minBin, phases.data() + minBin, maxBin - minBin);
    VecMagnitude_C32(pairs, magnitudes.data(), Bins());
    const double overSampling = static_cast<double>(FrameSize()) / Hop();
    for (int k = minBin; k < maxBin; ++k) {
        double turned = phases[k] - previousPhases[k] - k * kTurn / overSampling;
        previousPhases[k] = phases[k];
        turned -= kTurn * std::round(turned / kTurn);
        binFrequencies[k] = (k + turned * overSampling / kTurn) * sampleRate / FrameSize();
    }
}

/// The bin of the fundamental, -1 when there is none.
int RPitchDetectorFFT::FindPitchBin(float lowest) {
    if (minBin >= maxBin) return -1;
    work = magnitudes;
    IsolatePeaks(lowest);

    const int loudest = IndexOfLargest(work.data(), minBin, maxBin);
    int first = minBin;
    if (loudest > minBin) {
        // A peak below the loudest one may be the fundamental of both.
        const float threshold = work[loudest] * 0.01f;
        const float below = loudest - 1 > minBin ? work[IndexOfLargest(work.data(), minBin, loudest - 1)] : 0;
        if (below >= threshold) first = MultiplyHarmonics(loudest);
    }
    const int best = IndexOfLargest(work.data(), first, maxBin);
    if (best < 2 * minBin) return best;
    // The octave below wins when it is there at all.
    const double enough = work[best] * 0.1;
    for (int octave : {best / 2, best / 2 + 1, std::max(best / 2 - 1, 0)})
        if (work[octave] >= enough) return octave;
    return best;
}

/// Leaves only the peaks, as far as the pitch is looked for: the slopes on both sides sink to the lowest
/// value.
void RPitchDetectorFFT::IsolatePeaks(float lowest) {
    for (int i = 1; i < Bins() - 1;) {
        if (!(work[i] > work[i - 1] && work[i] > work[i + 1])) {
            ++i;
            continue;
        }
        float previous = work[i];
        for (int left = i - 1; left >= 1 && work[left] < previous; --left)
            previous = std::exchange(work[left], lowest);
        if (i >= maxBin) return;
        previous = work[i];
        for (++i; i < Bins() && work[i] < previous; ++i) previous = std::exchange(work[i], lowest);
    }
}

/// Multiplies each bin with its harmonics, which raises a fundamental above them. Returns the first bin that
/// takes part.
int RPitchDetectorFFT::MultiplyHarmonics(int loudest) {
    const float threshold = work[loudest] * 0.01f;
    work = magnitudes;
    int first = loudest;
    for (int k = loudest - 1; k >= minBin; --k) {
        if (work[k] < threshold)
            work[k] = 0;
        else
            first = k;
    }
    int end = first;
    for (int harmonic : {2, 3, 4})
        for (end = first; end < maxBin && harmonic * end < Bins(); ++end)
            work[end] *= magnitudes[harmonic * end];
    std::fill(work.begin() + end, work.end(), 0.0f);
    return first;
}

void RPitchDetectorFFT::TakeCandidate(double frequency) {
    if (stabilizationCount < 1) return SetPitch(frequency);
    const bool stays = frequency >= 0.8 * lastCandidate && frequency <= 1.25 * lastCandidate;
    lastCandidate = frequency;
    if (stays) {
        if (--stabilizationCountdown > 0) return;
        SetPitch(frequency);
    }
    stabilizationCountdown = stabilizationCount;
}

void RPitchDetectorFFT::SetPitch(double frequency) {
    if (glideEnabled && pitch >= 1) {
        const double from = std::log10(pitch);
        pitch = std::pow(10, std::clamp(std::log10(frequency), from - glideStep, from + glideStep));
    } else {
        pitch = frequency;
    }
}
