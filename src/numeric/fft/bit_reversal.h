#pragma once
#include <algorithm>
#include <bit>
#include <cstdint>

#include "numeric/vector/elements.h"

/// The lowest `bits` bits of x in reverse order.
constexpr uint32_t ReverseBits(uint32_t x, int bits) {
    if (bits == 0) return 0;
    x = (x & 0x55555555) << 1 | (x >> 1 & 0x55555555);
    x = (x & 0x33333333) << 2 | (x >> 2 & 0x33333333);
    x = (x & 0x0F0F0F0F) << 4 | (x >> 4 & 0x0F0F0F0F);
    x = (x & 0x00FF00FF) << 8 | (x >> 8 & 0x00FF00FF);
    return (x << 16 | x >> 16) >> (32 - bits);
}

/// Puts `count` elements, a power of two, into bit-reversed order.
template <class Element>
void FftBitRevInPlace(Element* data, int64_t count) {
    // Tiles of as many rows and columns as a cache line has elements: each line is read and written once.
    constexpr int kSide = 64 / sizeof(Element), kSideBits = std::countr_zero(unsigned(kSide));
    const int bits = std::countr_zero(uint64_t(count));
    if (bits < 2 * kSideBits) {
        for (uint32_t i = 0; i < count; ++i)
            if (uint32_t other = ReverseBits(i, bits); i < other) {
                const Element element = Load(data + i);
                Store(data + i, Load(data + other));
                Store(data + other, element);
            }
        return;
    }
    const int64_t stride = count / kSide;
    struct Tile {
        Element values[kSide][kSide];
    };
    // A tile's rows and columns change places, both in reversed order.
    auto read = [=](const Element* from, Tile& tile) {
        for (uint32_t row = 0; row < kSide; ++row)
            for (uint32_t column = 0; column < kSide; ++column)
                tile.values[ReverseBits(column, kSideBits)][ReverseBits(row, kSideBits)] =
                    Load(from + row * stride + column);
    };
    auto write = [=](const Tile& tile, Element* to) {
        for (int row = 0; row < kSide; ++row)
            std::memcpy(static_cast<void*>(to + row * stride), tile.values[row], 64);
    };
    for (uint32_t i = 0; i < stride / kSide; ++i) {
        const uint32_t other = ReverseBits(i, bits - 2 * kSideBits);
        if (other < i) continue;
        Tile tile, otherTile;
        read(data + kSide * i, tile);
        read(data + kSide * other, otherTile);
        write(tile, data + kSide * other);
        write(otherTile, data + kSide * i);
    }
}
