// The vector operations for further element types, against their definitions.
#include <cmath>

#include "levels.h"
#include "numeric/iir/block_biquad.h"
#include "numeric/vector/complex_kernels.h"
#include "numeric/vector/conversions.h"
#include "numeric/vector/dot_products.h"
#include "numeric/vector/extremes.h"
#include "numeric/vector/more_types.h"
#include "numeric/vector/pixel_rows.h"
#include "numeric/vector/squares.h"
#include "numeric/vector/window_kernels.h"

namespace {

constexpr double kNan = std::numeric_limits<double>::quiet_NaN(), kInfinity = INFINITY;

template <class T>
class Elements : public testing::Test {};
using Integers = testing::Types<uint8_t, int16_t, uint16_t, int32_t>;
TYPED_TEST_SUITE(Elements, Integers);

TYPED_TEST(Elements, ExtremesAndReversals) {
    for (int len : {1, 3, 4, 15, 16, 17, 33, 300})
        for (int offset : {0, 2, 5}) {
            Placed<TypeParam> x(len, offset,
                                [](int i) { return TypeParam((i * 7919 + 13) * 2654435761u >> 7); });
            Placed<TypeParam> reversed(len, 3, [](int) { return TypeParam(0); });
            std::vector<TypeParam> plain;
            for (int i = 0; i < len; ++i) plain.push_back(x[i]);
            TypeParam min, max;
            VecMinMax(x.data(), len, &min, &max);
            EXPECT_EQ(min, *std::min_element(plain.begin(), plain.end()));
            EXPECT_EQ(max, *std::max_element(plain.begin(), plain.end()));
            VecReverse(x.data(), reversed.data(), len);
            VecReverseInPlace(x.data(), len);
            for (int i = 0; i < len; ++i) ASSERT_TRUE(x[i] == plain[len - 1 - i] && reversed[i] == x[i]);
            ASSERT_TRUE(x.intact() && reversed.intact());
        }
}

TEST(Extremes, DoublesKeepTheFirstIndexAndTheOrderOfZeros) {
    for (int len : {1, 2, 3, 4, 5, 8, 9, 17, 40})
        for (int offset : {0, 8}) {
            Placed<double> x(len, offset, [](int i) { return double(i * 5 % 13); });
            int highest = 0, lowest = 0;
            for (int i = 0; i < len; ++i) {
                if (x[i] > x[highest]) highest = i;
                if (x[i] < x[lowest]) lowest = i;
            }
            double max, min, value;
            uint32_t index;
            VecMax_F64(x.data(), len, &max);
            VecMin_F64(x.data(), len, &min);
            EXPECT_TRUE(max == x[highest] && min == x[lowest]);
            VecMaxIndx_F64(x.data(), len, &value, &index);
            EXPECT_TRUE(value == max && int(index) == highest);
            VecMinIndx_F64(x.data(), len, &value, &index);
            EXPECT_TRUE(value == min && int(index) == lowest);
        }
    for (double first : {0.0, -0.0}) {
        const double zeros[] = {first, -first};
        double min, max;
        VecMinMax_F64(zeros, 2, &min, &max);
        EXPECT_EQ(std::signbit(min), std::signbit(-first));
        EXPECT_EQ(std::signbit(max), std::signbit(-first));
    }
    const int16_t shorts[16] = {3, -7, 9, 9, -32768};
    int16_t low;
    VecMin_I16(shorts, 16, &low);
    EXPECT_EQ(low, -32768);
    VecMax_I16(shorts, 2, &low);
    EXPECT_EQ(low, 3);
    EXPECT_EQ(VecMinBlock_I16(shorts, 16), -32768);
    EXPECT_EQ(VecMaxBlock_I16(shorts, 16), 9);
    EXPECT_EQ(VecFindFirst_I16(shorts, 9), 2);
}

/// x times 2^-scale to the nearest whole number, halves to even, limited to T.
template <class T>
T Slow(long double x, int scale) {
    using Limits = std::numeric_limits<T>;
    const long double scaled = std::nearbyint(std::ldexp(x, -std::clamp(scale, -100, 100)));
    return T(std::clamp<long double>(scaled, Limits::min(), Limits::max()));
}
constexpr int kScales[] = {INT32_MIN, -17, -8, -1, 0, 1, 2, 3, 8, 15, 16, 17, 18, 31, 32, 33, INT32_MAX};

TEST(Squares, AreScaledAndLimited) {
    auto check = []<class T>(void (*square)(const T*, T*, int32_t, int32_t)) {
        for (int scale : kScales)
            for (int i = 0; i < 70000; i += 7) {
                const T x = T(i);
                T y;
                square(&x, &y, 1, scale);
                ASSERT_EQ(y, Slow<T>((long double)x * x, scale)) << i << " " << scale;
            }
    };
    check(+VecSqrScaled_U8);
    check(+VecSqrScaled_I16);
    check(+VecSqrScaled_U16);
}

TEST(Squares, OfComplexValues) {
    const int16_t parts[] = {-32768, -3, 0, 1, 3, 4, 182, 32767};
    for (int scale : kScales)
        for (int16_t re : parts)
            for (int16_t im : parts) {
                const Complex<int16_t> x(re, im);
                Complex<int16_t> y;
                VecSqrScaled_CI16(&x, &y, 1, scale);
                ASSERT_EQ(y.re, Slow<int16_t>((long double)re * re - (long double)im * im, scale));
                ASSERT_EQ(y.im, Slow<int16_t>(2.0L * re * im, scale));
            }
    ComplexF32 x(3, 4);
    VecSqr_C32(&x, &x, 1);
    EXPECT_TRUE(x.re == -7 && x.im == 24);
    Complex<double> wide[] = {{3, 4}, {0x1p70, 0x1p70}};
    VecSqr_C64(wide, wide, 2);
    EXPECT_TRUE(wide[0].re == -7 && wide[0].im == 24 && wide[1].re == 0 && wide[1].im == 0x1p141);
    VecSqr_F64(&wide->re, &wide->re, 2);
    EXPECT_TRUE(wide[0].re == 49 && wide[0].im == 576);
    ComplexF32 products[] = {{1, 2}, {0, 1}};
    const ComplexF32 factors[] = {{3, 4}, {0, 1}};
    VecMulComplexInPlace_F32(factors, products, 2);
    EXPECT_TRUE(products[0].re == -5 && products[0].im == 10 && products[1].re == -1 && products[1].im == 0);
}

TEST(Magnitudes, AreExactWhereTheyAreWhole) {
    const int16_t parts[] = {-32768, -29999, -3, 0, 1, 4, 5, 7, 100, 300, 32767};
    for (int scale : kScales)
        for (int16_t re : parts)
            for (int16_t im : parts) {
                const Complex<int16_t> x(re, im);
                int16_t joint, apart;
                VecMagnitudeScaled_CI16(&x, &joint, 1, scale);
                VecMagnitudeScaled_I16(&re, &im, &apart, 1, scale);
                const long double exact = std::sqrt((long double)re * re + (long double)im * im);
                ASSERT_EQ(joint, Slow<int16_t>(exact, scale)) << re << " " << im << " " << scale;
                ASSERT_EQ(apart, joint);
            }
    const Complex<int32_t> wide[] = {{INT32_MAX, INT32_MAX}, {INT32_MIN, INT32_MIN}, {5, 0}};
    int32_t magnitudes[3];
    const uint32_t mode = FpuSetMxcsrRounding(0x6000);
    VecMagnitudeScaled_CI32(wide, magnitudes, 3, 1);
    EXPECT_EQ(FpuSetMxcsrRounding(mode & kMxcsrRounding) & kMxcsrRounding, 0x6000u);
    EXPECT_TRUE(magnitudes[0] == 1518500249 && magnitudes[1] == 1518500250 && magnitudes[2] == 2);

    const float re[] = {3, -0.0f, 1e-20f, INFINITY}, im[] = {4, 0, 0, 1};
    float m[4], phases[4];
    VecMagnitude_F32(re, im, m, 4);
    EXPECT_TRUE(m[0] == 5 && m[1] == 0 && m[2] == 1e-20f && m[3] == INFINITY);
    VecPhase_F32(re, im, phases, 4);
    EXPECT_NEAR(phases[0], std::atan2(4, 3), 1e-6);
    EXPECT_TRUE(phases[1] == 0 && phases[2] == 0 && phases[3] == 0);

    const Complex<int16_t> shorts[] = {{3, -4}, {-32768, -32768}};
    VecMagnitude_CI16F32(shorts, m, 2);
    EXPECT_EQ(m[0], 5);
    EXPECT_NEAR(m[1], 46340.95, 0.01);
    Complex<double> joint[] = {{3, 4}, {1e200, 0}};
    VecMagnitude_C64(joint, &joint->re, 2);
    EXPECT_TRUE(joint->re == 5 && joint->im == kInfinity);
    double apart[2][2] = {{3, kInfinity}, {-4, kNan}};
    VecMagnitude_F64(apart[0], apart[1], apart[1], 2);
    EXPECT_TRUE(apart[1][0] == 5 && std::isnan(apart[1][1]));
}

TEST(Conversions, RoundLimitAndForgetNans) {
    const double values[] = {2.5,  3.5,   -2.5,    -0.5,      2.9,        127.5, 254.5,
                             1e10, -1e10, 65535.5, kInfinity, -kInfinity, 0.75,  0};
    auto check = [&]<class Real, class Int>(void (*convert)(const Real*, Int*, int32_t, int32_t, int32_t)) {
        for (int scale : {INT32_MIN, -128, -15, -3, 0, 1, 4, 150, INT32_MAX})
            for (double value : values)
                for (int mode : {0, 1, 7}) {
                    const Real x[] = {1, Real(value), Real(kNan)};
                    Int y[3];
                    convert(x, y, 3, mode, scale);
                    long double scaled = std::ldexp((long double)x[1], -std::clamp(scale, -200, 200));
                    if (mode == 0) scaled = std::trunc(scaled);
                    ASSERT_EQ(y[1], Slow<Int>(scaled, 0)) << value << " " << mode << " " << scale;
                    ASSERT_EQ(y[2], 0);
                }
    };
    check(+VecConvert_F32I8);
    check(+VecConvert_F32U8);
    check(+VecConvert_F32I16);
    check(+VecConvert_F32U16);
    check(+VecConvert_F32I32);
    check(+VecConvert_F64I32);
}

TEST(Conversions, WidenTheEndsOfEachRange) {
    auto check = []<class From, class To>(void (*convert)(const From*, To*, int32_t), double low,
                                          double high) {
        const From ends[] = {std::numeric_limits<From>::min(), std::numeric_limits<From>::max()};
        To found[2];
        convert(ends, found, 2);
        EXPECT_TRUE(found[0] == low && found[1] == high) << high;
    };
    check(+VecConvert_U8F32, 0, 255);
    check(+VecConvert_I8F32, -128, 127);
    check(+VecConvert_U16F32, 0, 65535);
    check(+VecConvert_I32F64, -2147483648.0, 2147483647);
}

TEST(Fills, TakeTheirValueFromAnywhere) {
    Placed<int16_t> shorts(7, 1, [](int i) { return int16_t(i); });
    EXPECT_EQ(VecSet_I16(shorts.data() + 3, shorts.data(), 7), shorts.data());
    Placed<Complex<double>> pairs(7, 8, [](int i) { return Complex<double>(i, -i); });
    EXPECT_EQ(VecSet_C64(pairs.data() + 3, pairs.data(), 7), pairs.data());
    for (int i = 0; i < 7; ++i) EXPECT_TRUE(shorts[i] == 3 && pairs[i].re == 3 && pairs[i].im == -3);
    EXPECT_TRUE(shorts.intact() && pairs.intact());
}

TEST(Conversions, GiveCallersTheirRoundingBack) {
    const float x[] = {2.5f, float(kNan)};
    int16_t y[2];
    const uint32_t mode = FpuGetMxcsr(), upwards = (mode & ~0x607Fu) | 0x4040;  // flushing tiny operands, too
    FpuLoadMxcsr(upwards);
    VecConvert_F32I16(x, y, 2, 1, 0);
    const uint32_t after = FpuGetMxcsr();
    FpuLoadMxcsr(mode);
    EXPECT_EQ(after, upwards & ~0x40u);
    EXPECT_TRUE(y[0] == 2 && y[1] == 0);
}

TEST(Conversions, HalfPrecision) {
    struct {
        float x;
        int nearest, cut;
    } cases[] = {{1, 0x3C00, 0x3C00},
                 {-2, 0xC000, 0xC000},
                 {0.1f, 0x2E66, 0x2E66},
                 {1 + 3 * 0x1p-11f, 0x3C02, 0x3C01},
                 {65519, 0x7BFF, 0x7BFF},
                 {65520, 0x7C00, 0x7BFF},
                 {-65536, 0xFC00, 0xFBFF},
                 {INFINITY, 0x7C00, 0x7C00},
                 {0x1p-24f, 1, 1},
                 {0x1p-25f, 0, 0},
                 {1.5f * 0x1p-24f, 2, 1},
                 {-0.0f, 0x8000, 0x8000},
                 {float(kNan), 0x7FFF, 0x7E00}};
    for (auto& c : cases) {
        uint16_t half;
        VecConvert_F32F16(&c.x, &half, 1, 1);
        EXPECT_EQ(half, c.nearest) << c.x;
        VecConvert_F32F16(&c.x, &half, 1, 0);
        EXPECT_EQ(half, c.cut) << c.x;
    }
    // Every half survives the way to single precision and back, NaNs as NaNs.
    for (int bits = 0; bits < 65536; ++bits) {
        const uint16_t half = uint16_t(bits);
        float x;
        uint16_t back;
        int16_t whole;
        VecConvert_F16F32(&half, &x, 1);
        VecConvert_F32F16(&x, &back, 1, 1);
        ASSERT_TRUE(back == half || std::isnan(x));
        for (int scale : {-20, -1, 0, 1, 16, 17}) {
            VecConvert_F16I16(&half, &whole, 1, 1, scale);
            ASSERT_EQ(whole, std::isnan(x) ? 0 : Slow<int16_t>(x, scale)) << bits << " " << scale;
        }
    }
    const int16_t integers[] = {2051, 32767, -32768};
    uint16_t halves[3];
    VecConvert_I16F16(integers, halves, 3, 0);
    EXPECT_TRUE(halves[0] == 0x6801 && halves[1] == 0x77FF && halves[2] == 0xF800);
}

/// Whole numbers, whose sums are exact however they are grouped.
template <class T>
T Whole(int i) {
    return T(i * 7 % 11 - 5);
}
template <class T>
Complex<T> WholePair(int i) {
    return {Whole<T>(i), Whole<T>(i + 3)};
}

TEST(DotProducts, EqualTheSumsOfProducts) {
    for (int len : {1, 2, 5, 6, 7, 11, 12, 13, 24, 40})
        for (int offset : {0, 4, 8, 1}) {
            int64_t rr = 0;
            Complex<int64_t> rc = 0, cc = 0;
            for (int i = 0; i < len; ++i) {
                rr += Whole<int64_t>(i) * Whole<int64_t>(i);
                rc = rc + Whole<int64_t>(i) * WholePair<int64_t>(i);
                cc = cc + WholePair<int64_t>(i) * WholePair<int64_t>(i);
            }
            auto same = [](auto sum, auto expected) {
                if constexpr (std::is_arithmetic_v<decltype(sum)>)
                    return sum == decltype(sum)(expected);
                else
                    return sum.re == decltype(sum.re)(expected.re) && sum.im == decltype(sum.im)(expected.im);
            };
            auto check = [&]<class A, class B, class R>(void (*dot)(const A*, const B*, int64_t, R*),
                                                        A (*a)(int), B (*b)(int), auto expected) {
                Placed<A> x(len, offset, a);
                Placed<B> y(len, 8, b);
                R result;
                dot(x.data(), y.data(), len, &result);
                EXPECT_TRUE(same(result, expected)) << len << " from " << offset;
            };
            check(+VecDotProduct_F32F32F64, Whole<float>, Whole<float>, rr);
            check(+VecDotProduct_F64F64F64, Whole<double>, Whole<double>, rr);
            check(+VecDotProduct_I16I16I64, Whole<int16_t>, Whole<int16_t>, rr);
            check(+VecDotProduct_F32C32C64, Whole<float>, WholePair<float>, rc);
            check(+VecDotProduct_F32C32C32, Whole<float>, WholePair<float>, rc);
            check(+VecDotProduct_F64C64C64, Whole<double>, WholePair<double>, rc);
            check(+VecDotProduct_I16CI16CI64, Whole<int16_t>, WholePair<int16_t>, rc);
            check(+VecDotProduct_C32C32C64, WholePair<float>, WholePair<float>, cc);
            check(+VecDotProduct_C32C32C32, WholePair<float>, WholePair<float>, cc);
            check(+VecDotProduct_C64C64C64, WholePair<double>, WholePair<double>, cc);
            check(+VecDotProduct_CI16CI16CI64, WholePair<int16_t>, WholePair<int16_t>, cc);

            const double three = 3;
            Placed<int32_t> x(len, offset, Whole<int32_t>);
            Placed<int16_t> narrow(len, offset, Whole<int16_t>);
            Placed<Complex<int32_t>> z(len, offset, WholePair<int32_t>);
            int32_t sum;
            Complex<int32_t> pair;
            VecDotProductScaled_I32I32I32(x.data(), x.data(), len, &sum, &three);
            EXPECT_EQ(sum, 3 * rr);
            VecDotProductScaled_I16I32I32(narrow.data(), x.data(), len, &sum, &three);
            EXPECT_EQ(sum, 3 * rr);
            VecDotProductScaled_I32CI32CI32(x.data(), z.data(), len, &pair, &three);
            EXPECT_TRUE(pair.re == 3 * rc.re && pair.im == 3 * rc.im);
            VecDotProductScaled_CI32CI32CI32(z.data(), z.data(), len, &pair, &three);
            EXPECT_TRUE(pair.re == 3 * cc.re && pair.im == 3 * cc.im);
        }
}

TEST(DotProducts, ScaledSumsRoundAndLimit) {
    struct {
        int32_t a, b;
        double multiplier;
        int32_t result;
    } cases[] = {{5, 1, 0.5, 2},
                 {7, 1, 0.5, 4},
                 {-5, 1, 0.5, -2},
                 {65536, 65536, 1, INT32_MAX},
                 {65536, -65536, 1, INT32_MIN},
                 {0, 1, kInfinity, INT32_MIN},
                 {1, 1, kInfinity, INT32_MAX}};
    const uint32_t mode = FpuSetMxcsrRounding(0x6000);
    for (auto& c : cases) {
        int32_t result;
        VecDotProductScaled_I32I32I32(&c.a, &c.b, 1, &result, &c.multiplier);
        EXPECT_EQ(result, c.result);
    }
    FpuSetMxcsrRounding(mode & kMxcsrRounding);
}

TEST(WindowKernels, WeighBothEnds) {
    constexpr int kMost = 41;
    for (int len : {2, 4, 5, 7, 16, 40, kMost}) {
        const double angle = 2 * M_PI / (len - 1), first = 0.5 * std::cos(angle), twice = 2 * std::cos(angle);
        const float step = float(2.0 / (len - 1)), alpha = -0.16f;
        std::vector<float> ones(2 * kMost, 1), y(2 * kMost, 1);
        auto expect = [&](int parts, auto weight) {
            for (int i = 0; i < len * parts; ++i)
                ASSERT_NEAR(y[i], weight(double(i / parts) / (len - 1)), 2e-6) << len << " " << i;
        };
        auto bartlett = [](double x) { return 1 - std::fabs(2 * x - 1); };
        auto hann = [](double x) { return 0.5 - 0.5 * std::cos(2 * M_PI * x); };
        auto blackman = [](double x) {
            return 0.42 - 0.5 * std::cos(2 * M_PI * x) + 0.08 * std::cos(4 * M_PI * x);
        };
        float *end1 = &y[len - 1], *end2 = &y[2 * (len - 1)], *from = ones.data();
        WinBartlettOutOfPlace_F32(from, from + len - 1, y.data(), end1, len, &step);
        expect(1, bartlett);
        WinBartlettOutOfPlace_C32(from, from + 2 * (len - 1), y.data(), end2, len, &step);
        expect(2, bartlett);
        WinHannOutOfPlace_C32(from, from + 2 * (len - 1), y.data(), end2, len, &first, &twice);
        expect(2, hann);
        y = ones;
        WinBartlettInPlace_C32(y.data(), end2, len / 2, &step);
        expect(2, bartlett);
        y = ones;
        WinBlackmanInPlace_C32(y.data(), end2, &alpha, len / 2, &first, &twice);
        expect(2, blackman);
        y = ones;
        WinBlackmanOutOfPlace_F32(from, from + len - 1, y.data(), end1, &alpha, len / 2, &first, &twice);
        expect(1, blackman);
        y = ones;
        EXPECT_EQ(WinBlackmanParam_F32(y.data(), len, 0), len < 3 ? DspTooShort : DspOk);
        if (len >= 3) expect(1, hann);
    }
    // Weights are running sums in single precision.
    const float step = float(2.0 / 39);
    std::vector<float> x(40, 1);
    WinBartlettOutOfPlace_F32(x.data(), &x[39], x.data(), &x[39], 40, &step);
    EXPECT_EQ(x[9], 0.46153849363327026f);
}

TEST(PixelRows, FillCopyAndMask) {
    std::vector<uint8_t> row(60), from(60), expected(60);
    for (int i = 0; i < 60; ++i) from[i] = uint8_t(i + 1);
    const uint8_t mask[] = {0, 1, 0x80, 0, 255};
    PixSetRow_U16C3(from.data(), row.data(), 18, 0);
    for (int i = 0; i < 60; ++i) ASSERT_EQ(row[i], i < 18 ? i % 6 + 1 : 0);
    PixSetMaskedRow_U32C3(from.data(), row.data(), 5, mask);
    for (int i = 0; i < 60; ++i) ASSERT_EQ(row[i], mask[i / 12] ? i % 12 + 1 : i < 18 ? i % 6 + 1 : 0);
    PixCopyMaskedRow_U8C3(from.data(), row.data(), 5, mask);
    for (int i = 0; i < 15; ++i) ASSERT_EQ(row[i], mask[i / 3] ? i + 1 : i % 6 + 1);
    std::fill(row.begin(), row.end(), uint8_t(0));
    PixCopyRowFirst3_U8C4(from.data(), row.data(), 20);
    PixCopyChannel_C1C4(from.data() + 40, row.data() + 3, 4);
    for (int i = 0; i < 20; ++i) ASSERT_EQ(row[i], i % 4 < 3 ? i + 1 : i < 16 ? 41 + i / 4 : 0);
    PixCopyChannel_C4C1(from.data() + 2, row.data(), 5);
    for (int i = 0; i < 6; ++i) ASSERT_EQ(row[i], i < 5 ? 4 * i + 3 : 6);
    PixCopyRow_U8(from.data(), row.data(), 60, 1);
    EXPECT_EQ(row, from);
    const uint16_t samples[] = {301, 302, 303, 304, 305, 306, 307, 308};
    std::vector<uint16_t> colors(12);
    PixCopyRowFirst3_U16C4(samples, colors.data(), 8);
    EXPECT_EQ(colors, (std::vector<uint16_t>{301, 302, 303, 0, 305, 306, 307, 0, 0, 0, 0, 0}));
}

TEST(PixelRows, KnowTheirPixelSizes) {
    const struct {
        int size;
        decltype(+PixSetRow_U8C1) fill;
        decltype(+PixCopyMaskedRow_U8C1) set = nullptr, copy = nullptr;
    } cases[] = {
        {1, PixSetRow_U8C1, PixSetMaskedRow_U8C1, PixCopyMaskedRow_U8C1},
        {2, PixSetRow_U16C1, PixSetMaskedRow_U16C1, PixCopyMaskedRow_U16C1},
        {3, PixSetRow_U8C3, PixSetMaskedRow_U8C3, PixCopyMaskedRow_U8C3},
        {4, nullptr, PixSetMaskedRow_U32C1, PixCopyMaskedRow_U32C1},
        {6, PixSetRow_U16C3, PixSetMaskedRow_U16C3, PixCopyMaskedRow_U16C3},
        {8, PixSetRow_U16C4},
        {12, PixSetRow_U32C3, PixSetMaskedRow_U32C3, PixCopyMaskedRow_U32C3},
        {16, PixSetRow_U32C4},
    };
    const uint8_t mask[] = {0, 1, 0x80, 0, 255};
    Placed<uint8_t> from(80, 0, [](int i) { return uint8_t(i + 1); });
    for (const auto& c : cases) {
        const auto expect = [&](auto kernel, int length, auto last, auto byte) {
            if (!kernel) return;
            Placed<uint8_t> row(5 * c.size, 1, [](int) { return uint8_t(0); });
            kernel(from.data(), row.data(), length, last);
            for (int i = 0; i < 5 * c.size; ++i) ASSERT_EQ(row[i], byte(i)) << c.size;
            EXPECT_TRUE(row.intact()) << c.size;
        };
        expect(c.fill, 5 * c.size, 0, [&](int i) { return i % c.size + 1; });
        expect(c.set, 5, mask, [&](int i) { return mask[i / c.size] ? i % c.size + 1 : 0; });
        expect(c.copy, 5, mask, [&](int i) { return mask[i / c.size] ? i + 1 : 0; });
    }
}

TEST(SectionBlocks, ContinueARecursion) {
    const double b[] = {4, 2, 1}, table[] = {1, 2, 3, 5, 1, 1, 2, 3};  // y[i] = w + y[i-1] + y[i-2]
    auto check = [&]<class Sample>(void (*forward)(const Sample*, double*, int64_t, const double*), auto back,
                                   double scale) {
        for (int count : {1, 3, 4, 8, 11}) {
            std::vector<double> w(count), y(count + 2, 1.0);
            std::vector<Sample> x(count + 2), dst(count + 2);
            for (int i = 0; i < count + 2; ++i) x[i] = Sample(i);
            forward(x.data(), w.data(), count, b);
            if constexpr (std::is_integral_v<Sample>)
                back(w.data(), y.data(), count, table, dst.data(), -std::ilogb(scale));
            else if constexpr (std::is_same_v<Sample, float>)
                back(w.data(), y.data(), count, table, dst.data());
            else
                back(w.data(), y.data(), count, table);
            for (int i = 2; i < count + 2; ++i) {
                ASSERT_EQ(w[i - 2], 4 * x[i] + 2 * x[i - 1] + x[i - 2]);
                ASSERT_EQ(y[i], w[i - 2] + y[i - 1] + y[i - 2]);
                ASSERT_EQ(dst[i], y[i] * scale);
            }
        }
    };
    check(+IirFeedForwardBiquad64_F64, IirFeedbackBiquad64_F64, 0);  // has no destination of its own
    check(+IirFeedForwardBiquad64_F32, IirFeedbackBiquad64_F32, 1);
    check(+IirFeedForwardBiquad64_I16, IirFeedbackBiquad64_I16, 1);
    check(+IirFeedForwardBiquad64_I32, IirFeedbackBiquad64_I32, 256);
}

TEST(SectionBlocks, GroupTheirSumsByPlaceAndAddress) {
    constexpr double kBig = 0x1p53;  // takes no single 1, but their sum
    const double ones[] = {1, 1, 1}, table[] = {1, 2, 3, 5, 1, 1, 2, 3};
    for (int offset : {0, 8, 1}) {
        Placed<double> x(11, offset, [](int i) { return i % 8 ? 1 : kBig; });
        double w[9];
        IirFeedForwardBiquad64_F64(x.data(), w, 9, ones);
        EXPECT_EQ(w[0], offset == 0 ? kBig + 2 : kBig);
        EXPECT_EQ(w[8], kBig);
    }
    // Four outputs in a step, which end with 1 and 1 - kBig, then a single one.
    const double sums[] = {0, 0, 1, -kBig, kBig};
    double y[7] = {};
    IirFeedbackBiquad64_F64(sums, y, 5, table);
    EXPECT_TRUE(y[4] == 1 && y[5] == 1 - kBig && y[6] == 1) << y[6];
    IirFeedback(sums, y, 5, table, 2);
    EXPECT_EQ(y[6], 2);
}

TEST(Absolutes, LimitTheLowestInteger) {
    int16_t x[] = {-32768, -32767, 5};
    VecAbs_I16(x, x, 3);
    EXPECT_TRUE(x[0] == 32767 && x[1] == 32767 && x[2] == 5);
    int32_t lowest = INT32_MIN;
    VecAbs_I32(&lowest, &lowest, 1);
    EXPECT_EQ(lowest, INT32_MAX);
    double reals[] = {-0.0, -kNan, -kInfinity};
    VecAbs_F64(reals, reals, 3);
    EXPECT_TRUE(!std::signbit(reals[0]) && !std::signbit(reals[1]) && reals[2] == kInfinity);
}

TEST(Probes, ControlWordsTravelThroughThePortableLayout) {
    const uint16_t control = FpuGetX87Control();
    const uint32_t before = FpuControlPortable(0, 0);
    const uint32_t after = FpuControlPortable(0x100 | FpuPrecision24, FpuRounding | FpuPrecision);
    EXPECT_EQ(after, (before & ~(FpuRounding | FpuPrecision)) | 0x100 | FpuPrecision24);
    EXPECT_EQ(FpuGetX87Control() & 0xF00, 0x400);
    FpuLoadX87Control(control);
    EXPECT_EQ(FpuControlPortable(0, 0), before);

    const uint32_t mode = FpuSetMxcsrRounding(0x2000);
    EXPECT_EQ(FpuGetMxcsr() & kMxcsrRounding, 0x2000u);
    FpuResetMxcsr();
    EXPECT_EQ(FpuGetMxcsr(), 0x1F80u);
    FpuLoadMxcsr(mode);

    CpuInfo info;
    CpuGetInfo(&info);
    EXPECT_TRUE(info.hasSse2 && info.hasLongMode && info.coresPerPackage >= 1);
    EXPECT_TRUE(CpuHasTsc() && CpuHasDenormalsAreZero());
}

TEST(Probes, ChangeMaskedBitsAndClearFlags) {
    const uint16_t control = FpuSetX87ControlMasked(0xFFFF, 0xC00);
    EXPECT_EQ(FpuSetX87ControlIfChanged(control & 0xC00, 0xC00), control | 0xC00);
    EXPECT_EQ(FpuGetX87Control(), control);

    FpuGetClearX87Status();
    volatile long double zero = 0;
    zero = 1 / zero;
    EXPECT_EQ(FpuStatusPortable(), FpuZeroDivide);
    EXPECT_EQ(FpuClearStatusPortable(), FpuZeroDivide);
    EXPECT_EQ(FpuStatusPortable(), 0u);
}

}  // namespace
