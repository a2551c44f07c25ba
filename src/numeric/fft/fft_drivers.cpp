#include <memory>

#include "numeric/fft/bit_reversal.h"
#include "numeric/fft/fft_spec.h"
#include "numeric/fft/small_kernels.h"
#include "numeric/vector/elements.h"
#include "numeric/vector/vector.h"

namespace {

/// The caller's work buffer, or one for this call.
class WorkBuffer {
public:
    WorkBuffer(const FftSpec& spec, uint8_t* given) {
        if (spec.workSize == 0) return;
        if (!given) own.reset(given = static_cast<uint8_t*>(DspMalloc(spec.workSize)));
        missing = !given;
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

/// The passes of a piece after the first ones. The result comes out interleaved and scaled, or in blocks.
void FftRadix48(const FftSpec& spec, float* run, float* dst, bool interleaved, bool inverse, float scale) {
    const FftKernelTable& kernels = spec.kernels;
    const int64_t count = int64_t(1) << spec.pieceBits;
    const float* w = spec.twiddles.data();
    int64_t distance = 1;
    for (int bits : spec.plan) {
        const bool last = distance << bits == count;
        if (last && interleaved)
            kernels.last[bits][inverse](run, dst, distance, w, scale);
        else if (distance >= kernels.lanes)
            kernels.pass[bits](run, last ? dst : run, count, distance, w);
        if (distance > 1)
            w += std::max<int64_t>(distance / kernels.lanes, 1) * ((1 << bits) - 1) * kernels.twiddleFloats;
        distance <<= bits;
    }
}

/// Joins the transformed rows of a run. Only a few columns at a time fit the work buffer.
void FftJoinRows(const FftSpec& spec, const FftJoin& join, float* run, float* work, bool outermost,
                 bool inverse) {
    const FftKernelTable& kernels = spec.kernels;
    const int64_t rows = int64_t(1) << join.split.rowBits, rowLength = (int64_t(1) << join.halfOrder) / rows;
    const int64_t columns = (int64_t(1) << join.split.blockBits) / rows;
    const size_t bytes = size_t(columns) * sizeof(ComplexF32);
    float* block = columns == rowLength ? run : work;
    const float *w = join.blockTwiddles.data(), *turns = join.turns.data();
    for (int64_t column = 0; column < rowLength; column += columns) {
        float* first = run + 2 * column;
        for (int64_t row = 0; block == work && row < rows; ++row)
            std::memcpy(block + 2 * row * columns, first + 2 * row * rowLength, bytes);
        if (!join.turns.empty()) {
            kernels.turn(block, rows * columns, turns);
            turns += 2 * rows * columns;
            w = join.blockTwiddles.data();
        }
        int64_t distance = columns;
        for (int bits : join.plan) {
            (bits == 3 ? kernels.joinEight : kernels.pass[bits])(block, block, rows * columns, distance, w);
            w += distance / kernels.lanes * ((1 << bits) - 1) * kernels.twiddleFloats;
            distance <<= bits;
        }
        for (int64_t row = 0; row < rows; ++row) {
            float *from = block + 2 * row * columns, *to = first + 2 * row * rowLength;
            if (outermost)
                kernels.interleave[inverse](from, to, columns);
            else if (block == work)
                std::memcpy(to, from, bytes);
        }
    }
}

/// Transforms half as many complex values as there are samples.
void FftCplx(const FftSpec& spec, const float* src, float* dst, bool inverse, float scale, float* work) {
    const FftKernelTable& kernels = spec.kernels;
    const int halfOrder = spec.order - 1;
    if (halfOrder < kFftSmallOrders) {
        const float first = spec.level == 0 ? scale : 1, last = spec.level == 0 ? 1 : scale;
        return (inverse ? fftSmallInv : fftSmallFwd).cplx[halfOrder](src, dst, first, last);
    }
    const int64_t count = int64_t(1) << halfOrder, piece = int64_t(1) << spec.pieceBits;
    if (spec.level > 0 && spec.joins.empty()) {
        kernels.gather[inverse](src, work, count, spec.twiddles.data());
        return FftRadix48(spec, work, dst, true, inverse, scale);
    }
    if (src != dst) std::memcpy(dst, src, size_t(count) * sizeof(ComplexF32));
    FftBitRevInPlace(reinterpret_cast<uint64_t*>(dst), count);
    for (float* row = dst; row < dst + 2 * count; row += 2 * piece) {
        float* run = spec.level > 0 ? work : row;
        kernels.first[inverse](row, run, piece, spec.twiddles.data());
        FftRadix48(spec, run, row, spec.joins.empty(), inverse, scale);
        if (!spec.joins.empty()) VecMulCInPlace_F32(scale, row, int32_t(2 * piece));
    }
    for (size_t i = spec.joins.size(); i-- > 0;) {
        const int64_t length = int64_t(1) << spec.joins[i].halfOrder;
        for (float* run = dst; run < dst + 2 * count; run += 2 * length)
            FftJoinRows(spec, spec.joins[i], run, work, i == 0, inverse);
    }
}

/// The first two values of a packed spectrum are the sum and the difference of what they were.
void SumDiff(const float* src, float* dst) {
    const float a = Load(src), b = Load(src + 1);
    Store(dst, a + b), Store(dst + 1, a - b);
}

DspStatus FftReal(const float* src, float* dst, const FftSpec* spec, uint8_t* work, bool inverse) {
    if (!spec) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    if (!src || !dst) return DspNullPointer;
    const float scale = inverse ? spec->scaleInv : spec->scaleFwd;
    if (spec->order <= fftLargestSmall(spec->level)) {
        (inverse ? fftSmallInv : fftSmallFwd).real[spec->order](src, dst, scale);
        return DspOk;
    }
    const WorkBuffer buffer(*spec, work);
    if (buffer.Missing()) return DspNoMemory;
    const int64_t count = int64_t(1) << (spec->order - 1);
    if (inverse) {
        SumDiff(src, dst);
        spec->kernels.realPreInv(src, dst, count, spec->preTwiddles.data());
        FftCplx(*spec, dst, dst, inverse, scale, buffer.Start());
    } else {
        FftCplx(*spec, src, dst, inverse, scale, buffer.Start());
        SumDiff(dst, dst);
        spec->kernels.realPostFwd(dst, count, spec->postTwiddles.data());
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
