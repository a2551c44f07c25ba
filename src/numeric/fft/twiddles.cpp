/*
 * Computes a quarter wave of sines and derives the tables for real spectra from it. Turn folds an
 * angle into that quarter by symmetry. MakeRealTable walks the first quarter turn, lets a callback
 * reshape each factor and stores the results by vectors.
 */
#include "numeric/fft/twiddles.h"

#include <cmath>

FftSineTable::FftSineTable(int order, FftBlock* block) : order(order), quarter(Floats(order), block) {
    const double step = 2 * M_PI / double(int64_t(1) << order);
    const size_t last = quarter.size() - 1;
    // Past the middle, the cosine of the complement keeps arguments within an eighth of a turn and
    // makes the last entry exactly 1.
    for (size_t i = 0; i <= last; ++i)
        quarter[i] = float(2 * i <= last ? std::sin(double(i) * step) : std::cos(double(last - i) * step));
}

ComplexF32 FftSineTable::Turn(int64_t angle, int bits) const {
    const int64_t right = int64_t(1) << bits >> 2;  // a quarter turn
    // This needs 2 <= bits <= order. With order 5, Turn(3, 3) has right = 2 and reads entry 1 << 2
    // twice, giving (-0.7071, -0.7071).
    auto sine = [&](int64_t at) { return quarter[size_t(at << (order - bits))]; };
    // Subtracting from 0 leaves no negative zeros.
    if (angle <= right) return {sine(right - angle), 0 - sine(angle)};
    if (angle <= 2 * right) return {0 - sine(angle - right), 0 - sine(2 * right - angle)};
    if (angle <= 3 * right) return {0 - sine(3 * right - angle), sine(angle - 2 * right)};
    return {sine(angle - 3 * right), sine(4 * right - angle)};
}

/// Vectors of cosines and sines for a quarter of the values, from 1 on.
template <class Entry>
static FftTable MakeRealTable(const FftSineTable& sines, int lanes, FftBlock* block, Entry entry) {
    FftTable table(size_t(1) << sines.Order() >> 1, block);
    for (size_t i = 0; i < table.size() / 2; ++i) {
        const ComplexF32 value = entry(sines.Turn(int64_t(i) + 1, sines.Order()));
        // With 8 lanes, values 8 to 15 fill floats 16 to 31, cosines first. The number of values
        // must be a multiple of `lanes`.
        const size_t at = i / lanes * 2 * lanes + LaneValue(lanes, int(i % lanes));
        table[at] = value.re, table[at + lanes] = value.im;
    }
    return table;
}

FftTable FftMakePostTwiddles(const FftSineTable& sines, int lanes, FftBlock* block) {
    return MakeRealTable(sines, lanes, block, [](ComplexF32 turn) {
        return ComplexF32(turn.re * 0.5f, float(0.5 + double(turn.im) * 0.5));
    });
}
FftTable FftMakePreTwiddles(const FftSineTable& sines, int lanes, FftBlock* block) {
    return MakeRealTable(sines, lanes, block, [](ComplexF32 turn) { return ComplexF32(-turn.re, turn.im); });
}
