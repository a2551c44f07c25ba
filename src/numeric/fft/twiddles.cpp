#include "numeric/fft/twiddles.h"

#include <algorithm>
#include <cmath>

#include "numeric/fft/bit_reversal.h"
#include "numeric/fft/complex_lanes.h"

FftSineTable::FftSineTable(int order) : order(order), quarter((size_t(1) << order) / 4 + 1) {
    const double step = 2 * M_PI / double(int64_t(1) << order);
    const size_t last = quarter.size() - 1;
    for (size_t i = 0; i <= last; ++i)
        quarter[i] = float(2 * i <= last ? std::sin(double(i) * step) : std::cos(double(last - i) * step));
}

std::complex<float> FftSineTable::Turn(int64_t angle, int bits) const {
    const int64_t right = int64_t(1) << bits >> 2;  // a quarter turn
    auto sine = [&](int64_t at) { return quarter[size_t(at << (order - bits))]; };
    // Subtracting from 0 leaves no negative zeros.
    if (angle <= right) return {sine(right - angle), 0 - sine(angle)};
    if (angle <= 2 * right) return {0 - sine(angle - right), 0 - sine(2 * right - angle)};
    if (angle <= 3 * right) return {0 - sine(3 * right - angle), sine(angle - 2 * right)};
    return {sine(angle - 3 * right), sine(4 * right - angle)};
}

namespace {

/// Adds the twiddles of one vector for one pass, which makes transforms of 2^spanBits values.
/// `position` tells where in the span a lane stands.
template <class Position>
void AddTwiddles(FftTable& table, const FftSineTable& sines, const FftKernelTable& kernels, int passBits,
                 int spanBits, Position position) {
    const int lanes = kernels.lanes;
    const bool factored = kernels.twiddleFloats > 2 * lanes;
    for (int turns = 1; turns < 1 << passBits; ++turns) {
        float re[8], im[8], factor[8];
        for (int lane = 0; lane < lanes; ++lane) {
            const int64_t angle =
                turns * int64_t(position(LaneValue(lanes, lane))) & ((int64_t(1) << spanBits) - 1);
            const std::complex<float> w = sines.Turn(angle, spanBits);
            re[lane] = w.real(), im[lane] = w.imag(), factor[lane] = 1;
            // Odd eighths of a turn have equal components. Short transforms factor them out.
            if (factored && spanBits <= 4 && (angle << (4 - spanBits)) % 4 == 2)
                re[lane] = 1, im[lane] = w.imag() / w.real(), factor[lane] = w.real();
        }
        table.insert(table.end(), re, re + lanes);
        table.insert(table.end(), im, im + lanes);
        if (factored) table.insert(table.end(), factor, factor + lanes);
    }
}

}  // namespace

FftTable FftMakePassTwiddles(const FftSineTable& sines, const FftKernelTable& kernels, const FftPlan& plan) {
    FftTable table;
    size_t count = 1;
    for (int bits : plan) count <<= bits;
    table.reserve((count / kernels.lanes + 3) * kernels.twiddleFloats);
    int done = 0;
    for (int bits : plan) {
        const int64_t distance = int64_t(1) << done;
        for (int64_t at = 0; done > 0 && at < distance; at += kernels.lanes)
            AddTwiddles(table, sines, kernels, bits, done + bits,
                        [&](int lane) { return (at + lane) % distance; });
        done += bits;
    }
    return table;
}

/// Vectors of cosines and sines for a quarter of the values, from 1 on.
template <class Entry>
static FftTable MakeRealTable(const FftSineTable& sines, int lanes, Entry entry) {
    FftTable table(size_t(1) << sines.Order() >> 1);
    for (size_t i = 0; i < table.size() / 2; ++i) {
        const std::complex<float> value = entry(sines.Turn(int64_t(i) + 1, sines.Order()));
        const size_t at = i / lanes * 2 * lanes + LaneValue(lanes, int(i % lanes));
        table[at] = value.real(), table[at + lanes] = value.imag();
    }
    return table;
}
FftTable FftMakePostTwiddles(const FftSineTable& sines, int lanes) {
    return MakeRealTable(sines, lanes, [](std::complex<float> turn) {
        return std::complex<float>(turn.real() * 0.5f, float(0.5 + double(turn.imag()) * 0.5));
    });
}
FftTable FftMakePreTwiddles(const FftSineTable& sines, int lanes) {
    return MakeRealTable(sines, lanes, [](std::complex<float> turn) { return turn; });
}

FftJoin::FftJoin(const FftSineTable& sines, const FftKernelTable& kernels, int level, int halfOrder)
    : halfOrder(halfOrder), split(fftSplit(level, halfOrder)), plan(fftJoinPlan(level, split.rowBits)) {
    const int64_t rows = int64_t(1) << split.rowBits, rowLength = (int64_t(1) << halfOrder) / rows;
    const int64_t columns = (int64_t(1) << split.blockBits) / rows;
    const bool turnFirst = level == 0 && columns < rowLength;

    if (turnFirst) {
        turns.reserve(size_t(2) << halfOrder);
        FftKernelTable simple = kernels;
        simple.twiddleFloats = 2 * kernels.lanes;
        for (int64_t column = 0; column < rowLength; column += columns)
            for (int64_t row = 0; row < rows; ++row)
                AddTwiddles(turns, sines, simple, 1, halfOrder, [&](int lane) {
                    return ReverseBits(uint32_t(row), split.rowBits) * (column + lane);
                });
    }
    const int64_t groups = turnFirst ? 1 : rowLength / columns;
    blockTwiddles.reserve(size_t(groups * columns * (rows - 1) / kernels.lanes * kernels.twiddleFloats));
    for (int64_t group = 0; group < groups; ++group) {
        int done = 0;
        for (int bits : plan) {
            for (int64_t at = 0; at < columns << done; at += kernels.lanes)
                AddTwiddles(blockTwiddles, sines, kernels, bits,
                            done + bits + (turnFirst ? 0 : halfOrder - split.rowBits), [&](int lane) {
                                const int64_t row = at / columns;
                                return turnFirst ? row
                                                 : row * rowLength + group * columns + at % columns + lane;
                            });
            done += bits;
        }
    }
}
