#pragma once
#include "numeric/fft/fft.h"
#include "numeric/fft/join.h"
#include "numeric/fft/stages.h"

/// A caller's work buffer is used from its first multiple of this on.
constexpr int32_t kFftWorkAlignment = 32;

/// A transform of N = 2^order samples computes on half as many complex values. Everything here
/// belongs to the processor level that made it, and lies in one block that starts with the record.
struct FftSpec {
    FftSpec(int level, int order, float scaleFwd, float scaleInv, const FftSineTable& sines, FftBlock& block);

    static constexpr uint32_t kKind = 6;
    uint32_t kind = kKind;  // comes first, as in all records, so that no other is taken for this one

    int32_t level;
    int32_t order;
    float scaleFwd, scaleInv;  // 1 where nothing is scaled
    int32_t workSize = 0;      // bytes
    bool allocated = false;    // by the library

    FftStages piece;  // the passes of what is transformed in one piece
    std::vector<FftJoin, DspAllocator<FftJoin>>
        joins;  // from the whole run down to pieces; none for most sizes
    FftTable postTwiddles, preTwiddles;
};

// The transforms behind the entries, which may have separate arrays.
DspStatus FftFwd_R32(const float* src, float* dst, const FftSpec* spec, uint8_t* work);
DspStatus FftInv_R32(const float* src, float* dst, const FftSpec* spec, uint8_t* work);
