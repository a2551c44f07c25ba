/*
 * Measures, builds and frees the record that the transforms read. The record and its tables lie in
 * one block, so Measure must count whatever the FftSpec constructor takes from it; both rely on
 * PieceBits and ForEachJoin for the same division into pieces and joins. FftInit_R32 builds in
 * memory that the caller provides, and FftInitAlloc_R32 wraps it with memory of its own. The sine
 * table serves only the set-up and may vanish afterwards.
 */
#include "numeric/fft/fft_spec.h"

#include <cmath>
#include <cstring>

#include "numeric/dispatch/processor_level.h"
#include "numeric/fft/small_kernels.h"

namespace {

/// Up to this order the sines lie on the stack, and the caller brings no scratch.
constexpr int kLargestWithoutScratch = 10;
constexpr int kLargestOrder = 27;
constexpr size_t kMostJoins = 3;

/// log2 of the complex values that are transformed in one piece; 0 when a small kernel does it all.
int PieceBits(int level, int order) {
    // A real transform of 2^order floats needs a complex one of half the length. If pieces were
    // limited to 2^15 values and each split took 3 bits, order 21 would go from 20 to 17 to 14,
    // and ForEachJoin would report 20 and 17.
    int bits = order - 1;
    if (bits < kFftSmallOrders) return 0;
    while (bits > fftLargestPiece(level)) bits -= fftSplit(level, bits).rowBits;
    return bits;
}

/// Calls `action` with log2 of each run that has to be joined, from the whole one down.
template <class Action>
void ForEachJoin(int level, int order, Action action) {
    const int pieceBits = PieceBits(level, order);
    for (int bits = order - 1; pieceBits > 0 && bits > pieceBits; bits -= fftSplit(level, bits).rowBits)
        action(bits);
}

// The added alignment leaves room to start the table at an aligned address within any scratch.
constexpr size_t SineBytes(int order) {
    return FftSineTable::Floats(order) * sizeof(float) + FftBlock::kAlignment;
}

struct Sizes {
    size_t spec;
    int32_t work;
};

Sizes Measure(int level, int order) {
    const int bits = PieceBits(level, order);
    // Above level 0 each piece passes through the work buffer, at 8 bytes per complex value: 10
    // bits need 8192 bytes. Level 0 computes pieces in the destination.
    Sizes sizes = {
        FftBlock::kAlignment + FftBlock::Padded(sizeof(FftSpec)) + FftStages::TableBytes(level, bits),
        level > 0 && bits > 0 ? 8 << bits : 0};
    if (order <= fftLargestSmall(level)) return sizes;
    // Space for both real twiddle tables together, and for the full reserve of joins even if fewer
    // are made.
    sizes.spec += (sizeof(float) << order) + FftBlock::Padded(kMostJoins * sizeof(FftJoin));
    ForEachJoin(level, order, [&](int runBits) {
        const FftJoin join(level, runBits, fftKernels(level, bits));
        sizes.spec += join.TableBytes();
        // The maximum is enough because pieces and joins use the work buffer one after another.
        sizes.work = std::max(sizes.work, join.WorkSize());
    });
    return sizes;
}

bool IsFlag(int32_t flag) {
    return flag == 1 || flag == 2 || flag == 4 || flag == 8;
}

// The extra bytes let WorkBuffer align its start; 0 stays 0, meaning that no buffer is needed.
int32_t BufferBytes(int32_t workSize) {
    return workSize > 0 ? workSize + kFftWorkAlignment : 0;
}

}  // namespace

FftSpec::FftSpec(int level, int order, float scaleFwd, float scaleInv, const FftSineTable& sines,
                 FftBlock& block)
    : level(level),
      order(order),
      scaleFwd(scaleFwd),
      scaleInv(scaleInv),
      workSize(Measure(level, order).work),
      piece(level, PieceBits(level, order), sines, &block),
      joins(&block) {
    if (order <= fftLargestSmall(level)) return;
    postTwiddles = FftMakePostTwiddles(sines, piece.kernels.lanes, &block);
    preTwiddles = FftMakePreTwiddles(sines, piece.kernels.lanes, &block);
    // Reserving once keeps the vector from growing, which would take more of the block than
    // Measure counted.
    joins.reserve(kMostJoins);
    ForEachJoin(level, order,
                [&](int bits) { joins.emplace_back(level, bits, sines, piece.kernels, &block); });
}

DspStatus FftGetSizes_R32(int32_t order, int32_t flag, int32_t, int32_t* specBytes, int32_t* scratchBytes,
                          int32_t* workBytes) {
    if (order < 0 || order > 30) return DspBadFftOrder;
    if (!specBytes || !scratchBytes || !workBytes) return DspNullPointer;
    if (!IsFlag(flag)) return DspBadFftFlag;
    // Comes after the flag check, so order 28 with a bad flag reports the flag.
    if (order > kLargestOrder) return DspBadFftOrder;
    const Sizes sizes = Measure(CpuLevel, order);
    *specBytes = int32_t(sizes.spec);
    *scratchBytes = order > kLargestWithoutScratch ? int32_t(SineBytes(order)) : 0;
    *workBytes = BufferBytes(sizes.work);
    return DspOk;
}

DspStatus FftInit_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t, uint8_t* block,
                      uint8_t* scratch) {
    if (!spec) return DspNullPointer;
    if (order < 0 || order > kLargestOrder) return DspBadFftOrder;
    if (!block) return DspNullPointer;
    const int level = CpuLevel;
    FftBlock tables(block, Measure(level, order).spec);
    void* place = tables.Take(sizeof(FftSpec));
    std::memset(place, 0, sizeof(FftSpec));  // a record that stood here does not outlive a refusal
    if (!IsFlag(flag)) return DspBadFftFlag;
    uint8_t ownScratch[SineBytes(kLargestWithoutScratch)];
    // Up to order 10 the caller's scratch is ignored, so it may be null.
    if (order <= kLargestWithoutScratch) scratch = ownScratch;
    if (!scratch) return DspNullPointer;

    const double count = double(1 << order);
    const float scale = flag == 4 ? float(1 / std::sqrt(count)) : 1 / float(count);
    FftBlock sines(scratch, SineBytes(order));
    *spec = new (place) FftSpec(level, order, flag & (1 | 4) ? scale : 1, flag & (2 | 4) ? scale : 1,
                                FftSineTable(order, &sines), tables);
    return DspOk;
}

DspStatus FftInitAlloc_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t hint) {
    if (!spec) return DspNullPointer;
    int32_t specBytes, scratchBytes, workBytes;
    if (DspStatus status = FftGetSizes_R32(order, flag, hint, &specBytes, &scratchBytes, &workBytes))
        return status;
    auto* block = static_cast<uint8_t*>(DspMalloc(specBytes));
    auto* scratch = static_cast<uint8_t*>(DspMalloc(scratchBytes));
    // A null scratch counts as a failure only if some was asked for.
    const bool missing = !block || (scratchBytes > 0 && !scratch);
    const DspStatus status = missing ? DspNoMemory : FftInit_R32(spec, order, flag, hint, block, scratch);
    // The finished record keeps no sines, so the scratch can go whether or not the set-up
    // succeeded.
    DspFree(scratch);
    if (status == DspOk)
        (*spec)->allocated = true;
    else
        DspFree(block);
    return status;
}

DspStatus FftGetBufSize(const FftSpec* spec, int32_t* bytes) {
    if (!spec || !bytes) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    *bytes = BufferBytes(spec->workSize);
    return DspOk;
}

DspStatus FftFreeSpec(FftSpec* spec) {
    if (!spec) return DspNullPointer;
    if (spec->kind != FftSpec::kKind) return DspWrongRecord;
    // Clearing the kind makes later calls refuse a record that stays in the caller's memory.
    spec->kind = 0;
    // This passes the record's own address, so an allocated record has to stand at the very start
    // of its block. Its tables lie in the same block and go with it.
    if (spec->allocated) DspFree(spec);
    return DspOk;
}
