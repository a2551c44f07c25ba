#pragma once
#include "numeric/vector/elements.h"

// Rows of pixels of any size; names give the width and number of their samples. `size` is a pixel's
// bytes.

/// Fills a row of `bytes` with the pixel at `pattern`. Whether stores should bypass the cache is the
/// caller's advice, which is not taken.
template <uint32_t size>
void PixSetRow(const uint8_t* pattern, uint8_t* dst, uint32_t bytes, uint32_t) {
    for (uint32_t i = 0; i < bytes; i += size) std::memcpy(dst + i, pattern, size);
}
inline constexpr auto PixSetRow_U8C1 = PixSetRow<1>;
inline constexpr auto PixSetRow_U8C3 = PixSetRow<3>;
inline constexpr auto PixSetRow_U16C1 = PixSetRow<2>;
inline constexpr auto PixSetRow_U16C3 = PixSetRow<6>;
inline constexpr auto PixSetRow_U16C4 = PixSetRow<8>;
inline constexpr auto PixSetRow_U32C3 = PixSetRow<12>;
inline constexpr auto PixSetRow_U32C4 = PixSetRow<16>;

inline void PixCopyRow_U8(const uint8_t* src, uint8_t* dst, uint32_t bytes, uint32_t) {
    std::memcpy(dst, src, bytes);
}

/// Copies `part` bytes of each pixel. Steps are pixel sizes.
template <uint32_t part, uint32_t srcStep, uint32_t dstStep>
void PixCopyPart(const uint8_t* src, uint8_t* dst, uint32_t pixels) {
    for (uint32_t i = 0; i < pixels; ++i)
        std::memcpy(dst + size_t(i) * dstStep, src + size_t(i) * srcStep, part);
}
/// Between a row of bytes and one channel of a row of four-byte pixels.
inline constexpr auto PixCopyChannel_C1C4 = PixCopyPart<1, 1, 4>;
inline constexpr auto PixCopyChannel_C4C1 = PixCopyPart<1, 4, 1>;

// The first three of four channels. Lengths are bytes or 16-bit samples.
inline void PixCopyRowFirst3_U8C4(const uint8_t* src, uint8_t* dst, uint32_t bytes) {
    PixCopyPart<3, 4, 4>(src, dst, bytes / 4);
}
inline void PixCopyRowFirst3_U16C4(const uint16_t* src, uint16_t* dst, uint32_t samples) {
    PixCopyPart<6, 8, 8>(reinterpret_cast<const uint8_t*>(src), reinterpret_cast<uint8_t*>(dst), samples / 4);
}

/// Copies the pixels whose mask byte is not 0.
template <uint32_t size, uint32_t srcStep = size>
void PixCopyMaskedRow(const uint8_t* src, uint8_t* dst, uint32_t pixels, const uint8_t* mask) {
    for (uint32_t i = 0; i < pixels; ++i)
        if (mask[i]) std::memmove(dst + size_t(i) * size, src + size_t(i) * srcStep, size);
}
inline constexpr auto PixCopyMaskedRow_U8C1 = PixCopyMaskedRow<1>;
inline constexpr auto PixCopyMaskedRow_U8C3 = PixCopyMaskedRow<3>;
inline constexpr auto PixCopyMaskedRow_U16C1 = PixCopyMaskedRow<2>;
inline constexpr auto PixCopyMaskedRow_U16C3 = PixCopyMaskedRow<6>;
inline constexpr auto PixCopyMaskedRow_U32C1 = PixCopyMaskedRow<4>;
inline constexpr auto PixCopyMaskedRow_U32C3 = PixCopyMaskedRow<12>;

/// Sets them to the one pixel at the source.
inline constexpr auto PixSetMaskedRow_U8C1 = PixCopyMaskedRow<1, 0>;
inline constexpr auto PixSetMaskedRow_U8C3 = PixCopyMaskedRow<3, 0>;
inline constexpr auto PixSetMaskedRow_U16C1 = PixCopyMaskedRow<2, 0>;
inline constexpr auto PixSetMaskedRow_U16C3 = PixCopyMaskedRow<6, 0>;
inline constexpr auto PixSetMaskedRow_U32C1 = PixCopyMaskedRow<4, 0>;
inline constexpr auto PixSetMaskedRow_U32C3 = PixCopyMaskedRow<12, 0>;
