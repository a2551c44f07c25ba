#include "numeric/fft/fft_spec.h"

#include <cmath>

#include "numeric/dispatch/processor_level.h"
#include "numeric/fft/small_kernels.h"

FftSpec::FftSpec(int level, int order, float scaleFwd, float scaleInv)
    : level(level),
      order(order),
      scaleFwd(scaleFwd),
      scaleInv(scaleInv),
      kernels(fftKernels(level, order - 1)) {
    if (order <= fftLargestSmall(level)) return;
    const FftSineTable sines(order);
    postTwiddles = FftMakePostTwiddles(sines, kernels.lanes);
    preTwiddles = FftMakePreTwiddles(sines, kernels.lanes);
    pieceBits = order - 1;
    if (pieceBits < kFftSmallOrders) return;

    while (pieceBits > fftLargestPiece(level)) {
        const FftJoin& join = joins.emplace_back(sines, kernels, level, pieceBits);
        pieceBits -= join.split.rowBits;
        if (join.split.blockBits < join.halfOrder) workSize = std::max(workSize, 8 << join.split.blockBits);
    }
    if (level > 0) workSize = std::max(workSize, 8 << pieceBits);
    plan = fftPlan(level, pieceBits);
    twiddles = FftMakePassTwiddles(sines, kernels, plan);
}

DspStatus FftInitAlloc_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t) {
    if (!spec) return DspNullPointer;
    if (order < 0 || order > 30) return DspBadFftOrder;
    if (flag != 1 && flag != 2 && flag != 4 && flag != 8) return DspBadFftFlag;
    if (order > 27) return DspBadFftOrder;
    const double count = double(1 << order);
    const float scale = flag == 4 ? float(1 / std::sqrt(count)) : 1 / float(count);
    try {
        *spec = new FftSpec(CpuLevel, order, flag & (1 | 4) ? scale : 1, flag & (2 | 4) ? scale : 1);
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
