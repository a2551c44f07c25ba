#pragma once
#include <cstdint>

namespace RAudioFilters {

/// What one section does. Stored settings count on the order.
enum class FilterType : int32_t {
    Peak,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    LowPass6,
    HighPass6,
    BandPass,
    Notch,
    AllPass,
    AllPass6,
};

/// Far below hearing. Added to coefficients and signals so that no filter fades into denormal numbers, which
/// are slow to compute with.
constexpr float kDenormalGuard = 1e-15f;

/// The design of one second-order section. It holds no signal, so any number of channels can share it.
struct Filter {
    double b0 = 0, b1 = 0, b2 = 0;  // weights of the input and its two predecessors
    double c1 = 0, c2 = 0;          // weights of the two earlier outputs, which are added
    uint32_t changes = 0;           // moves with every design, so that a filter state sees when to reload
    double lastGain = 0, lastAmplitude = 1;  // most sweeps leave the gain alone, and a power takes long

    /// Designs any kind of section; `gain` is in dB. Frequencies that the sample rate cannot carry are
    /// limited, because a second-order section beyond half the rate is unstable.
    void ComputeBand(FilterType kind, double gain, double frequency, double sampleRate, double q);
    /// Designs a second-order section from the cosine of its angle, alpha = sin(angle) / 2q and, for kinds
    /// with a gain, the square root of its amplitude.
    void Compute(FilterType kind, double cosine, double alpha, double amplitude);
    void SetPassThrough();
    void ScaleInput(double gain) { b0 *= gain, b1 *= gain, b2 *= gain; }
};

/// Sine and cosine of a frequency's angle, for several sections at one frequency.
struct Angle {
    Angle(double frequency, double sampleRate);
    double cosine, sine;
};

}  // namespace RAudioFilters
