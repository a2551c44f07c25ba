/*
 * Encrypts and decrypts blocks of eight bytes for the chaining stream that this class is built on.
 * Each way of setting a key fills the 56 key bytes and ends in the key schedule, which makes the
 * round words and the four boxes that both directions share. Until then these tables hold only
 * zeros. A new key replaces the tables but leaves the chain and the buffers of the base class as
 * they are.
 */
#include "streams/blowfish_stream.h"

#include <algorithm>
#include <cstring>

#include "core/exception.h"
#include "platform/random.h"

namespace {
/// The first words of the fraction of pi, with which the cipher begins.
std::vector<uint32_t> ComputePi(int count) {
    using Number = std::vector<uint32_t>;  // the first word stands before the point
    Number pi(count + 3);                  // the last ones take up the rounding
    // Long division from the highest word down. The rest stays below the divisor, so the quotient
    // of each step fits into 32 bits.
    const auto divide = [](Number& number, uint32_t divisor) {
        uint64_t rest = 0;
        for (uint32_t& word : number) {
            rest = rest << 32 | word;
            word = static_cast<uint32_t>(rest / divisor);
            rest %= divisor;
        }
    };
    // Works from the lowest word up. The carry is signed: a borrow becomes -1 through the shift
    // and passes to the next word.
    const auto add = [&](const Number& number, bool negative) {
        int64_t carry = 0;
        for (size_t i = pi.size(); i-- > 0;) {
            carry += int64_t(pi[i]) + (negative ? -int64_t(number[i]) : int64_t(number[i]));
            pi[i] = static_cast<uint32_t>(carry);
            carry >>= 32;
        }
    };
    // pi = 16 arctan(1/5) - 4 arctan(1/239)
    const auto addArcTangent = [&](uint32_t factor, uint32_t x, bool negative) {
        Number power(pi.size());
        power[0] = factor;
        divide(power, x);
        // Sums power / odd with alternating signs, while the power shrinks by x * x each time. It
        // ends when the power has run down to zero in all words.
        for (uint32_t odd = 1; std::any_of(power.begin(), power.end(), [](uint32_t w) { return w != 0; });
             odd += 2) {
            Number term = power;
            divide(term, odd);
            add(term, negative);
            negative = !negative;
            divide(power, x * x);
        }
    };
    addArcTangent(16, 5, false);
    addArcTangent(4, 239, true);
    return {pi.begin() + 1, pi.begin() + 1 + count};
}
}  // namespace

RBlowfishStream::RBlowfishStream(RStream& target) : RCryptoStream(target, true) {
    SetBlockSizes(8, 8);
}

void RBlowfishStream::GenerateKeys() {
    if (!platform::FillWithSecureRandom(key.data(), key.size()))
        throw RException("There are no secure random numbers.");
    ScheduleKey();
}

void RBlowfishStream::LoadKey(RStream& source) {
    std::array<uint8_t, 56> read;
    source.ReadExactly(read.data(), read.size());
    key = read;
    ScheduleKey();
}

void RBlowfishStream::SetKeyText(const RString& text) {
    key.fill(0);
    for (int i = 0; i < std::min<int>(text.Length(), key.size()); i++) key[i] = static_cast<uint8_t>(text[i]);
    ScheduleKey();
}

void RBlowfishStream::SaveKey(RStream& target) const {
    target.Write(key.data(), key.size());
}

void RBlowfishStream::ScheduleKey() {
    static const std::vector<uint32_t> pi = ComputePi(18 + 4 * 256);
    // The 18 words take 72 key bytes, so the key starts again within them: word 14 begins at byte
    // 56 % 56 = 0.
    for (size_t i = 0; i < rounds.size(); i++) {
        rounds[i] = pi[i];
        for (size_t byte = 0; byte < 4; byte++)
            rounds[i] ^= uint32_t(key[(4 * i + byte) % key.size()]) << (24 - 8 * byte);
    }
    for (size_t i = 0; i < 4 * 256; i++) boxes[i / 256][i % 256] = pi[rounds.size() + i];

    // Each result is the input of the next encryption, which already uses the words stored so far.
    // The order, rounds before boxes, is therefore part of the cipher.
    uint32_t left = 0, right = 0;
    const auto replace = [&](auto& words) {
        for (size_t i = 0; i < words.size(); i += 2) {
            Encipher(left, right);
            words[i] = left;
            words[i + 1] = right;
        }
    };
    replace(rounds);
    for (auto& box : boxes) replace(box);
}

uint32_t RBlowfishStream::Mix(uint32_t half) const {
    return ((boxes[0][half >> 24] + boxes[1][half >> 16 & 255]) ^ boxes[2][half >> 8 & 255]) +
           boxes[3][half & 255];
}

void RBlowfishStream::Encipher(uint32_t& left, uint32_t& right) const {
    for (int i = 0; i < 16; i++) {
        left ^= rounds[i];
        right ^= Mix(left);
        std::swap(left, right);
    }
    // Takes back the swap of the last round, so that decoding can run the same steps with the
    // round words reversed.
    std::swap(left, right);
    right ^= rounds[16];
    left ^= rounds[17];
}

void RBlowfishStream::EncodeBlock(std::span<const uint8_t> plain, std::span<uint8_t> cipher) {
    uint32_t halves[2];
    std::memcpy(halves, plain.data(), 8);
    Encipher(halves[0], halves[1]);
    std::memcpy(cipher.data(), halves, 8);
}

void RBlowfishStream::DecodeBlock(std::span<const uint8_t> cipher, std::span<uint8_t> plain) {
    uint32_t halves[2];
    std::memcpy(halves, cipher.data(), 8);
    auto& [left, right] = halves;
    for (int i = 17; i > 1; i--) {
        left ^= rounds[i];
        right ^= Mix(left);
        std::swap(left, right);
    }
    std::swap(left, right);
    right ^= rounds[1];
    left ^= rounds[0];
    std::memcpy(plain.data(), halves, 8);
}
