#pragma once
#include <array>

#include "audiofile/analysis/fft_reader.h"

/// Finds the fundamental frequency of a single voice or instrument in a stream of samples.
///
/// How far a bin's phase has turned since the last frame tells its exact frequency.
class RPitchDetectorFFT final : public RAudioFFTReader {
public:
    RPitchDetectorFFT() { Prepare(sampleRate); }

    /// Frames are never longer than the usual one. Forgets the pitch.
    void Configure(int frameSize, double overlap) override;
    /// Derives all that depends on the rate and forgets the pitch.
    void Prepare(double newSampleRate);
    /// Closer frames follow faster and cost more.
    void SetOverlap(double overlap) { Configure(FrameSize(), overlap); }
    /// To be called after `stabilizationTime` or `speed` has changed.
    void UpdateStabilizationCount();
    void UpdateGlide();

    /// Hz; the last good value while there is silence or noise, 0 before the first one.
    double GetPitch() const { return pitch; }

    double levelThreshold = -1;  // of the loudest bin; 0 and below: any level counts
    double minFrequency = 50, maxFrequency = 2000;
    double stabilizationTime = 0;  // seconds for which a new pitch must stay before it is taken
    double speed = 1;              // below 1 the pitch only glides

private:
    static constexpr int kMostBins = kUsualFrame / 2;
    using Spectrum = std::array<float, kMostBins>;

    void AnalyzeFrame(const float* spectrum) override;
    void MeasureBins(const float* spectrum);
    int FindPitchBin(float lowest);
    void IsolatePeaks(float lowest);
    int MultiplyHarmonics(int loudest);
    void TakeCandidate(double frequency);
    void SetPitch(double frequency);
    int Bins() const { return FrameSize() / 2; }

    double sampleRate = 44100;
    int minBin = 0, maxBin = 0;  // where the pitch is looked for; the upper one is not included
    Spectrum magnitudes{}, phases{}, work{};
    std::array<double, kMostBins> binFrequencies, previousPhases;

    double pitch = 0;
    double lastCandidate = 0;
    int stabilizationCount = 0, stabilizationCountdown = 0;  // in frames
    bool glideEnabled = false;
    double glideStep = 0;  // largest change of the pitch's logarithm
};
