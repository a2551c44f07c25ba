/*
 * Compares the vector functions with results known to the bit and, over wide ranges, with the
 * double-precision functions of the standard library. In the table tests one special value is
 * planted among ordinary elements, then the returned status and the bits of that element are
 * checked. Many tests run their body through AtEveryLevel and read the shared CpuLevel, because
 * expected bits and error bounds can depend on it. The trap and rounding tests change the
 * floating-point state of the thread, so they have to put it back before other code computes.
 */
#include "numeric/vmath/vmath.h"

#include <immintrin.h>

#include <bit>
#include <cfenv>
#include <cmath>

#include "levels.h"
#include "numeric/vector/vector.h"

namespace {

// Keeps the bits as they are, so the tables can hold -0, subnormal values and NaNs with a payload.
float Float(uint32_t bits) {
    return std::bit_cast<float>(bits);
}
// Tests compare bits where values would mislead: a NaN differs from itself, and -0 equals 0.
uint32_t Bits(float x) {
    return std::bit_cast<uint32_t>(x);
}

using Function = DspStatus (*)(const float*, float*, int);

/// Known results to the bit, with the status that the element causes.
struct Exact {
    Function run;
    bool fast;  // grade B at levels 1 to 4, which answers in its own way
    uint32_t x, result;
    int status;
};
// Neighbouring inputs pin down where a result changes its kind. In VecExpA_F32, 0x42B17217 still
// gives a finite value, while the next float, 0x42B17218, gives infinity and status 12. Likewise
// 0xC2AEAC4F gives a normal value and 0xC2AEAC50 a subnormal one with status 17.
const Exact kExact[] = {
    {VecExpA_F32, false, 0x00000000, 0x3F800000, 0},    {VecExpA_F32, false, 0x3F800000, 0x402DF854, 0},
    {VecExpA_F32, false, 0xBF800000, 0x3EBC5AB2, 0},    {VecExpA_F32, false, 0x42B17217, 0x7F7FFF84, 0},
    {VecExpA_F32, false, 0x42B17218, 0x7F800000, 12},   {VecExpA_F32, false, 0xC2AEAC4F, 0x00800026, 0},
    {VecExpA_F32, false, 0xC2AEAC50, 0x007FFFE6, 17},   {VecExpA_F32, false, 0xC2CE8ED0, 0x00000001, 17},
    {VecExpA_F32, false, 0xC2CE8ED1, 0x00000000, 17},   {VecExpA_F32, false, 0xFF800000, 0x00000000, 0},
    {VecExpA_F32, false, 0x7F800001, 0x7FC00001, 0},    {VecExpB_F32, true, 0x00000001, 0x3F800000, 0},
    {VecExpB_F32, true, 0x3F800000, 0x402DF77E, 0},     {VecExpB_F32, true, 0xBF800000, 0x3EBC5A30, 0},
    {VecExpB_F32, true, 0x42AE8000, 0x7E6AC6B5, 0},     {VecExpB_F32, true, 0x42B17217, 0x7F7FFF84, 0},
    {VecExpB_F32, true, 0x43200000, 0x7F800000, 12},    {VecExpB_F32, true, 0xC2AEAC50, 0x007FFFE6, 17},
    {VecExpB_F32, true, 0xC2CE8ED1, 0x00000001, 17},    {VecExpB_F32, true, 0xFF800000, 0x00000000, 0},
    {VecExpB_F32, true, 0x7F800001, 0x7F800001, 0},     {VecSqrtA_F32, false, 0x40800000, 0x40000000, 0},
    {VecSqrtA_F32, false, 0x80000000, 0x80000000, 0},   {VecSqrtA_F32, false, 0x7F800000, 0x7F800000, 0},
    {VecSqrtA_F32, false, 0xBF800000, 0xFFC00000, 19},  {VecSqrtA_F32, false, 0xFF800000, 0xFFC00000, 19},
    {VecSqrtA_F32, false, 0x7F800001, 0x7FC00001, 0},   {VecSqrtA_F32, false, 0x00000001, 0x1A3504F3, 0},
    {VecSqrtB_F32, false, 0x80000000, 0x80000000, 0},   {VecSqrtB_F32, false, 0x80000001, 0xFFC00000, 19},

    {VecLog10A_F32, false, 0x41200000, 0x3F800000, 0},  {VecLog10A_F32, false, 0x3F7FFFFF, 0xB2DE5BD9, 0},
    {VecLog10A_F32, false, 0x00000001, 0xC23369F4, 0},  {VecLog10A_F32, false, 0x7F7FFFFF, 0x421A209B, 0},
    {VecLog10A_F32, false, 0x80000000, 0xFF800000, 18}, {VecLog10A_F32, false, 0x80000001, 0xFFC00000, 19},
    {VecLog10A_F32, false, 0x7FA00001, 0x7FA00001, 0},  {VecLog10B_F32, true, 0x7FA00001, 0x7FE00001, 0},
    {VecLog10B_F32, true, 0x41200000, 0x3F80000E, 0},   {VecLog10B_F32, true, 0x007FFFFF, 0xC217B818, 0},
};

// Has no expectations of its own: an unmasked invalid operation raises SIGFPE, so the test passes
// if the process survives the three calls.
TEST(VectorMath, SilenceIsNoErrorToHostsThatTrapInvalidOperations) {
    AtEveryLevel([] {
        ComplexF32 spectrum[8];
        float silence[16] = {}, result[16];
        feenableexcept(FE_INVALID);  // from here on they end the process
        VecPhase_C32(spectrum, result, 8);
        VecSqrtA_F32(silence, result, 16);
        VecSqrtB_F32(silence, result, 16);
        // Masked again before the level changes, so that code outside these calls cannot trap.
        fedisableexcept(FE_INVALID);
    });
}

TEST(VectorMath, QuietNansPassWithoutAnInvalidOperation) {
    float x[] = {NAN, 2}, first[2], second[2];
    // The flag is sticky: one left behind by earlier code would fail the test.
    std::feclearexcept(FE_INVALID);
    VecSinCosA_F32(x, first, second, 2);
    VecPowxA_F32(x, NAN, first, 2);
    EXPECT_FALSE(std::fetestexcept(FE_INVALID));
}

TEST(VectorMath, KnownResultsToTheBit) {
    AtEveryLevel([] {
        for (const Exact& c : kExact) {
            if (c.fast && CpuLevel == 0) continue;
            // At the end of a block, at its start, and alone.
            for (int at : {3, 4, 20}) {
                // The other elements are 1, which causes no status in these functions, so the
                // returned status belongs to the planted element. With 21 elements, index 20 is
                // left over after five blocks of four.
                std::vector<float> x(21, 1.0f);
                x[at] = Float(c.x);
                // Source and destination are the same array, so this also covers work in place.
                EXPECT_EQ(c.run(x.data(), x.data(), 21), c.status);
                EXPECT_EQ(Bits(x[at]), c.result)
                    << &c - kExact << " at " << at << std::hex << " " << Bits(x[at]);
            }
        }
    });
}

TEST(VectorMath, AccuracyOverTheWholeRange) {
    struct {
        const char* name;
        Function run;
        double (*slow)(double);
        // The allowed error is unitsA float steps plus relative times the exact value. For exp B
        // at x = 1 that is 2.4e-7 + 2.1e-4 * 2.718, about 5.7e-4.
        double lowest, highest, unitsA, relative;
    } functions[] = {
        {"exp A", VecExpA_F32, std::exp, -103, 88.7, 1, 0},
        {"exp B", VecExpB_F32, std::exp, -87, 88.7, 1, 2.1e-4},
        {"sqrt A", VecSqrtA_F32, std::sqrt, 0, 3e38, 1, 0},
        {"sqrt B", VecSqrtB_F32, std::sqrt, 0, 3e38, 1, 3.8e-4},
        {"log A", VecLog10A_F32, std::log10, 0.001, 20, 1, 0},
        {"log B", VecLog10B_F32, std::log10, 0.001, 20, 1, 6e-5},
    };
    AtEveryLevel([&] {
        for (auto& f : functions) {
            // Leaves three elements over after the blocks of four, so the remainder is measured
            // too.
            constexpr int kCount = 20011;
            std::vector<float> x(kCount), y(kCount);
            for (int i = 0; i < kCount; ++i) x[i] = float(f.lowest + (f.highest - f.lowest) * i / kCount);
            // Positive statuses have to pass: exp A starts at -103, where results are subnormal
            // and count as underflow.
            ASSERT_GE(f.run(x.data(), y.data(), kCount), 0);
            for (int i = 0; i < kCount; ++i) {
                double exact = f.slow(x[i]);
                float near = std::fabs(float(exact));
                // The step to the next larger float shrinks with the value but never below 2^-149,
                // so the tolerance stays above zero even for the square root of 0.
                double unit = std::nextafter(near, INFINITY) - near;
                ASSERT_LE(std::fabs(y[i] - exact), f.unitsA * unit + f.relative * near)
                    << f.name << " of " << x[i];
            }
        }
    });
}

/// Sines and cosines that only the slow function for single elements computes.
struct ExactAngle {
    uint32_t x, sin, cos;
    int status;
};
// 0x48000000 is 131072 and 0x47FFFFFF the float just below it. 0x47C35000 and 0xC7C35000 are
// 100000 and -100000, whose sines differ in sign while their cosines agree.
const ExactAngle kAngles[] = {
    {0x7F800000, 0xFFC00000, 0xFFC00000, 19}, {0xFF800000, 0xFFC00000, 0xFFC00000, 19},
    {0x7FC00001, 0x7FC00001, 0x7FC00001, 0},  {0x7F800001, 0x7FC00001, 0x7FC00001, 0},
    {0x461C4400, 0xBF7761C0, 0xBE83BB01, 0},  {0x47C35000, 0x3D126D55, 0xBF7FD61C, 0},
    {0xC7C35000, 0xBD126D55, 0xBF7FD61C, 0},  {0x47FFFFFF, 0xBF7FD979, 0x3D0C6D6A, 0},
    {0x48000000, 0xBF7FC5EC, 0x3D2C676B, 0},  {0x7F7FFFFF, 0xBF0599B3, 0x3F5A5F96, 0},
};

TEST(VectorMath, SinesAndCosinesOfLargeAndSpecialAngles) {
    AtEveryLevel([] {
        for (auto run : {VecSinCosA_F32, VecSinCosB_F32})
            for (const ExactAngle& c : kAngles) {
                // Ordinary neighbours in the same block get the slow function's values, too.
                float x[17], sin[17], cos[17];
                std::fill_n(x, 17, 1.0f);
                // Index 3 ends the first block of four, and 16 is left over after the whole
                // blocks. The -0 between them checks that the sine keeps the sign of zero.
                x[1] = -0.0f, x[3] = x[16] = Float(c.x);
                EXPECT_EQ(run(x, sin, cos, 17), c.status);
                for (int at : {3, 16}) {
                    EXPECT_EQ(Bits(sin[at]), c.sin) << std::hex << c.x << " " << Bits(sin[at]);
                    EXPECT_EQ(Bits(cos[at]), c.cos) << std::hex << c.x << " " << Bits(cos[at]);
                }
                // Above level 0, VecSinCosB_F32 gives 0x3F576A7B for the sine of a lone 1, as the
                // next test shows. The different bits here prove that the special neighbour
                // switched this element to the slow function.
                EXPECT_TRUE(Bits(sin[0]) == 0x3F576AA4 && Bits(cos[0]) == 0x3F0A5140);
                EXPECT_TRUE(Bits(sin[1]) == 0x80000000 && cos[1] == 1);
            }
    });
}

TEST(VectorMath, SinesAndCosinesOfOrdinaryAngles) {
    AtEveryLevel([] {
        constexpr int kCount = 20003;
        std::vector<float> x(kCount), sin(kCount), cos(kCount);
        // Angles run from about -9999 to 9999 and pass through 0 at i = 10001.
        for (int i = 0; i < kCount; ++i) x[i] = (i - kCount / 2) * 0.9998f;
        for (bool fast : {false, true}) {
            ASSERT_EQ((fast ? VecSinCosB_F32 : VecSinCosA_F32)(x.data(), sin.data(), cos.data(), kCount),
                      DspOk);
            // The bound is absolute, since a relative one would become tiny where a sine or cosine
            // crosses zero. 6e-8 is just above 2^-24, one float step for results between 0.5 and
            // 1.
            const double error = fast && CpuLevel > 0 ? 1.5e-5 : 6e-8;
            for (int i = 0; i < kCount; ++i) {
                ASSERT_NEAR(sin[i], std::sin(double(x[i])), error) << x[i];
                ASSERT_NEAR(cos[i], std::cos(double(x[i])), error) << x[i];
            }
        }
        // Close to pi only the rounding of pi itself is left.
        float nearPi[] = {Float(0x40490FDB)}, rest, minusOne;
        VecSinCosA_F32(nearPi, &rest, &minusOne, 1);
        EXPECT_TRUE(Bits(rest) == 0xB3BBBD2E && minusOne == -1) << std::hex << Bits(rest);
        // Whether a neighbour sends them to the slow function shows in the last bit.
        std::vector<float> block(16, Float(0x3DE986F2));
        block[5] = INFINITY;
        VecSinCosA_F32(block.data(), block.data(), cos.data(), 16);
        EXPECT_EQ(Bits(block[0]), CpuLevel == 0 ? 0x3DE9057B : 0x3DE9057A);
        EXPECT_EQ(Bits(block[4]), 0x3DE9057A);
        EXPECT_EQ(Bits(block[8]), 0x3DE9057B);
        // The bits below belong to the fast method, which level 0 does not use.
        if (CpuLevel == 0) return;
        float one[] = {1}, s, c;
        VecSinCosB_F32(one, &s, &c, 1);
        EXPECT_TRUE(Bits(s) == 0x3F576A7B && Bits(c) == 0x3F0A513B);
    });
}

struct ExactPower {
    uint32_t x, p, result;
    int status;
};
// Unlike the exponential functions, powers that overflow or underflow keep status 0: 10^39 becomes
// infinity and 2^-150 becomes 0 without a report. Status 19 marks the invalid cases and zero
// raised to a negative power.
const ExactPower kPowers[] = {
    {0xC0000000, 0x40400000, 0xC1000000, 0},   // (-2)^3
    {0xC0000000, 0xC0800000, 0x3D800000, 0},   // (-2)^-4
    {0x7F800001, 0x00000000, 0x3F800000, 0},   // NaN^0
    {0x3F800000, 0xFF800001, 0x3F800000, 0},   // 1^NaN
    {0x7F800001, 0x40600000, 0x7F800001, 0},   // a NaN returns as it is
    {0x40000000, 0xFF800001, 0xFF800001, 0},   // so does the exponent's
    {0xBF800000, 0x7F800000, 0x3F800000, 0},   // (-1)^inf
    {0xBF800000, 0x3F000000, 0xFFC00000, 19},  // (-1)^0.5
    {0x00000000, 0xBF800000, 0x7F800000, 19},  // 0^-1
    {0x80000000, 0xC0400000, 0xFF800000, 19},  // (-0)^-3
    {0x80000000, 0x40400000, 0x80000000, 0},   // (-0)^3
    {0x80000000, 0xFF800000, 0x7F800000, 19},  // (-0)^-inf
    {0x80000000, 0x7F800000, 0x00000000, 0},   // (-0)^inf
    {0x3F000000, 0xFF800000, 0x7F800000, 0},   // 0.5^-inf
    {0xFF800000, 0xC0400000, 0x80000000, 0},   // (-inf)^-3
    {0xFF800000, 0x40200000, 0x7F800000, 0},   // (-inf)^2.5
    {0x41200000, 0x42180000, 0x7E967699, 0},   // 10^38
    {0x41200000, 0x421C0000, 0x7F800000, 0},   // 10^39 is too large
    {0x41200000, 0xC2340000, 0x00000001, 0},   // 10^-45 is barely there
    {0x40000000, 0xC3160000, 0x00000000, 0},   // 2^-150 is not
    {0x000116C2, 0x3F000000, 0x1E3CE4E7, 0},   // the root of a subnormal value
    {0xC0000000, 0x4B800001, 0x7F800000, 0},   // huge exponents are even
};

TEST(VectorMath, PowersOfSpecialValues) {
    AtEveryLevel([] {
        for (const ExactPower& c : kPowers)
            for (int at : {2, 9}) {
                SCOPED_TRACE("case " + std::to_string(&c - kPowers) + " at " + std::to_string(at));
                // The neighbours are 1, and 1 to any power is 1 without a status, even for a NaN
                // exponent. That leaves the element at index 2 or 9 as the source of the status.
                std::vector<float> x(10, 1.0f), p(10, Float(c.p)), y(10);
                x[at] = Float(c.x);
                EXPECT_EQ(VecPowA_F32(x.data(), p.data(), y.data(), 10), c.status);
                EXPECT_EQ(Bits(y[at]), c.result) << std::hex << Bits(y[at]);
                EXPECT_EQ(y[0], 1);
                // Runs last because it overwrites x, which the call with an array of exponents
                // still needed.
                EXPECT_EQ(VecPowxB_F32(x.data(), p[0], x.data(), 10),
                          Bits(p[0]) == 0x40400000 ? 0 : c.status);
                EXPECT_EQ(Bits(x[at]), c.result) << std::hex << Bits(x[at]);
            }
    });
}

TEST(VectorMath, PowersOfOrdinaryValues) {
    AtEveryLevel([] {
        constexpr int kCount = 10007;
        std::vector<float> x(kCount), p(kCount), y(kCount);
        // Bases reach about 100 and exponents stay within 15 of zero, so results lie roughly
        // between 1e-30 and 1e30 and the status has to be DspOk.
        for (int i = 0; i < kCount; ++i) x[i] = 1e-4f + i * 0.01f, p[i] = float(std::sin(i * 0.37) * 15);
        ASSERT_EQ(VecPowB_F32(x.data(), p.data(), y.data(), kCount), DspOk);
        for (int i = 0; i < kCount; ++i) {
            double exact = std::pow(double(x[i]), double(p[i]));
            // The ratio gives a relative error; 1.2e-7 is just above 2^-23, the largest relative
            // size of one float step.
            ASSERT_NEAR(y[i] / exact, 1, 1.2e-7) << x[i] << "^" << p[i];
        }
        // Covers small whole exponents and a fractional one. std::pow receives the same float, so
        // the rounding of 0.37 does not count as an error.
        for (float power : {2.0f, 3.0f, 4.0f, 0.37f}) {
            ASSERT_EQ(VecPowxA_F32(x.data(), power, y.data(), kCount), DspOk);
            for (int i = 0; i < kCount; ++i) ASSERT_NEAR(y[i] / std::pow(double(x[i]), power), 1, 1.2e-7);
        }
    });
}

TEST(VectorMath, WorksInItsOwnRoundingModeAndRestoresTheCallers) {
    const float x[] = {1, -90, 0.3f, 7, 1e-20f};
    float nearest[5], other[5];
    VecExpA_F32(x, nearest, 5);
    // In MXCSR, 0x6000 selects rounding towards zero, 0x8000 flushes subnormal results to zero and
    // 0x40 reads subnormal inputs as zero. Clearing the low six bits removes old exception flags.
    // The -90 in x matters here: its exponential is subnormal and would be lost if the caller's
    // mode stayed in force.
    const unsigned mode = _mm_getcsr(), towardsZero = (mode | 0xE040) & ~0x3Fu;
    _mm_setcsr(towardsZero);
    VecExpA_F32(x, other, 5);
    const unsigned after = _mm_getcsr();
    // Restored before the expectations run, so they compute in the usual mode.
    _mm_setcsr(mode);
    // Equality also demands that the function leaves no exception flags behind.
    EXPECT_EQ(after, towardsZero);
    EXPECT_EQ(std::memcmp(nearest, other, sizeof other), 0);
}

TEST(VectorMath, ChecksPointersThenLengthAndReportsTheLastExceptionalElement) {
    float x[] = {100, 1, -100};
    // Both arguments are wrong here, so the result shows which check comes first.
    EXPECT_EQ(VecExpA_F32(x, nullptr, 0), DspNullPointer);
    EXPECT_EQ(VecExpA_F32(x, x, 0), DspTooShort);
    // The exponential of 100 overflows and that of -100 underflows; the later element decides the
    // status.
    EXPECT_EQ(VecExpA_F32(x, x, 3), DspUnderflow);
}

}  // namespace
