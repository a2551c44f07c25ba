/*
 * Computes MD5 and RIPEMD-160 digests of a stream of bytes. Writing gathers 64 bytes at a time and
 * hands each full block to the derived class, which folds it into the shared state. Finishing pads
 * the data through the same path, and only then does the state hold the digest that the output
 * methods read. Another digest needs a reset first, as the state goes on from where it was.
 */
#include "streams/hash_stream.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "streams/hex_stream.h"
#include "streams/memory_stream.h"

// Both digests read their blocks, and are written, as little-endian words.
static_assert(std::endian::native == std::endian::little);

// The first four words are the start of MD5 as well, which leaves the fifth alone. The block needs
// no clearing, since `fill` says how much of it counts.
void RHashStream::Reset() {
    state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    fill = 0;
    total = 0;
}

void RHashStream::Write(const void* data, int count) {
    const auto* bytes = static_cast<const unsigned char*>(data);
    while (count > 0) {
        const int taken = std::min<int>(count, block.size() - fill);
        std::memcpy(block.data() + fill, bytes, taken);
        bytes += taken;
        count -= taken;
        fill += taken;
        total += taken;
        if (fill == static_cast<int>(block.size())) {
            ProcessBlock(std::bit_cast<std::array<uint32_t, 16>>(block));
            fill = 0;
        }
    }
}

void RHashStream::Finish() {
    // Taken before the padding, which goes through `Write` and raises `total` too.
    const uint64_t bits = total * 8;
    const unsigned char end[64] = {0x80};
    // Fills up to 8 bytes short of a block, which the length then takes. With `fill` at 3 that is
    // 53 bytes: 3 + 53 + 8 = 64. At 60 the length no longer fits, so the padding runs into a
    // second block: 60 + 60 + 8 = 128. The 0x80 needs a byte in any case, so 56 already takes the
    // longer way, with all 64 bytes of `end`.
    Write(end, fill < 56 ? 56 - fill : 120 - fill);
    Write(&bits, sizeof bits);
}

void RHashStream::WriteDigest(RStream& target) const {
    // The leading words of the state as they lie in memory: 16 bytes for MD5, 20 for RIPEMD-160.
    target.Write(state.data(), GetDigestSize());
}

RString RHashStream::GetDigestHex() const {
    RMemoryStream digest;
    WriteDigest(digest);
    return RHexaStream::ToHexString(digest, true);
}

RString RMD5Stream::HashText(const RString& text) {
    RMD5Stream hash;
    const std::string bytes = text.ToBytes();
    hash.Write(bytes.data(), static_cast<int>(bytes.size()));
    hash.Finish();
    return hash.GetDigestHex();
}

void RMD5Stream::ProcessBlock(const std::array<uint32_t, 16>& words) {
    static const std::array<uint32_t, 64> sines = [] {
        std::array<uint32_t, 64> table;
        // The sine of i + 1 in radians, scaled by 2 to the 32nd and cut off: sin(1) = 0.8414...
        // gives 0xD76AA478.
        for (int i = 0; i < 64; i++) table[i] = static_cast<uint32_t>(std::abs(std::sin(i + 1.0)) * 0x1p32);
        return table;
    }();
    constexpr int rotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    // Copies, because the results are added to the old state at the end.
    auto [a, b, c, d, unused] = state;
    for (int i = 0; i < 64; i++) {
        uint32_t mixed;
        int word;
        // Each round of 16 steps has its own mixing function and its own walk through the block.
        // Step 17 lies in the second round and takes word 5 * 17 + 1 = 86, and 86 % 16 = 6.
        switch (i / 16) {
            case 0:
                mixed = (b & c) | (~b & d), word = i;
                break;
            case 1:
                mixed = (b & d) | (c & ~d), word = 5 * i + 1;
                break;
            case 2:
                mixed = b ^ c ^ d, word = 3 * i + 5;
                break;
            default:
                mixed = c ^ (b | ~d), word = 7 * i;
        }
        mixed += a + sines[i] + words[word % 16];
        a = d;
        d = c;
        c = b;
        b += std::rotl(mixed, rotations[i / 16][i % 4]);
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
}

namespace {
/// One of the two lines of 80 steps that RIPEMD-160 runs side by side.
struct RipemdLine {
    unsigned char words[80], rotations[80];
    uint32_t constants[5];
    bool backwards;  // the five mixing functions come in the opposite order

    // `state` comes by value, so both lines start from the same words and the caller joins the
    // results.
    std::array<uint32_t, 5> Run(std::array<uint32_t, 5> state, const std::array<uint32_t, 16>& block) const {
        auto& [a, b, c, d, e] = state;
        for (int i = 0; i < 80; i++) {
            uint32_t mixed;
            // The right line goes from the fifth function to the first: its steps 0 to 15 take the
            // default case, and steps 64 to 79 take case 0.
            switch (backwards ? 4 - i / 16 : i / 16) {
                case 0:
                    mixed = b ^ c ^ d;
                    break;
                case 1:
                    mixed = (b & c) | (~b & d);
                    break;
                case 2:
                    mixed = (b | ~c) ^ d;
                    break;
                case 3:
                    mixed = (b & d) | (c & ~d);
                    break;
                default:
                    mixed = b ^ (c | ~d);
            }
            mixed = std::rotl(mixed + a + block[words[i]] + constants[i / 16], rotations[i]) + e;
            a = e;
            e = d;
            d = std::rotl(c, 10);
            c = b;
            b = mixed;
        }
        return state;
    }
};

// Each row of 16 serves the steps with the same i / 16, as does one of the constants.
constexpr RipemdLine kLeft = {{0, 1,  2,  3,  4,  5,  6,  7,  8,  9, 10, 11, 12, 13, 14, 15,  //
                               7, 4,  13, 1,  10, 6,  15, 3,  12, 0, 9,  5,  2,  14, 11, 8,   //
                               3, 10, 14, 4,  9,  15, 8,  1,  2,  7, 0,  6,  13, 11, 5,  12,  //
                               1, 9,  11, 10, 0,  8,  12, 4,  13, 3, 7,  15, 14, 5,  6,  2,   //
                               4, 0,  5,  9,  7,  12, 2,  10, 14, 1, 3,  8,  11, 6,  15, 13},
                              {11, 14, 15, 12, 5,  8,  7,  9,  11, 13, 14, 15, 6,  7,  9,  8,   //
                               7,  6,  8,  13, 11, 9,  7,  15, 7,  12, 15, 9,  11, 7,  13, 12,  //
                               11, 13, 6,  7,  14, 9,  13, 15, 14, 8,  13, 6,  5,  12, 7,  5,   //
                               11, 12, 14, 15, 14, 15, 9,  8,  9,  14, 5,  6,  8,  6,  5,  12,  //
                               9,  15, 5,  11, 6,  8,  13, 12, 5,  12, 13, 14, 11, 8,  5,  6},
                              {0, 0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xA953FD4E},
                              false};
constexpr RipemdLine kRight = {{5,  14, 7,  0, 9, 2,  11, 4,  13, 6,  15, 8,  1,  10, 3,  12,  //
                                6,  11, 3,  7, 0, 13, 5,  10, 14, 15, 8,  12, 4,  9,  1,  2,   //
                                15, 5,  1,  3, 7, 14, 6,  9,  11, 8,  12, 2,  10, 0,  4,  13,  //
                                8,  6,  4,  1, 3, 11, 15, 0,  5,  12, 2,  13, 9,  7,  10, 14,  //
                                12, 15, 10, 4, 1, 5,  8,  7,  6,  2,  13, 14, 0,  3,  9,  11},
                               {8,  9,  9,  11, 13, 15, 15, 5,  7,  7,  8,  11, 14, 14, 12, 6,   //
                                9,  13, 15, 7,  12, 8,  9,  11, 7,  7,  12, 7,  6,  15, 13, 11,  //
                                9,  7,  15, 11, 8,  6,  6,  14, 12, 13, 5,  14, 13, 13, 7,  5,   //
                                15, 5,  8,  11, 14, 14, 6,  14, 6,  9,  12, 9,  12, 5,  15, 8,   //
                                8,  5,  12, 9,  12, 5,  14, 6,  8,  13, 6,  5,  15, 13, 11, 11},
                               {0x50A28BE6, 0x5C4DD124, 0x6D703EF3, 0x7A6D76E9, 0},
                               true};
}  // namespace

void RRIPEMDStream::ProcessBlock(const std::array<uint32_t, 16>& words) {
    const std::array<uint32_t, 5> left = kLeft.Run(state, words), right = kRight.Run(state, words);
    const std::array<uint32_t, 5> old = state;
    // Each sum takes its three words from different places: the new first one is old[1] + left[2]
    // + right[3]. `old` is needed because state[0] is overwritten before the last sum reads it.
    for (int i = 0; i < 5; i++) state[i] = old[(i + 1) % 5] + left[(i + 2) % 5] + right[(i + 3) % 5];
}
