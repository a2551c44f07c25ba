#pragma once
#include <algorithm>
#include <cstdint>

/// The vector code of a processor level: whatever touches every value of a transform.
/// Where kernels differ by direction, [1] is the inverse. `count` and `distance` count complex values.
struct FftKernelTable {
    int lanes;          // of a vector
    int twiddleFloats;  // that turn one vector

    using FirstPasses = void(const float* src, float* run, int64_t count, const float* twiddles);
    using Pass = void(float* run, int64_t count, int64_t distance, const float* twiddles);
    using LastPass = void(const float* run, float* dst, int64_t distance, const float* twiddles, float scale);

    FirstPasses* gather[2];  // from values in natural order
    FirstPasses* first[2];   // from values in bit-reversed order
    Pass* pass[4];           // by bits
    Pass* joinEight;         // replaces pass[3] where the rows of a large transform are joined
    LastPass* last[4][2];    // to interleaved values
    LastPass* lastRow[4];    // to blocks
    void (*turn)(float* run, int64_t count, const float* twiddles);
    void (*interleave[2])(const float* run, float* dst, int64_t count);
    void (*realSpectrum[2])(const float* src, float* dst, int64_t count, const float* table);

    /// Whether the twiddles are FactoredTwiddles.
    bool Factored() const { return twiddleFloats > 2 * lanes; }
    /// Floats that a pass reads.
    int64_t PassTwiddles(int passBits, int64_t distance) const {
        return std::max<int64_t>(distance / lanes, 1) * ((1 << passBits) - 1) * twiddleFloats;
    }
};

/// The kernels that a level uses for 2^halfOrder complex values.
const FftKernelTable& fftKernels(int level, int halfOrder);
