#include "numeric/fft/fft_spec.h"

#include <cmath>

#include "numeric/dispatch/processor_level.h"
#include "numeric/fft/small_kernels.h"

/// log2 of the complex values that are transformed in one piece; 0 when a small kernel does it all.
static int PieceBits(int level, int order) {
    int bits = order - 1;
    if (bits < kFftSmallOrders) return 0;
    while (bits > fftLargestPiece(level)) bits -= fftSplit(level, bits).rowBits;
    return bits;
}

FftSpec::FftSpec(int level, int order, float scaleFwd, float scaleInv, const FftSineTable& sines)
    : level(level),
      order(order),
      scaleFwd(scaleFwd),
      scaleInv(scaleInv),
      piece(level, PieceBits(level, order), sines) {
    if (order <= fftLargestSmall(level)) return;
    postTwiddles = FftMakePostTwiddles(sines, piece.kernels.lanes);
    preTwiddles = FftMakePreTwiddles(sines, piece.kernels.lanes);
    if (piece.bits == 0) return;
    if (level > 0) workSize = 8 << piece.bits;
    for (int bits = order - 1; bits > piece.bits; bits -= fftSplit(level, bits).rowBits) {
        joins.emplace_back(level, bits, sines, piece.kernels);
        workSize = std::max(workSize, joins.back().WorkSize());
    }
}

DspStatus FftInitAlloc_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t) {
    if (!spec) return DspNullPointer;
    if (order < 0 || order > 30) return DspBadFftOrder;
    if (flag != 1 && flag != 2 && flag != 4 && flag != 8) return DspBadFftFlag;
    if (order > 27) return DspBadFftOrder;
    const double count = double(1 << order);
    const float scale = flag == 4 ? float(1 / std::sqrt(count)) : 1 / float(count);
    try {
        *spec = new FftSpec(CpuLevel, order, flag & (1 | 4) ? scale : 1, flag & (2 | 4) ? scale : 1,
                            FftSineTable(order));
        return DspOk;
    } catch (const std::bad_alloc&) {
        return DspNoMemory;
    }
}

DspStatus FftGetBufSize(const FftSpec* spec, int32_t* bytes) {
    if (!spec || !bytes) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    *bytes = spec->workSize > 0 ? spec->workSize + kFftWorkAlignment : 0;
    return DspOk;
}

DspStatus FftFreeSpec(FftSpec* spec) {
    if (!spec) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    delete spec;
    return DspOk;
}
