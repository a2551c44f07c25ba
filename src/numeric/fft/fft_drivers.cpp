/*
 * Runs real transforms of N floats as complex ones of N/2 values. FftReal checks its arguments,
 * hands small orders to complete kernels, and otherwise pairs FftCplx with a conversion between
 * the half-size spectrum and the packed real one, which comes last going forward and first going
 * back. FftCplx transforms pieces and then joins them into longer runs. The spec is only read, but
 * calls that run at the same time need separate work buffers.
 */
#include <memory>

#include "numeric/fft/bit_reversal.h"
#include "numeric/fft/fft_spec.h"
#include "numeric/fft/small_kernels.h"
#include "numeric/vector/elements.h"

namespace {

/// The caller's work buffer, or one for this call.
class WorkBuffer {
public:
    WorkBuffer(const FftSpec& spec, uint8_t* given) {
        if (spec.workSize == 0) return;
        if (!given) own.reset(given = static_cast<uint8_t*>(DspMalloc(spec.workSize)));
        missing = !given;
        // Rounds up to a multiple of the alignment, a power of two: with 64, address 100 would
        // become 128. FftGetBufSize asks for kFftWorkAlignment extra bytes so that workSize bytes
        // remain after this.
        start = reinterpret_cast<float*>((uintptr_t(given) + kFftWorkAlignment - 1) &
                                         -uintptr_t(kFftWorkAlignment));
    }
    bool Missing() const { return missing; }
    float* Start() const { return start; }

private:
    struct Free {
        void operator()(uint8_t* block) const { DspFree(block); }
    };
    std::unique_ptr<uint8_t, Free> own;
    float* start = nullptr;
    bool missing = false;
};

/// Transforms half as many complex values as there are samples.
void FftCplx(const FftSpec& spec, const float* src, float* dst, bool inverse, float scale, float* work) {
    const int halfOrder = spec.order - 1;
    if (halfOrder < kFftSmallOrders) {
        const float first = spec.level == 0 ? scale : 1, last = spec.level == 0 ? 1 : scale;
        return (inverse ? fftSmallInv : fftSmallFwd).cplx[halfOrder](src, dst, first, last);
    }
    const FftStages& piece = spec.piece;
    const FftKernelTable& kernels = piece.kernels;
    const int64_t count = int64_t(1) << halfOrder;
    // Without joins the piece is the whole transform, so the first pass can fetch its input in
    // bit-reversed order. It writes to `work`, which lets `src` equal `dst`.
    const bool gather = spec.level > 0 && spec.joins.empty();
    if (!gather) {
        // Source and destination must be the same or not overlap at all, as memcpy requires.
        if (src != dst) std::memcpy(dst, src, size_t(count) * sizeof(ComplexF32));
        FftBitRevInPlace(reinterpret_cast<uint64_t*>(dst), count);
        src = dst;
    }
    for (int64_t at = 0; at < 2 * count; at += 2 * piece.Count()) {
        float* run = spec.level > 0 ? work : dst + at;
        (gather ? kernels.gather : kernels.first)[inverse](src + at, run, piece.Count(),
                                                           piece.twiddles.data());
        const auto [bits, distance, twiddles] = piece.RunMiddle(run);
        auto last = spec.joins.empty() ? kernels.last[bits][inverse] : kernels.lastRow[bits];
        last(run, dst + at, distance, twiddles, scale);
    }
    // Joins are stored from the longest run down, so going backwards builds short runs first.
    // joins[0] covers the whole array and is told that it is the last.
    for (size_t i = spec.joins.size(); i-- > 0;)
        for (float* run = dst; run < dst + 2 * count; run += 2 * spec.joins[i].Count())
            spec.joins[i].Run(run, work, i == 0, inverse);
}

/// The first two values of a packed spectrum are the sum and the difference of what they were.
void SumDiff(const float* src, float* dst) {
    // Both values are read before either is written, so this works in place. For the signal 1, 2,
    // 3, 4 the half-size transform starts with 4 + 6i, which becomes 10 and -2. Going back gives 8
    // and 12, twice the original; with the factor N/2 of an unscaled half-size inverse that makes
    // N.
    const float a = Load(src), b = Load(src + 1);
    Store(dst, a + b), Store(dst + 1, a - b);
}

DspStatus FftReal(const float* src, float* dst, const FftSpec* spec, uint8_t* work, bool inverse) {
    if (!spec) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    if (!src || !dst) return DspNullPointer;
    const float scale = inverse ? spec->scaleInv : spec->scaleFwd;
    // The FftSpec constructor makes no real twiddles or joins under this same condition, so the
    // two tests must agree.
    if (spec->order <= fftLargestSmall(spec->level)) {
        (inverse ? fftSmallInv : fftSmallFwd).real[spec->order](src, dst, scale);
        return DspOk;
    }
    const WorkBuffer buffer(*spec, work);
    if (buffer.Missing()) return DspNoMemory;
    const int64_t count = int64_t(1) << (spec->order - 1);
    if (inverse) {
        SumDiff(src, dst);
        spec->piece.kernels.realSpectrum[1](src, dst, count, spec->preTwiddles.data());
        FftCplx(*spec, dst, dst, inverse, scale, buffer.Start());
    } else {
        FftCplx(*spec, src, dst, inverse, scale, buffer.Start());
        SumDiff(dst, dst);
        spec->piece.kernels.realSpectrum[0](dst, dst, count, spec->postTwiddles.data());
    }
    return DspOk;
}

}  // namespace

DspStatus FftFwd_R32(const float* src, float* dst, const FftSpec* spec, uint8_t* work) {
    return FftReal(src, dst, spec, work, false);
}
DspStatus FftInv_R32(const float* src, float* dst, const FftSpec* spec, uint8_t* work) {
    return FftReal(src, dst, spec, work, true);
}
DspStatus FftFwdInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t* work) {
    return FftFwd_R32(srcdst, srcdst, spec, work);
}
DspStatus FftInvInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t* work) {
    return FftInv_R32(srcdst, srcdst, spec, work);
}
