#pragma once
#include <vector>

#include "numeric/fft/bit_reversal.h"

// Bit reversal by a table of what changes places. Group i is the elements 2i and 2i + 1 of each half of
// the array.

/// For 2^bits elements, at least four: groups that exchange their elements, in pairs; a 0, which also
/// stands for group 0; groups that keep their own; a last 0. Group i is written as 4i.
inline std::vector<int32_t> FftMakeBitRevTable(int bits) {
    const int32_t groups = 1 << (bits - 2);
    std::vector<int32_t> table(size_t(groups) + 1);
    int32_t pair = 0, own = groups - 1;
    for (int32_t i = 1; i < groups; ++i) {
        const int32_t other = int32_t(ReverseBits(uint32_t(i), bits - 2));
        if (i < other) table[pair++] = 4 * i, table[pair++] = 4 * other;
        if (i == other) table[own--] = 4 * i;
    }
    return table;
}

/// Calls `exchange` once for every two elements that change places, and with one element twice if it stays.
template <class Exchange>
void FftVisitBitRevPairs(int64_t count, const int32_t* table, Exchange exchange) {
    const int64_t half = count / 2;
    for (; *table > 0; table += 2) {
        const int64_t a = table[0] / 2, b = table[1] / 2;
        exchange(a, b), exchange(a + 1, b + half), exchange(a + half, b + 1),
            exchange(a + half + 1, b + half + 1);
    }
    do {
        const int64_t a = *table / 2;
        exchange(a, a), exchange(a + 1, a + half), exchange(a + half + 1, a + half + 1);
    } while (*++table > 0);
}

/// `table` is that of `count` elements, or anything for fewer than four.
template <class Element>
void FftBitRevPairsInPlace(Element* data, int64_t count, const int32_t* table) {
    if (count < 4) return;
    FftVisitBitRevPairs(count, table, [=](int64_t i, int64_t j) {
        const Element element = Load(data + i);
        Store(data + i, Load(data + j));
        Store(data + j, element);
    });
}
template <class Element>
void FftBitRevPairsCopy(const Element* src, Element* dst, int64_t count, const int32_t* table) {
    if (count < 4) return std::memcpy(static_cast<void*>(dst), src, size_t(count) * sizeof(Element)), void();
    FftVisitBitRevPairs(count, table, [=](int64_t i, int64_t j) {
        Store(dst + j, Load(src + i));
        Store(dst + i, Load(src + j));
    });
}
