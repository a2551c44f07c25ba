#pragma once
#include <cstdint>

/// A number of up to four bytes, the lowest one first.
inline uint32_t LittleEndian(const uint8_t* bytes, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value |= uint32_t{bytes[i]} << (8 * i);
    return value;
}

/// A number of up to four bytes, the highest one first.
inline uint32_t BigEndian(const uint8_t* bytes, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
    return value;
}
