#include "numeric/vector/vector.h"

#include <immintrin.h>

#include <cmath>
#include <limits>

#include "levels.h"
#include "numeric/vector/pixels.h"
#include "numeric/vector/sse_buffers.h"

namespace {

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
constexpr float kInfinity = std::numeric_limits<float>::infinity();

float Wave(int i) {
    return float(std::sin(i * 1.7) * 100);
}
float Other(int i) {
    return float(std::cos(i * 0.9) * 3);
}

// Operations that compute every element alone. The destination starts as Wave.
struct Elementwise {
    const char* name;
    DspStatus (*run)(const float* a, const float* b, float* dst, int len);
    float (*slow)(float a, float b, float dst);
};
const Elementwise kElementwise[] = {
    {"zero", [](auto, auto, float* d, int n) { return VecZero_F32(d, n); },
     [](float, float, float) { return 0.f; }},
    {"set", [](auto, auto, float* d, int n) { return VecSet_F32(-7, d, n); },
     [](float, float, float) { return -7.f; }},
    {"copy", [](auto a, auto, float* d, int n) { return VecCopy_F32(a, d, n); },
     [](float a, float, float) { return a; }},
    {"add", [](auto a, auto b, float* d, int n) { return VecAdd_F32(a, b, d, n); },
     [](float a, float b, float) { return a + b; }},
    {"add constant", [](auto a, auto, float* d, int n) { return VecAddC_F32(a, 2, d, n); },
     [](float a, float, float) { return a + 2; }},
    {"add in place", [](auto a, auto, float* d, int n) { return VecAddInPlace_F32(a, d, n); },
     [](float a, float, float d) { return d + a; }},
    {"add constant in place", [](auto, auto, float* d, int n) { return VecAddCInPlace_F32(2, d, n); },
     [](float, float, float d) { return d + 2; }},
    {"subtract", [](auto a, auto b, float* d, int n) { return VecSub_F32(a, b, d, n); },
     [](float a, float b, float) { return b - a; }},
    {"subtract in place", [](auto a, auto, float* d, int n) { return VecSubInPlace_F32(a, d, n); },
     [](float a, float, float d) { return d - a; }},
    {"scale", [](auto, auto, float* d, int n) { return VecMulCInPlace_F32(-1.5f, d, n); },
     [](float, float, float d) { return d * -1.5f; }},
    {"square", [](auto a, auto, float* d, int n) { return VecSqr_F32(a, d, n); },
     [](float a, float, float) { return a * a; }},
    {"square in place", [](auto, auto, float* d, int n) { return VecSqrInPlace_F32(d, n); },
     [](float, float, float d) { return d * d; }},
    {"absolute", [](auto a, auto, float* d, int n) { return VecAbs_F32(a, d, n); },
     [](float a, float, float) { return a < 0 ? -a : a; }},
    {"absolute in place", [](auto, auto, float* d, int n) { return VecAbsInPlace_F32(d, n); },
     [](float, float, float d) { return d < 0 ? -d : d; }},
    {"add product", [](auto a, auto b, float* d, int n) { return VecAddProduct_F32(a, b, d, n); },
     [](float a, float b, float d) { return d + a * b; }},
};

constexpr int kLengths[] = {1, 2, 3, 4, 7, 8, 11, 16, 17, 31, 67, 3000};
constexpr int kOffsets[] = {0, 4, 8, 13};

TEST(Vector, ElementwiseOperations) {
    for (const Elementwise& op : kElementwise)
        for (int len : kLengths)
            for (int offset : kOffsets) {
                SCOPED_TRACE(std::string(op.name) + ", " + std::to_string(len) + " from " +
                             std::to_string(offset));
                Placed<float> a(len, offset, Wave), b(len, 3, Other), dst(len, 13 - offset, Wave);
                ASSERT_EQ(op.run(a.data(), b.data(), dst.data(), len), DspOk);
                for (int i = 0; i < len; ++i) ASSERT_EQ(dst[i], op.slow(a[i], b[i], Wave(i))) << i;
                ASSERT_TRUE(dst.intact());
                ASSERT_EQ(op.run(a.data(), b.data(), dst.data(), 0), DspTooShort);
                ASSERT_EQ(op.run(a.data(), b.data(), nullptr, 0), DspNullPointer);
            }
}

TEST(Vector, ConstantsThatChangeNothingKeepEveryBit) {
    float odd[] = {-0.0f, -kInfinity, kNan, -3};
    float x[4];
    VecAddC_F32(odd, -0.0f, x, 4);
    VecAddCInPlace_F32(0, x, 4);
    VecMulCInPlace_F32(1, x, 4);
    EXPECT_EQ(std::memcmp(x, odd, sizeof x), 0);
    VecMulCInPlace_F32(-0.0f, x, 4);
    for (float value : x) EXPECT_TRUE(value == 0 && !std::signbit(value));
}

TEST(Vector, MovesAndReverses) {
    for (int len : kLengths)
        for (int offset : kOffsets) {
            Placed<float> a(len, offset, Wave), copy(len, 13 - offset, Other);
            ASSERT_EQ(VecReverse_F32(a.data(), copy.data(), len), DspOk);
            for (int i = 0; i < len; ++i) ASSERT_EQ(copy[i], Wave(len - 1 - i));
            ASSERT_EQ(VecReverseInPlace_F32(a.data(), len), DspOk);
            for (int i = 0; i < len; ++i) ASSERT_EQ(a[i], Wave(len - 1 - i));
            ASSERT_TRUE(a.intact() && copy.intact());
            if (len == 1) continue;
            VecMove_F32(a.data(), a.data() + 1, len - 1);
            for (int i = 1; i < len; ++i) ASSERT_EQ(a[i], copy[i - 1]);
            VecMove_F32(a.data() + 1, a.data(), len - 1);
            for (int i = 0; i < len - 1; ++i) ASSERT_EQ(a[i], copy[i]);
        }
}

TEST(Vector, ConvertsIntegers) {
    const int16_t shorts[] = {-32768, -1, 0, 32767};
    const int32_t longs[] = {(1 << 24) + 1, (1 << 24) + 3, INT32_MIN, INT32_MAX};
    const float fromShorts[] = {-32768, -1, 0, 32767},
                fromLongs[] = {0x1p24f, 0x1p24f + 4, -0x1p31f, 0x1p31f};
    float dst[4];
    EXPECT_EQ(VecConvert_I16F32(shorts, dst, 4), DspOk);
    EXPECT_EQ(std::memcmp(dst, fromShorts, sizeof dst), 0);
    EXPECT_EQ(VecConvert_I32F32(longs, dst, 4), DspOk);
    EXPECT_EQ(std::memcmp(dst, fromLongs, sizeof dst), 0);
}

TEST(Vector, Reductions) {
    AtEveryLevel([] {
        for (int len : {1, 2, 3, 7, 15, 16, 17, 33, 34, 35, 5000})
            for (int offset : kOffsets) {
                SCOPED_TRACE(std::to_string(len) + " from " + std::to_string(offset));
                // Whole numbers, so that sums are exact and extremes occur more than once.
                auto whole = [](int i) { return float((i * 37 + 11) % 19 - 9); };
                Placed<float> a(len, offset, whole), b(len, 4, [](int i) { return float(i % 5 - 2); });
                int lowest = 0, highest = 0;
                double dot = 0;
                for (int i = 0; i < len; ++i) {
                    if (a[i] < a[lowest]) lowest = i;
                    if (a[i] > a[highest]) highest = i;
                    dot += a[i] * b[i];
                }
                float min, max, result;
                int index;
                ASSERT_EQ(VecMinMax_F32(a.data(), len, &min, &max), DspOk);
                EXPECT_TRUE(min == a[lowest] && max == a[highest]);
                ASSERT_EQ(VecMinIndx_F32(a.data(), len, &min, &index), DspOk);
                EXPECT_TRUE(min == a[lowest] && index == lowest);
                ASSERT_EQ(VecMaxIndx_F32(a.data(), len, &max, &index), DspOk);
                EXPECT_TRUE(max == a[highest] && index == highest);
                ASSERT_EQ(VecMaxIndx_F32(a.data(), len, &max, nullptr), DspOk);
                ASSERT_EQ(VecDotProduct_F32(a.data(), b.data(), len, &result), DspOk);
                EXPECT_EQ(result, dot);
            }
        const float nans[] = {kNan, kNan, kNan};
        float extreme;
        int index = -1;
        VecMaxIndx_F32(nans, 3, &extreme, &index);
        EXPECT_TRUE(index >= 0 && index < 3);
        EXPECT_EQ(VecDotProduct_F32(nans, nans, 0, &extreme), DspTooShort);
        EXPECT_EQ(VecMinMax_F32(nans, 0, &extreme, nullptr), DspNullPointer);
    });
}

TEST(Vector, Windows) {
    struct {
        DspStatus (*run)(float*, int);
        double (*slow)(double);  // of the position, 0 to 1
    } windows[] = {
        {WinBartlett_F32, [](double x) { return 1 - std::fabs(2 * x - 1); }},
        {WinHann_F32, [](double x) { return 0.5 - 0.5 * std::cos(2 * M_PI * x); }},
        {WinBlackman_F32,
         [](double x) { return 0.42 - 0.5 * std::cos(2 * M_PI * x) + 0.08 * std::cos(4 * M_PI * x); }},
    };
    for (auto& window : windows)
        for (int len : {3, 4, 5, 8, 33, 1001, 65536}) {
            Placed<float> x(len, 13, [](int) { return 3.0f; });
            ASSERT_EQ(window.run(x.data(), len), DspOk);
            for (int i = 0; i < len; ++i) {
                ASSERT_NEAR(x[i], 3 * window.slow(double(i) / (len - 1)), 1e-6) << i << " of " << len;
                ASSERT_EQ(x[i], x[len - 1 - i]);
            }
            EXPECT_EQ(x[0], 0);
            EXPECT_TRUE(x.intact());
            EXPECT_EQ(window.run(x.data(), 2), DspTooShort);
        }
}

TEST(Vector, ComplexProductsMagnitudesAndPhases) {
    AtEveryLevel([] {
        for (int len : {1, 2, 3, 4, 5, 7, 9, 100})
            for (int offset : {0, 8, 13}) {
                auto spiral = [](int i) {
                    return ComplexF32((1 + i % 9) * std::cos(i * 0.7f), (1 + i % 9) * std::sin(i * 0.7f));
                };
                Placed<ComplexF32> a(len, offset, spiral),
                    b(len, 5, [](int i) { return ComplexF32(i, 2 - i); });
                Placed<float> magnitude(len, 3, Wave), phase(len, 0, Wave);
                ASSERT_EQ(VecMagnitude_C32(a.data(), magnitude.data(), len), DspOk);
                ASSERT_EQ(VecPhase_C32(a.data(), phase.data(), len), DspOk);
                ASSERT_EQ(VecMulComplex_F32(a.data(), b.data(), a.data(), len), DspOk);
                for (int i = 0; i < len; ++i) {
                    ComplexF32 x = spiral(i), y = b[i];
                    ASSERT_NEAR(magnitude[i], 1 + i % 9, 2e-6);
                    ASSERT_NEAR(phase[i], std::atan2(x.im, x.re), 1e-6);
                    ASSERT_EQ(a[i].re, x.re * y.re - x.im * y.im);
                    ASSERT_EQ(a[i].im, x.re * y.im + x.im * y.re);
                }
                ASSERT_TRUE(a.intact() && magnitude.intact() && phase.intact());
            }
    });
}

TEST(Vector, PhasesOfSpecialValues) {
    struct {
        float re, im;
        double plain, fast;  // level 0, the others
    } cases[] = {
        {0, 0, 0, 0},
        {-0.0f, 0, M_PI, 0},
        {-1, 0, M_PI, M_PI},
        {-1, -0.0f, -M_PI, -M_PI},
        {0, -5, -M_PI / 2, -M_PI / 2},
        {kInfinity, -1, -0.0, 0},
        {-kInfinity, kInfinity, 3 * M_PI / 4, 3 * M_PI / 4},
        {kInfinity, -kInfinity, -M_PI / 4, -M_PI / 4},
        {1e-40f, 1e30f, M_PI / 2, M_PI / 2},
        {-kNan, 2, kNan, kNan},
    };
    AtEveryLevel([&] {
        for (auto& c : cases) {
            // An ordinary neighbour keeps its own angle.
            ComplexF32 values[] = {{1, 1}, {c.re, c.im}};
            float phases[2];
            VecPhase_C32(values, phases, 2);
            EXPECT_TRUE(CpuLevel == 0 || !(_mm_getcsr() & (_MM_EXCEPT_INVALID | _MM_EXCEPT_UNDERFLOW)));
            float expected = float(CpuLevel == 0 ? c.plain : c.fast);
            EXPECT_NEAR(phases[0], M_PI / 4, 1e-6);
            if (std::isnan(expected))
                EXPECT_TRUE(std::isnan(phases[1]));
            else
                EXPECT_TRUE(phases[1] == expected && std::signbit(phases[1]) == std::signbit(expected))
                    << c.re << " " << c.im << ": " << phases[1];
        }
    });
}

TEST(SseBuffers, AgreeWithPlainLoops) {
    for (unsigned len : {4, 5, 17, 64, 1001})
        for (int offset : {0, 4, 12}) {
            Placed<float> a(len, offset, Wave), b(len, 8, Other), dst(len, 4, Other);
            double sum = 0;
            float peak = 0, result;
            for (unsigned i = 0; i < len; ++i) sum += a[i], peak = std::max(peak, std::fabs(a[i]));
            SseMaxAbs(a.data(), len, &result);
            EXPECT_EQ(result, peak);
            SseSum(a.data(), len, &result);
            EXPECT_NEAR(result, sum, 1e-2);
            auto expect = [&](auto slow) {
                for (unsigned i = 0; i < len; ++i) ASSERT_EQ(dst[i], slow(a[i], b[i])) << i;
            };
            SseMix2(dst.data(), a.data(), 2, b.data(), 3, len);
            expect([](float x, float y) { return x * 2 + y * 3; });
            SseMultiply(dst.data(), a.data(), b.data(), len);
            expect([](float x, float y) { return x * y; });
            SseScaleCopy(dst.data(), a.data(), len, 0.5f);
            SseScale(dst.data(), len, 4);
            SseAddScaled(dst.data(), b.data(), len, 5);
            expect([](float x, float y) { return x * 0.5f * 4 + y * 5; });
        }
    float clipped[] = {1.5f, -2, 0.5f, kNan};
    SseClip(clipped, 4, -1, 1);
    EXPECT_TRUE(clipped[0] == 1 && clipped[1] == -1 && clipped[2] == 0.5f && clipped[3] == -1);
}

TEST(Pixels, FillAndCopyOnlyTheirRectangle) {
    constexpr int kStep = 41, kWidth = 5, kHeight = 3;
    std::vector<uint8_t> from(kStep * kHeight), to(kStep * kHeight);
    const uint8_t value[] = {1, 2, 3, 4};
    EXPECT_EQ(PixSet_C4(value, from.data() + 3, kStep, {kWidth, kHeight}), DspOk);
    EXPECT_EQ(PixCopy_C4(from.data() + 3, kStep, to.data() + 7, kStep, {kWidth, kHeight}), DspOk);
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kStep; ++x) {
            bool set = x >= 3 && x < 3 + kWidth * 4, copied = x >= 7 && x < 7 + kWidth * 4;
            ASSERT_EQ(from[y * kStep + x], set ? 1 + (x - 3) % 4 : 0);
            ASSERT_EQ(to[y * kStep + x], copied ? 1 + (x - 7) % 4 : 0);
        }
    EXPECT_EQ(PixSet_C4(value, from.data(), kStep, {0, 1}), DspTooShort);
    EXPECT_EQ(PixCopy_C4(nullptr, kStep, to.data(), kStep, {0, 1}), DspNullPointer);
}

}  // namespace
