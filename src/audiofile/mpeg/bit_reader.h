#pragma once
#include <algorithm>
#include <cstdint>
#include <span>

namespace mp3dec {

/// Bits, the highest of each byte first. Behind the end there are zeros, so a stream that is cut off or
/// damaged may be read on.
class BitReader {
public:
    BitReader() = default;
    explicit BitReader(std::span<const uint8_t> data, int64_t position = 0)
        : position(position), data(data) {}

    /// At most 24 bits.
    uint32_t Peek(int count) const {
        const size_t first = static_cast<size_t>(position) / 8;
        uint32_t word = 0;
        for (size_t i = first; i < first + 4; ++i) word = word << 8 | (i < data.size() ? data[i] : 0);
        return count ? word << position % 8 >> (32 - count) : 0;
    }
    uint32_t Read(int count) {
        const uint32_t value = Peek(count);
        position += count;
        return value;
    }

    int64_t position = 0;  // in bits

private:
    std::span<const uint8_t> data;
};

}  // namespace mp3dec
