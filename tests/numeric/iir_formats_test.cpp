// Filters of every precision on samples of every type.
#include <cmath>
#include <complex>

#include "levels.h"
#include "make_iir_state.h"
#include "numeric/iir/block_complex.h"
#include "numeric/iir/process.h"

namespace {

using Exact = std::complex<double>;

Exact ToExact(double x) {
    return x;
}
template <class T>
Exact ToExact(Complex<T> x) {
    return {double(x.re), double(x.im)};
}
template <class Value>
Value From(Exact x) {
    if constexpr (std::is_arithmetic_v<Value>)
        return Value(x.real());
    else
        return Value(decltype(Value::re)(x.real()), decltype(Value::re)(x.imag()));
}

/// The difference equation; `b` and `a` are coefficients from b0 and a1 on.
std::vector<Exact> SlowFilter(const std::vector<Exact>& b, const std::vector<Exact>& a,
                              const std::vector<Exact>& x) {
    std::vector<Exact> y(x.size());
    for (size_t n = 0; n < x.size(); ++n) {
        for (size_t k = 0; k < b.size() && k <= n; ++k) y[n] += b[k] * x[n - k];
        for (size_t k = 1; k <= a.size() && k <= n; ++k) y[n] -= a[k - 1] * y[n - k];
    }
    return y;
}

template <class V, class S>
struct Format {
    using Value = V;
    using Sample = S;
};
template <class Format>
class IirFormats : public testing::Test {
protected:
    using Value = typename Format::Value;
    using Sample = typename Format::Sample;
    static constexpr bool kComplex = !std::is_arithmetic_v<Value>;
    static constexpr int kLength = 1500;

    // Stable coefficients; complex filters turn the signal.
    static std::vector<Exact> Coefficients(int count, double base) {
        std::vector<Exact> c(count);
        for (int k = 0; k < count; ++k)
            c[k] = std::polar(std::pow(base, k), kComplex ? 0.7 * k + 0.2 : 0) * (k % 2 ? -1.0 : 1.0);
        return c;
    }

    std::vector<Sample> Input() {
        std::mt19937 random(3);
        std::vector<Sample> x(kLength);
        auto value = [&] { return (random() / double(random.max()) - 0.5) * 20000; };
        for (Sample& sample : x) sample = From<Sample>({value(), value()});
        return x;
    }

    void Expect(const std::vector<Exact>& expected, const std::vector<Sample>& found, double scale) {
        constexpr bool single = std::is_same_v<Value, float> || std::is_same_v<Value, Complex<float>>;
        const double error = 0.51 + (single ? 0.05 : 0);  // whole numbers are rounded
        for (int i = 0; i < kLength; ++i) {
            Exact difference = expected[i] * scale - ToExact(found[i]);
            ASSERT_LE(std::fabs(difference.real()), error) << i;
            ASSERT_LE(std::fabs(difference.imag()), error) << i;
        }
    }
};
using Formats =
    testing::Types<Format<double, double>, Format<double, int32_t>, Format<double, int16_t>,
                   Format<float, int16_t>, Format<Complex<double>, Complex<double>>,
                   Format<Complex<double>, Complex<float>>, Format<Complex<double>, Complex<int32_t>>,
                   Format<Complex<double>, Complex<int16_t>>, Format<Complex<float>, Complex<float>>,
                   Format<Complex<float>, Complex<int16_t>>>;
TYPED_TEST_SUITE(IirFormats, Formats);

TYPED_TEST(IirFormats, DirectFormsFollowTheDifferenceEquation) {
    using Value = typename TypeParam::Value;
    using Sample = typename TypeParam::Sample;
    const std::vector<Sample> input = this->Input();
    std::vector<Exact> x;
    for (Sample sample : input) x.push_back(ToExact(sample));
    for (int order : {0, 1, 2, 3, 4, 5, 6, 7, 9, 12})
        for (int block : {4 * order + 2, 301, 1500}) {
            SCOPED_TRACE("order " + std::to_string(order) + ", blocks of " + std::to_string(block));
            const auto b = this->Coefficients(order + 1, 0.5), feedback = this->Coefficients(order + 1, 0.45);
            const std::vector<Exact> a(feedback.begin() + 1, feedback.end());
            MadeFilter<Value> made(IirComplexDirect, 0, order);
            made.Tune(b, a, [](Exact c) { return From<Value>(c); });

            constexpr bool whole = std::is_integral_v<Sample> || std::is_same_v<Sample, Complex<int16_t>> ||
                                   std::is_same_v<Sample, Complex<int32_t>>;
            std::vector<Sample> signal = input;
            for (int at = 0; at < this->kLength; at += block)
                IirProcess(signal.data() + at, signal.data() + at, std::min(block, this->kLength - at),
                           made.filter, IirOutput<Sample>(1));
            this->Expect(SlowFilter(b, a, x), signal, whole ? 0.5 : 1);
        }
}

TYPED_TEST(IirFormats, CascadesRunAtOnceAndSampleBySample) {
    using Value = typename TypeParam::Value;
    using Sample = typename TypeParam::Sample;
    const auto b = this->Coefficients(3, 0.5), feedback = this->Coefficients(3, 0.45);
    const std::vector<Exact> a(feedback.begin() + 1, feedback.end());
    for (int sections : {1, 4, 5}) {
        std::vector<Value> coefs, delay(2 * sections, Value(0));
        std::vector<Exact> expected;
        std::vector<Sample> signal = this->Input();
        for (Sample sample : signal) expected.push_back(ToExact(sample));
        for (int s = 0; s < sections; ++s) {
            for (Exact c : {b[0], b[1], b[2], a[0], a[1]}) coefs.push_back(From<Value>(c));
            expected = SlowFilter(b, a, expected);
        }
        std::vector<Value> table(kSectionWeights * sections);
        for (int s = 0; s < sections; ++s) IirDirectWeights(&coefs[3], 2, &table[kSectionWeights * s]);
        for (int level : {0, 1}) {
            std::vector<Value> ownDelay = delay;
            IirFilter<Value> filter{{IirComplexCascade, level},
                                    sections,
                                    0,
                                    coefs.data(),
                                    ownDelay.data(),
                                    coefs.data(),
                                    table.data()};
            std::vector<Sample> atOnce = signal;
            IirProcess(atOnce.data(), atOnce.data(), this->kLength, filter, IirOutput<Sample>());
            this->Expect(expected, atOnce, 1);
        }

        for (Sample& sample : signal)
            IirOutput<Sample>()(&sample, IirOneBiquad(Value(sample), coefs.data(), delay.data(), sections));
        this->Expect(expected, signal, 1);
    }
}

using SixteenBits = IirFormats<Format<float, int16_t>>;
TEST_F(SixteenBits, CascadesRunInBlocks) {
    AtEveryLevel([&] {
        const float taps[] = {1, 0.5f, 0.25f, 2, -1, 0.5f, 0.5f, -0.25f, 0, 1, 0.3f, 0.2f};
        std::vector<int16_t> signal = Input();
        const std::vector<Exact> first =
            SlowFilter({0.5, 0.25, 0.125}, {-0.5, 0.25}, {signal.begin(), signal.end()});
        IirState* state;
        ASSERT_EQ(IirInitAllocBiquad32(&state, taps, 2, nullptr), DspOk);
        for (int16_t* next = signal.data(); int count : {9, 1100, 3, 388}) {
            IirProcess(next, next, count, *static_cast<IirFilter<float>*>(state), IirOutput<int16_t>(-1));
            next += count;
        }
        IirFreeState32(state);
        Expect(SlowFilter({0.5, -0.25}, {0.3, 0.2}, first), signal, 2);
    });
}

TEST(IirOutput, ScalesRoundsAndLimits) {
    const double infinity = INFINITY, nan = NAN;
    struct {
        double y;
        int scaleFactor, wide, single;  // double and single precision
    } cases[] = {
        {5, 1, 2, 2},
        {7, 1, 4, 4},
        {-3, 1, -2, -2},
        {1000, -2, 4000, 4000},
        {32767.5, 0, 32767, 32767},
        {3e9, 0, 32767, 32767},
        {-3e9, 0, -32768, -32768},
        {infinity, 0, 32767, 32767},
        {-infinity, 0, -32768, -32768},
        {nan, 0, 32767, -32768},
    };
    for (auto& c : cases) {
        int16_t sample;
        IirOutput<int16_t> output(c.scaleFactor);
        output(&sample, c.y);
        EXPECT_EQ(sample, c.wide) << c.y;
        output(&sample, float(c.y));
        EXPECT_EQ(sample, c.single) << c.y;
    }
    int32_t sample;
    IirOutput<int32_t>()(&sample, 2147483647.4);
    EXPECT_EQ(sample, INT32_MAX);
}

}  // namespace
