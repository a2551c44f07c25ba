#pragma once
#include <cstdint>

/// The passes of a transform, first to last. A pass of radix 8 does three bits of the work.
struct FftPlan {
    int passes = 0;
    uint8_t bits[12];

    void Add(int passBits) { bits[passes++] = uint8_t(passBits); }
    const uint8_t* begin() const { return bits; }
    const uint8_t* end() const { return bits + passes; }
};

/// Real transforms up to this order have a kernel of their own.
constexpr int fftLargestSmall(int level) {
    return level == 0 ? 5 : 4;
}

/// How a processor level transforms 2^halfOrder complex values. Whoever makes the twiddles of the
/// passes and whoever runs them ask here.
FftPlan fftPlan(int level, int halfOrder);

/// A run too large for the cache is cut into 2^rowBits rows, which are transformed one by one.
/// Further passes join them, each time for as many columns as make 2^blockBits values.
struct FftSplit {
    int rowBits, blockBits;
};

/// The largest run, as a power of two, that a level transforms in one piece.
constexpr int fftLargestPiece(int level) {
    return level == 0 ? 10 : level == 1 ? 16 : 17;
}
/// How a level cuts a larger run.
FftSplit fftSplit(int level, int halfOrder);
/// The passes that join its rows.
FftPlan fftJoinPlan(int level, int rowBits);
