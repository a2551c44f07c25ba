#include "numeric/fft/join.h"

#include "numeric/fft/bit_reversal.h"

FftJoin::FftJoin(int level, int halfOrder, const FftSineTable& sines, const FftKernelTable& kernels,
                 FftBlock* block)
    : FftJoin(level, halfOrder, kernels, block) {
    const int lanes = kernels.lanes, rowBits = std::countr_zero(uint64_t(rows));
    if (turnFirst) {
        turns.reserve(TurnFloats());
        for (int64_t column = 0; column < rowLength; column += columns)
            for (int64_t row = 0; row < rows; ++row)
                FftAddTwiddles(turns, sines, lanes, false, 1, halfOrder, [&](int value) {
                    return ReverseBits(uint32_t(row), rowBits) * (column + value);
                });
    }
    const int64_t end = turnFirst ? columns : rowLength;
    twiddles.reserve(TwiddleFloats());
    for (int64_t column = 0; column < end; column += columns) {
        int spanBits = turnFirst ? 0 : halfOrder - rowBits;
        int64_t distance = columns;
        for (int passBits : plan) {
            spanBits += passBits;
            for (int64_t at = 0; at < distance; at += lanes)
                FftAddTwiddles(twiddles, sines, lanes, kernels.Factored(), passBits, spanBits,
                               [&](int value) {
                                   const int64_t row = at / columns;
                                   return turnFirst ? row : row * rowLength + column + at % columns + value;
                               });
            distance <<= passBits;
        }
    }
}

FftJoin::FftJoin(int level, int halfOrder, const FftKernelTable& kernels, FftBlock* block)
    : kernels(kernels),
      rows(int64_t(1) << fftSplit(level, halfOrder).rowBits),
      rowLength((int64_t(1) << halfOrder) / rows),
      columns((int64_t(1) << fftSplit(level, halfOrder).blockBits) / rows),
      plan(fftJoinPlan(level, fftSplit(level, halfOrder).rowBits)),
      turnFirst(level == 0 && !InPlace()),
      twiddles(block),
      turns(block) {}

size_t FftJoin::TwiddleFloats() const {
    return size_t((turnFirst ? columns : rowLength) * (rows - 1) / kernels.lanes * kernels.twiddleFloats);
}

size_t FftJoin::TableBytes() const {
    return FftBlock::Padded(TurnFloats() * sizeof(float)) + FftBlock::Padded(TwiddleFloats() * sizeof(float));
}

void FftJoin::Run(float* run, float* work, bool outermost, bool inverse) const {
    float* const block = InPlace() ? run : work;
    const float *w = twiddles.data(), *turn = turns.data();
    for (int64_t column = 0; column < rowLength; column += columns) {
        auto eachRow = [&](auto action) {
            for (int64_t row = 0; row < rows; ++row)
                action(run + 2 * (row * rowLength + column), block + 2 * row * columns);
        };
        const size_t bytes = size_t(2 * columns) * sizeof(float);
        if (!InPlace()) eachRow([=](float* inRun, float* inBlock) { std::memcpy(inBlock, inRun, bytes); });

        if (!turns.empty()) {
            kernels.turn(block, rows * columns, turn);
            turn += 2 * rows * columns;
            w = twiddles.data();
        }
        int64_t distance = columns;
        for (int passBits : plan) {
            (passBits == 3 ? kernels.joinEight : kernels.pass[passBits])(block, rows * columns, distance, w);
            w += kernels.PassTwiddles(passBits, distance);
            distance <<= passBits;
        }

        if (outermost)
            eachRow(
                [&](float* inRun, float* inBlock) { kernels.interleave[inverse](inBlock, inRun, columns); });
        else if (!InPlace())
            eachRow([=](float* inRun, float* inBlock) { std::memcpy(inRun, inBlock, bytes); });
    }
}
