#pragma once
#include <array>
#include <vector>

#include "audiofile/mpeg/bit_reader.h"
#include "audiofile/mpeg/frame_header.h"

namespace mp3dec {

constexpr int kLines = 576;  // of a granule's spectrum

/// Code words of different lengths that stand for two values of 4 bits.
class HuffmanCode {
public:
    explicit HuffmanCode(std::span<const uint16_t> words);

    /// The next word's value, both halves in one byte.
    int Read(BitReader& bits) const {
        const uint32_t ahead = bits.Peek(24);
        size_t i = firstWords[ahead >> 16];
        while (i + 1 < starts.size() && starts[i + 1] <= ahead) ++i;
        bits.position += words[i] >> 8;
        return words[i] & 0xFF;
    }

private:
    std::span<const uint16_t> words;
    std::vector<uint32_t> starts;          // the words as the upper bits of 24
    std::array<uint16_t, 256> firstWords;  // by the first 8 bits
};

/// How a region's pairs of values are written. Values of 15 may be followed by `extraBits` more.
struct PairTable {
    const HuffmanCode* code;  // null when all pairs are 0 and take no bits
    int extraBits;
};
PairTable PairTableOf(int number);
/// The first of the two codes for quadruples of small values; the second one just writes them inverted.
const HuffmanCode& QuadrupleCode();

/// Where the scale factor bands start, in lines. Those of short blocks hold the lines of all three windows.
struct BandStarts {
    std::array<int, 23> longs;
    std::array<int, 14> shorts;
};
const BandStarts& BandStartsOf(const FrameHeader& header);

}  // namespace mp3dec
