#pragma once
#include "audiofile/analysis/fft_holder.h"

/// Cuts a stream of samples into overlapping frames and hands the spectrum of each to `AnalyzeFrame`. Only a
/// new frame size allocates.
class RAudioFFTReader {
public:
    static constexpr int kUsualFrame = 4096;

    RAudioFFTReader() { RAudioFFTReader::Configure(kUsualFrame, 0.5); }
    virtual ~RAudioFFTReader() = default;

    /// The size is a power of two; `overlap` is the part of a frame that the next one repeats.
    virtual void Configure(int frameSize, double overlap);
    void AnalyzeBlock(const float* samples, int count);

protected:
    /// In the packed layout of the numeric library, under a Hann window.
    virtual void AnalyzeFrame(const float* spectrum) = 0;

    int FrameSize() const { return static_cast<int>(frame.size()); }
    /// Samples from one frame to the next.
    int Hop() const { return FrameSize() - overlapSamples; }

private:
    RFFTHolder fft;
    std::vector<float> window, frame, spectrum;
    int filled = 0;
    int overlapSamples = 0;
};
