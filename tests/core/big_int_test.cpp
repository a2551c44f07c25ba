/*
 * Tests big integers through identities that need no table of expected results, using numbers
 * built from 32-bit words, lowest word first.
 */
#include "core/big_int.h"

#include <gtest/gtest.h>

TEST(BigInt, DivisionUndoesMultiplication) {
    // Words at the limits bring the rare corrections of long division.
    const uint32_t words[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFE, 0xFFFFFFFF};
    // Reads seed as digits in base 6, each choosing a word: seed 7 with count 3 picks 1, 1, 0,
    // which is 2^32 + 1. Seed 0 would give zero, so divisors start at 1.
    const auto number = [&](int seed, int count) {
        std::vector<uint32_t> picked;
        for (; count > 0; count--, seed /= 6) picked.push_back(words[seed % 6]);
        return RBigInt(picked);
    };
    for (int a = 0; a < 6 * 6 * 6 * 6; a++)
        for (int b = 1; b < 6 * 6 * 6; b++) {
            const RBigInt dividend = number(a, 4), divisor = number(b, 3);
            const auto [quotient, remainder] = RBigInt::Divide(dividend, divisor);
            ASSERT_TRUE(remainder < divisor && quotient * divisor + remainder == dividend)
                << dividend.ToHexText().ToUTF8() << " / " << divisor.ToHexText().ToUTF8();
        }
}

TEST(BigInt, KnowsPrimesAndInverses) {
    const RBigInt prime(std::vector<uint32_t>{0xFFFFFFFF, 0x1FFFFFFF});  // 2^61 - 1
    EXPECT_TRUE(prime.IsProbablePrime(20));
    EXPECT_TRUE(RBigInt(109).IsProbablePrime(20));
    EXPECT_FALSE(RBigInt(1).IsProbablePrime(20));
    EXPECT_FALSE((prime * prime).IsProbablePrime(20));
    // The factors 3, 11, 17 and 41 must give this number away even when the argument is 0.
    EXPECT_FALSE(RBigInt(561 * 41).IsProbablePrime(0));
    EXPECT_FALSE(RBigInt(109 * 113).IsProbablePrime(20));
    EXPECT_TRUE(RBigInt::ModInverse(12345, prime) * 12345 % prime == 1);
    EXPECT_TRUE(RBigInt::ModExp(12345, prime - 1, prime) == 1);
    // High zero words are kept and printed.
    EXPECT_EQ(RBigInt(std::vector<uint32_t>{1, 0}).ToHexText(), "0000000000000001");
}
