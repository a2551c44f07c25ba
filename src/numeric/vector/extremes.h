#pragma once
#include <algorithm>
#include <functional>

#include "numeric/vector/elements.h"

// Extremes of further element types. Arrays hold at least one element. Among doubles a comparison
// with a NaN or between zeros decides nothing and the later value wins, so the order counts.

/// Keeps `running` only when it beats x.
template <class T, class Beats>
T Extreme(T running, T x, Beats beats) {
    return beats(running, x) ? running : x;
}

/// Elements in pairs, one running value for each place; those left over go to the first.
template <class T, class Beats>
T ExtremeOfPairs(const T* src, int32_t len, Beats beats) {
    T even = Load(src), odd = even;
    const int32_t paired = len & ~3;
    for (int32_t i = 0; i < len; ++i) {
        T& running = i < paired && i % 2 ? odd : even;
        running = Extreme(running, Load(src + i), beats);
    }
    return Extreme(odd, even, beats);
}

template <class T>
void VecMinMax(const T* src, int32_t len, T* min, T* max) {
    const T lowest = ExtremeOfPairs(src, len, std::less<>()),
            highest = ExtremeOfPairs(src, len, std::greater<>());
    Store(min, lowest);
    Store(max, highest);
}
inline constexpr auto VecMinMax_F64 = VecMinMax<double>;
inline constexpr auto VecMinMax_I16 = VecMinMax<int16_t>;
inline constexpr auto VecMinMax_U8 = VecMinMax<uint8_t>;
inline constexpr auto VecMinMax_U16 = VecMinMax<uint16_t>;
inline constexpr auto VecMinMax_I32 = VecMinMax<int32_t>;

/// Running values of doubles, all of them the first element. Arrays that start between multiples of
/// 16 bytes continue with the second element.
template <int count>
struct RunningExtremes {
    double best[count];
    int64_t next;

    explicit RunningExtremes(const double* src) : next(uintptr_t(src) % 16 == 8) {
        std::fill_n(best, count, Load(src));
    }

    /// Offers the next elements to the first running values.
    template <class Beats>
    void Take(const double* src, int elements, Beats beats) {
        for (int k = 0; k < elements; ++k) best[k] = Extreme(best[k], Load(src + next++), beats);
    }
    /// Offers a pair of running values to another one.
    template <class Beats>
    void Join(int to, int from, Beats beats) {
        for (int half : {0, 1}) best[to + half] = Extreme(best[to + half], best[from + half], beats);
    }
};

template <class Beats>
void VecExtreme_F64(const double* src, int64_t len, double* result) {
    const Beats beats;
    RunningExtremes<8> running(src);
    while (len - running.next >= 8) running.Take(src, 8, beats);
    running.Join(0, 2, beats), running.Join(4, 6, beats), running.Join(0, 4, beats);
    while (len - running.next >= 2) running.Take(src, 2, beats);
    if (running.next < len) running.Take(src, 1, beats);
    Store(result, Extreme(running.best[1], running.best[0], beats));
}
inline constexpr auto VecMax_F64 = VecExtreme_F64<std::greater<double>>;
inline constexpr auto VecMin_F64 = VecExtreme_F64<std::less<double>>;

/// The index is that of the first element with the very bits of the extreme.
template <class Beats>
void VecExtremeIndx_F64(const double* src, uint32_t len, double* value, uint32_t* index) {
    const Beats beats;
    RunningExtremes<4> running(src);
    while (len - running.next >= 4) running.Take(src, 4, beats);
    while (running.next < len) running.Take(src, 1, beats);
    running.Join(0, 2, beats);
    const double best = Extreme(running.best[0], running.best[1], beats);
    uint32_t i = 0;
    while (std::memcmp(src + i, &best, sizeof best) != 0) ++i;
    Store(index, i);
    Store(value, best);
}
inline constexpr auto VecMaxIndx_F64 = VecExtremeIndx_F64<std::greater<double>>;
inline constexpr auto VecMinIndx_F64 = VecExtremeIndx_F64<std::less<double>>;

template <class Beats>
int32_t VecExtremeBlock_I16(const int16_t* src, uint32_t count) {
    int16_t best = Load(src);
    for (uint32_t i = 1; i < count; ++i) best = Extreme(best, Load(src + i), Beats());
    return best;
}
inline constexpr auto VecMaxBlock_I16 = VecExtremeBlock_I16<std::greater<int16_t>>;
inline constexpr auto VecMinBlock_I16 = VecExtremeBlock_I16<std::less<int16_t>>;

inline void VecMax_I16(const int16_t* src, int64_t len, int16_t* result) {
    Store(result, int16_t(VecMaxBlock_I16(src, uint32_t(len))));
}
inline void VecMin_I16(const int16_t* src, int64_t len, int16_t* result) {
    Store(result, int16_t(VecMinBlock_I16(src, uint32_t(len))));
}

/// The first element that equals the value's low 16 bits; there must be one.
inline uint32_t VecFindFirst_I16(const int16_t* src, int32_t value) {
    uint32_t i = 0;
    while (Load(src + i) != int16_t(value)) ++i;
    return i;
}
