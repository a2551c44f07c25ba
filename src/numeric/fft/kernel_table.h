#pragma once
#include <cstdint>

/// The vector code of a processor level: whatever touches every value of a transform.
/// Two kernels differ by direction; [1] is the inverse. `count` and `distance` count complex values.
struct FftKernelTable {
    int lanes;          // of a vector
    int twiddleFloats;  // that turn one vector; three for each lane instead of two on the plain level

    using FirstPasses = void(const float* src, float* run, int64_t count, const float* twiddles);
    using Pass = void(const float* run, float* dst, int64_t count, int64_t distance, const float* twiddles);
    using LastPass = void(const float* run, float* dst, int64_t distance, const float* twiddles, float scale);

    FirstPasses* gather[2];  // from values in natural order
    FirstPasses* first[2];   // from values in bit-reversed order
    Pass* pass[4];           // by bits
    Pass* joinEight;         // replaces pass[3] where the rows of a large transform are joined
    LastPass* last[4][2];
    void (*turn)(float* run, int64_t count, const float* twiddles);  // plain level only
    void (*interleave[2])(const float* run, float* dst, int64_t count);
    void (*realPostFwd)(float* data, int64_t count, const float* table);
    void (*realPreInv)(const float* src, float* dst, int64_t count, const float* table);
};

/// The kernels that a level uses for 2^halfOrder complex values.
const FftKernelTable& fftKernels(int level, int halfOrder);
