/*
 * Schoolbook arithmetic on vectors of 32-bit words, with 64-bit intermediates that pass a carry or
 * borrow from word to word. `Divide` finds quotient and remainder together, and the modular
 * functions and the prime test all rest on it. Zero words may remain at the top of a result, so
 * comparison and division measure their operands with `Significant`, while addition, subtraction
 * and the hex text go by the stored size.
 */
#include "core/big_int.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "core/exception.h"
#include "platform/random.h"

int RBigInt::Significant() const {
    int count = static_cast<int>(words.size());
    while (count > 0 && words[count - 1] == 0) count--;
    return count;
}

std::strong_ordering operator<=>(const RBigInt& a, const RBigInt& b) {
    const int count = a.Significant();
    if (count != b.Significant()) return count <=> b.Significant();
    for (int i = count - 1; i >= 0; i--)
        if (a.words[i] != b.words[i]) return a.words[i] <=> b.words[i];
    return std::strong_ordering::equal;
}

RBigInt operator+(const RBigInt& a, const RBigInt& b) {
    const size_t count = std::max(a.words.size(), b.words.size());
    RBigInt sum;
    uint64_t carry = 0;
    // The loop goes on while a carry is left, so a sum can be one word longer than both operands:
    // 0xFFFFFFFF + 1 gives the words 0, 1.
    for (size_t i = 0; i < count || carry; i++) {
        if (i < a.words.size()) carry += a.words[i];
        if (i < b.words.size()) carry += b.words[i];
        sum.words.push_back(static_cast<uint32_t>(carry));
        carry >>= 32;
    }
    return sum;
}

RBigInt operator-(const RBigInt& a, const RBigInt& b) {
    RBigInt difference = a;
    int64_t borrow = 0;
    for (size_t i = 0; i < a.words.size(); i++) {
        // Between words `borrow` is 0 or -1, because the signed shift keeps the sign. The words 0,
        // 1 minus 1 give 0xFFFFFFFF, 0, and the zero at the top stays.
        borrow += int64_t(a.words[i]) - (i < b.words.size() ? b.words[i] : 0);
        difference.words[i] = static_cast<uint32_t>(borrow);
        borrow >>= 32;
    }
    return difference;
}

RBigInt operator*(const RBigInt& a, const RBigInt& b) {
    RBigInt product;
    product.words.resize(a.words.size() + b.words.size());
    for (size_t i = 0; i < a.words.size(); i++) {
        uint64_t carry = 0;
        for (size_t j = 0; j < b.words.size(); j++) {
            // This cannot overflow: (2^32 - 1)^2 plus two numbers of at most 2^32 - 1 is at most
            // 2^64 - 1.
            carry += uint64_t(a.words[i]) * b.words[j] + product.words[i + j];
            product.words[i + j] = static_cast<uint32_t>(carry);
            carry >>= 32;
        }
        // No earlier row has reached this word, so it is set, not added to.
        product.words[i + b.words.size()] = static_cast<uint32_t>(carry);
    }
    product.Resize(product.Significant());
    return product;
}

RBigInt operator/(const RBigInt& a, const RBigInt& b) {
    return RBigInt::Divide(a, b).quotient;
}

RBigInt operator%(const RBigInt& a, const RBigInt& b) {
    return RBigInt::Divide(a, b).remainder;
}

RBigInt::Division RBigInt::Divide(const RBigInt& a, const RBigInt& b) {
    const int count = b.Significant();
    if (count == 0) throw RException("Division by zero.");
    // Past this line `a` has at least `count` significant words, so the quotient gets at least one
    // word.
    if (a < b) return {RBigInt(0), a};

    // Long division, word by word. With the divisor's top bit set, its top word and the two words above give
    // a quotient word that is at most 2 too large.
    const int shift = std::countl_zero(b.words[count - 1]);
    const auto shifted = [&](const std::vector<uint32_t>& words, int size) {
        std::vector<uint32_t> result(size + 1);
        for (int i = 0; i < size; i++) {
            // The 64-bit value also makes a shift of 0 work, where moving a 32-bit word down by 32
            // would be undefined.
            const uint64_t wide = uint64_t(words[i]) << shift;
            result[i] |= static_cast<uint32_t>(wide);
            result[i + 1] = static_cast<uint32_t>(wide >> 32);
        }
        return result;
    };
    std::vector<uint32_t> rest = shifted(a.words, a.Significant());
    const std::vector<uint32_t> divisor = shifted(b.words, count);
    const uint64_t top = divisor[count - 1];
    std::vector<uint32_t> quotient(rest.size() - count);
    // For 2^32 / 3 the shift is 30, the divisor 0xC0000000 and the rest 2^62. The upper quotient
    // word becomes 0, the lower 0x55555555, and a rest of 2^30 shifts back to the remainder 1.
    for (int at = static_cast<int>(quotient.size()) - 1; at >= 0; at--) {
        uint64_t guess = (uint64_t(rest[at + count]) << 32 | rest[at + count - 1]) / top;
        // The estimate can exceed one word when the top word of the rest equals the divisor's. The
        // cap also keeps the products below within 64 bits.
        guess = std::min<uint64_t>(guess, UINT32_MAX);
        int64_t borrow = 0;
        uint64_t carry = 0;
        for (int i = 0; i <= count; i++) {
            carry += guess * divisor[i];
            borrow += int64_t(rest[at + i]) - static_cast<uint32_t>(carry);
            rest[at + i] = static_cast<uint32_t>(borrow);
            borrow >>= 32;
            carry >>= 32;
        }
        // A negative borrow shows that the guess was too large. Each round adds the divisor back
        // once, until the carry out of the top word cancels the -1.
        while (borrow < 0) {
            guess--;
            carry = 0;
            for (int i = 0; i <= count; i++) {
                carry += uint64_t(rest[at + i]) + divisor[i];
                rest[at + i] = static_cast<uint32_t>(carry);
                carry >>= 32;
            }
            borrow += static_cast<int64_t>(carry);
        }
        quotient[at] = static_cast<uint32_t>(guess);
    }
    RBigInt remainder;
    for (int i = 0; i < count; i++)
        remainder.words.push_back(static_cast<uint32_t>((uint64_t(rest[i + 1]) << 32 | rest[i]) >> shift));
    return {RBigInt(quotient), remainder};
}

// Squares and multiplies from the exponent's top bit down. For exponent 5, binary 101, the result
// goes from 1 to base, base^2 and base^5; the zero bits in front only square 1.
RBigInt RBigInt::ModExp(const RBigInt& base, const RBigInt& exponent, const RBigInt& modulus) {
    // Not simply 1, for a modulus of 1 must give 0 even when the exponent is 0.
    RBigInt result = RBigInt(1) % modulus;
    for (int word = exponent.Significant() - 1; word >= 0; word--)
        for (int bit = 31; bit >= 0; bit--) {
            result = result * result % modulus;
            if (exponent.words[word] >> bit & 1) result = result * base % modulus;
        }
    return result;
}

RBigInt RBigInt::ModInverse(const RBigInt& a, const RBigInt& modulus) {
    // Euclid's algorithm; the factors of `a` alternate in sign and are kept without it.
    RBigInt factor = 1, nextFactor = 0, rest = a, nextRest = modulus;
    bool negative = false;
    // For 3 modulo 7, `factor` runs through 1, 0, 1, 2 while the sign flips three times. The
    // result is 7 - 2 = 5, and 3 * 5 = 15 leaves 1.
    while (!nextRest.IsZero()) {
        Division step = Divide(rest, nextRest);
        rest = std::exchange(nextRest, step.remainder);
        const RBigInt sum = factor + step.quotient * nextFactor;
        factor = std::exchange(nextFactor, sum);
        negative = !negative;
    }
    return negative ? modulus - factor : factor;
}

// The word count stays as it is, so the number must have its size before the call.
void RBigInt::Randomize() {
    if (!platform::FillWithSecureRandom(words.data(), words.size() * sizeof(uint32_t)))
        throw RException("There are no secure random numbers.");
}

bool RBigInt::IsProbablePrime(int rounds) const {
    if (*this < 2 || words[0] % 2 == 0) return false;
    for (uint32_t prime : {3,  5,  7,  11, 13, 17, 19, 23, 29, 31, 37,  41,  43, 47,
                           53, 59, 61, 67, 71, 73, 79, 83, 89, 97, 101, 103, 107})
        if ((*this % prime).IsZero()) return false;

    // Miller and Rabin: below an odd prime, the roots of 1 are only 1 and -1.
    const RBigInt last = *this - 1;
    // Splits `last` into odd * 2^halvings: for 113, 112 becomes 7 * 2^4.
    RBigInt odd = last;
    int halvings = 0;
    for (; odd.words[0] % 2 == 0; halvings++) odd = odd / 2;
    for (; rounds > 0; rounds--) {
        RBigInt base = *this;
        do {
            // What passed the small primes is at least 109, so there are bases from 2 to `last` -
            // 1 and this loop can end.
            base.Randomize();
            base = base % last;
        } while (base < 2);
        RBigInt power = ModExp(base, odd, *this);
        bool passes = power == 1 || power == last;
        // Squaring must reach -1, which is `last`, before the exponent is complete. With 113 and
        // base 2, 2^7 leaves 15, and 15^2 = 225 leaves 112, so the round passes.
        for (int i = 1; i < halvings && !passes; i++) {
            power = power * power % *this;
            passes = power == last;
        }
        if (!passes) return false;
    }
    return true;
}

void RBigInt::MakeRandomPrime(int rounds) {
    if (words.empty()) throw RException("Big integer object has not been initialized.");
    const int count = static_cast<int>(words.size());
    Randomize();
    words[0] |= 1;
    do {
        *this = *this + 2;
        // Adding 2 keeps the number odd but may carry into a new word, which is cut off here. The
        // top bits are then set again, as the carry may have cleared them.
        Resize(count);
        words.back() |= 0xC0000000;
    } while (!IsProbablePrime(rounds));
}

RString RBigInt::ToHexText() const {
    RString text;
    for (size_t i = words.size(); i-- > 0;) text += RString::FromUnsigned(words[i], 16, 8, u'0');
    return text;
}
