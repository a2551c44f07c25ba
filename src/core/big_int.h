#pragma once
#include <compare>
#include <cstdint>
#include <vector>

#include "core/string.h"

/// An unsigned integer of any length. Zero words at the top do not count in comparisons.
class RBigInt {
public:
    RBigInt() = default;
    RBigInt(uint32_t value) : words{value} {}
    explicit RBigInt(std::vector<uint32_t> words) : words(std::move(words)) {}

    /// The least significant word first.
    const std::vector<uint32_t>& GetWords() const { return words; }
    /// Drops or adds words at the top.
    void Resize(int count) { words.resize(count); }

    friend std::strong_ordering operator<=>(const RBigInt& a, const RBigInt& b);
    friend bool operator==(const RBigInt& a, const RBigInt& b) { return (a <=> b) == 0; }
    friend RBigInt operator+(const RBigInt& a, const RBigInt& b);
    /// `b` is at most `a`.
    friend RBigInt operator-(const RBigInt& a, const RBigInt& b);
    friend RBigInt operator*(const RBigInt& a, const RBigInt& b);
    friend RBigInt operator/(const RBigInt& a, const RBigInt& b);
    friend RBigInt operator%(const RBigInt& a, const RBigInt& b);

    struct Division;
    /// Throws for a divisor of 0.
    static Division Divide(const RBigInt& a, const RBigInt& b);
    static RBigInt ModExp(const RBigInt& base, const RBigInt& exponent, const RBigInt& modulus);
    /// The number that gives 1 when multiplied by `a`, which has no factor in common with `modulus`.
    static RBigInt ModInverse(const RBigInt& a, const RBigInt& modulus);

    /// Fills every word with bits that nobody can foresee.
    void Randomize();
    /// Numbers with a small factor are refused, also when they are that factor.
    bool IsProbablePrime(int rounds) const;
    /// A prime of the current word count with its two top bits set.
    void MakeRandomPrime(int rounds);
    /// Eight digits for each word, the most significant first.
    RString ToHexText() const;

private:
    /// Words without the zeros at the top.
    int Significant() const;
    bool IsZero() const { return Significant() == 0; }

    std::vector<uint32_t> words;
};

struct RBigInt::Division {
    RBigInt quotient, remainder;
};
