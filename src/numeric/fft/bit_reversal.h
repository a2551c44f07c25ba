#pragma once
#include <bit>
#include <cstdint>

#include "numeric/vector/elements.h"

// Putting elements into bit-reversed order: element k goes to the index that has the bits of k in
// reverse. Counts are powers of two.

/// The lowest `bits` bits of x in reverse order.
constexpr uint32_t ReverseBits(uint32_t x, int bits) {
    if (bits == 0) return 0;
    x = (x & 0x55555555) << 1 | (x >> 1 & 0x55555555);
    x = (x & 0x33333333) << 2 | (x >> 2 & 0x33333333);
    x = (x & 0x0F0F0F0F) << 4 | (x >> 4 & 0x0F0F0F0F);
    x = (x & 0x00FF00FF) << 8 | (x >> 8 & 0x00FF00FF);
    return (x << 16 | x >> 16) >> (32 - bits);
}

/// As many rows and columns of elements as a cache line holds, so that each line moves only once.
/// Row r starts at r count / kSide. Bit reversal makes columns of the rows, and moves the whole tile.
template <class Element>
struct FftTile {
    static constexpr int kSide = 64 / sizeof(Element), kSideBits = std::countr_zero(unsigned(kSide));
    Element values[kSide][kSide];

    void ReadReversed(const Element* from, int64_t count) {
        for (uint32_t row = 0; row < kSide; ++row)
            for (uint32_t column = 0; column < kSide; ++column)
                values[ReverseBits(column, kSideBits)][ReverseBits(row, kSideBits)] =
                    Load(from + row * (count / kSide) + column);
    }
    void Write(Element* to, int64_t count) const {
        for (int row = 0; row < kSide; ++row)
            std::memcpy(static_cast<void*>(to + row * (count / kSide)), values[row], sizeof values[row]);
    }
};

template <class Element>
void FftBitRevInPlace(Element* data, int64_t count) {
    using Tile = FftTile<Element>;
    const int bits = std::countr_zero(uint64_t(count)), tileBits = bits - 2 * Tile::kSideBits;
    if (tileBits < 0) {
        for (uint32_t i = 0; i < count; ++i) {
            const uint32_t other = ReverseBits(i, bits);
            if (other <= i) continue;
            const Element element = Load(data + i);
            Store(data + i, Load(data + other));
            Store(data + other, element);
        }
        return;
    }
    for (uint32_t i = 0; i < 1u << tileBits; ++i) {
        const uint32_t other = ReverseBits(i, tileBits);
        if (other < i) continue;
        Tile tile, otherTile;
        tile.ReadReversed(data + Tile::kSide * i, count);
        otherTile.ReadReversed(data + Tile::kSide * other, count);
        tile.Write(data + Tile::kSide * other, count);
        otherTile.Write(data + Tile::kSide * i, count);
    }
}

/// The arrays may not overlap.
template <class Element>
void FftBitRevCopy(const Element* src, Element* dst, int64_t count) {
    using Tile = FftTile<Element>;
    const int bits = std::countr_zero(uint64_t(count)), tileBits = bits - 2 * Tile::kSideBits;
    if (tileBits < 0) {
        for (uint32_t i = 0; i < count; ++i) Store(dst + ReverseBits(i, bits), Load(src + i));
        return;
    }
    for (uint32_t i = 0; i < 1u << tileBits; ++i) {
        Tile tile;
        tile.ReadReversed(src + Tile::kSide * i, count);
        tile.Write(dst + Tile::kSide * ReverseBits(i, tileBits), count);
    }
}
