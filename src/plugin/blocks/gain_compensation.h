#pragma once
#include <array>
#include <vector>

#include "core/atomic_value.h"
#include "dsp/filters/filter_cascade.h"
#include "dsp/followers/moving_sum.h"

/// Keeps the output as loud as the input: compares their levels as heard over the last moments and moves the
/// gain smoothly across each block.
class RAGCProcessor {
public:
    static constexpr int kMostChannels = 8;

    /// Starts anew, to compare the last `window` seconds. Blocks of up to `longest` samples then allocate
    /// nothing.
    void Prepare(double sampleRate, int longest, double window);
    /// Takes the input as late as the output is.
    void Measure(const float* const* inputs, int count, int channels);
    /// For a plug-in that makes its sound from nothing.
    void AssumeInput() { inputMean = 0.05; }
    void Apply(float* const* outputs, int count, int channels);
    /// What the last block ended with; 0 before the first one.
    double GetGain() const { return previousGain; }

private:
    /// One side of the comparison.
    struct Side {
        RMovingSum window;
        std::array<std::array<RIIRFilterSet, 2>, kMostChannels> states;
    };
    void Measure(Side& side, const float* const* signals, int count, int channels);

    RFilterCascade weighting;
    Side input, output;
    std::vector<float> weighted, squares;
    double inputMean = 0;
    RAtomicValue<double> previousGain = 0.0;
    int warmUp = 0;  // samples during which the gain only turns down, because the windows fill
};
