#include "numeric/vmath/vmath.h"

#include <immintrin.h>

#include <bit>
#include <cmath>

#include "levels.h"

namespace {

float Float(uint32_t bits) {
    return std::bit_cast<float>(bits);
}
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
const Exact kExact[] = {
    {VecExpA_F32, false, 0x00000000, 0x3F800000, 0},   {VecExpA_F32, false, 0x3F800000, 0x402DF854, 0},
    {VecExpA_F32, false, 0xBF800000, 0x3EBC5AB2, 0},   {VecExpA_F32, false, 0x42B17217, 0x7F7FFF84, 0},
    {VecExpA_F32, false, 0x42B17218, 0x7F800000, 12},  {VecExpA_F32, false, 0xC2AEAC4F, 0x00800026, 0},
    {VecExpA_F32, false, 0xC2AEAC50, 0x007FFFE6, 17},  {VecExpA_F32, false, 0xC2CE8ED0, 0x00000001, 17},
    {VecExpA_F32, false, 0xC2CE8ED1, 0x00000000, 17},  {VecExpA_F32, false, 0xFF800000, 0x00000000, 0},
    {VecExpA_F32, false, 0x7F800001, 0x7FC00001, 0},   {VecExpB_F32, true, 0x00000001, 0x3F800000, 0},
    {VecExpB_F32, true, 0x3F800000, 0x402DF77E, 0},    {VecExpB_F32, true, 0xBF800000, 0x3EBC5A30, 0},
    {VecExpB_F32, true, 0x42AE8000, 0x7E6AC6B5, 0},    {VecExpB_F32, true, 0x42B17217, 0x7F7FFF84, 0},
    {VecExpB_F32, true, 0x43200000, 0x7F800000, 12},   {VecExpB_F32, true, 0xC2AEAC50, 0x007FFFE6, 17},
    {VecExpB_F32, true, 0xC2CE8ED1, 0x00000001, 17},   {VecExpB_F32, true, 0xFF800000, 0x00000000, 0},
    {VecExpB_F32, true, 0x7F800001, 0x7F800001, 0},    {VecSqrtA_F32, false, 0x40800000, 0x40000000, 0},
    {VecSqrtA_F32, false, 0x80000000, 0x80000000, 0},  {VecSqrtA_F32, false, 0x7F800000, 0x7F800000, 0},
    {VecSqrtA_F32, false, 0xBF800000, 0xFFC00000, 19}, {VecSqrtA_F32, false, 0xFF800000, 0xFFC00000, 19},
    {VecSqrtA_F32, false, 0x7F800001, 0x7FC00001, 0},  {VecSqrtA_F32, false, 0x00000001, 0x1A3504F3, 0},
    {VecSqrtB_F32, false, 0x80000000, 0x80000000, 0},  {VecSqrtB_F32, false, 0x80000001, 0xFFC00000, 19},
};

TEST(VectorMath, KnownResultsToTheBit) {
    AtEveryLevel([] {
        for (const Exact& c : kExact) {
            if (c.fast && CpuLevel == 0) continue;
            // At the end of a block, at its start, and alone.
            for (int at : {3, 4, 20}) {
                std::vector<float> x(21, 1.0f);
                x[at] = Float(c.x);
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
        double lowest, highest, unitsA, relative;
    } functions[] = {
        {"exp A", VecExpA_F32, std::exp, -103, 88.7, 1, 0},
        {"exp B", VecExpB_F32, std::exp, -87, 88.7, 1, 2.1e-4},
        {"sqrt A", VecSqrtA_F32, std::sqrt, 0, 3e38, 1, 0},
        {"sqrt B", VecSqrtB_F32, std::sqrt, 0, 3e38, 1, 3.8e-4},
    };
    AtEveryLevel([&] {
        for (auto& f : functions) {
            constexpr int kCount = 20011;
            std::vector<float> x(kCount), y(kCount);
            for (int i = 0; i < kCount; ++i) x[i] = float(f.lowest + (f.highest - f.lowest) * i / kCount);
            ASSERT_GE(f.run(x.data(), y.data(), kCount), 0);
            for (int i = 0; i < kCount; ++i) {
                double exact = f.slow(x[i]);
                float near = std::fabs(float(exact));
                double unit = std::nextafter(near, INFINITY) - near;
                ASSERT_LE(std::fabs(y[i] - exact), f.unitsA * unit + f.relative * near)
                    << f.name << " of " << x[i];
            }
        }
    });
}

TEST(VectorMath, WorksInItsOwnRoundingModeAndRestoresTheCallers) {
    const float x[] = {1, -90, 0.3f, 7, 1e-20f};
    float nearest[5], other[5];
    VecExpA_F32(x, nearest, 5);
    const unsigned mode = _mm_getcsr(), towardsZero = (mode | 0xE040) & ~0x3Fu;
    _mm_setcsr(towardsZero);
    VecExpA_F32(x, other, 5);
    const unsigned after = _mm_getcsr();
    _mm_setcsr(mode);
    EXPECT_EQ(after, towardsZero);
    EXPECT_EQ(std::memcmp(nearest, other, sizeof other), 0);
}

TEST(VectorMath, ChecksPointersThenLengthAndReportsTheLastExceptionalElement) {
    float x[] = {100, 1, -100};
    EXPECT_EQ(VecExpA_F32(x, nullptr, 0), DspNullPointer);
    EXPECT_EQ(VecExpA_F32(x, x, 0), DspTooShort);
    EXPECT_EQ(VecExpA_F32(x, x, 3), DspUnderflow);
}

}  // namespace
