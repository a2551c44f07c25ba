#include "numeric/iir/iir.h"

#include <cmath>

#include "levels.h"
#include "make_iir_state.h"

namespace {

/// The difference equation, written down as it is. Taps are b0 to bN, then a0 to aN.
std::vector<double> SlowFilter(const std::vector<double>& taps, const std::vector<double>& x) {
    const int order = int(taps.size()) / 2 - 1;
    std::vector<double> y(x.size());
    for (int n = 0; n < int(x.size()); ++n) {
        for (int k = 0; k <= std::min(order, n); ++k) y[n] += taps[k] * x[n - k];
        for (int k = 1; k <= std::min(order, n); ++k) y[n] -= taps[order + 1 + k] * y[n - k];
        y[n] /= taps[order + 1];
    }
    return y;
}

constexpr int kLength = 2500;
std::vector<double> Noise() {
    std::vector<double> noise(kLength);
    std::mt19937 random(1);
    for (double& x : noise) x = float(random() / double(random.max()) - 0.5);
    return noise;
}

// The two engines under one name.
struct Double {
    using Value = double;
    static constexpr double kError = 1e-6;
    static constexpr IirTag kDirect = IirDirect64;
    static constexpr auto Init = IirInitAllocBiquad64;
    static constexpr auto SetTaps = IirSetTaps64;
    static constexpr auto Process = IirProcess64;
    static constexpr auto Free = IirFreeState64;
};
struct Single {
    using Value = float;
    static constexpr double kError = 3e-5;
    static constexpr IirTag kDirect = IirDirect32;
    static constexpr auto Init = IirInitAllocBiquad32;
    static constexpr auto SetTaps = IirSetTaps32;
    static constexpr auto Process = IirProcess32;
    static constexpr auto Free = IirFreeState32;
};
template <class Engine>
class Iir : public testing::Test {
protected:
    using Value = typename Engine::Value;

    static std::vector<Value> Taps(const std::vector<double>& taps) { return {taps.begin(), taps.end()}; }

    /// Filters the noise in place, at an odd address, in blocks, and compares.
    static void Expect(const std::vector<double>& expected, IirState* state, int block) {
        static const std::vector<double> noise = Noise();
        Placed<float> signal(kLength, 13, [](int i) { return float(noise[i]); });
        for (int at = 0; at < kLength; at += block)
            ASSERT_EQ(
                Engine::Process(signal.data() + at, signal.data() + at, std::min(block, kLength - at), state),
                DspOk);
        for (int i = 0; i < kLength; ++i) ASSERT_NEAR(signal[i], expected[i], Engine::kError) << i;
    }
};
using Engines = testing::Types<Double, Single>;
TYPED_TEST_SUITE(Iir, Engines);

const std::vector<double> kSections[] = {
    {1, 2, 1, 2, 1, 0.5}, {0.3, -0.1, 0.2, 1, -1.2, 0.5}, {2, 1, 0.5, 1.5, 0.3, 0.9}, {1, 0, 0, 1, 0, 0.3}};

TYPED_TEST(Iir, CascadesFollowTheDifferenceEquation) {
    AtEveryLevel([] {
        std::vector<double> taps, expected = Noise();
        for (int sections = 1; sections <= 4; ++sections) {
            taps.insert(taps.end(), kSections[sections - 1].begin(), kSections[sections - 1].end());
            expected = SlowFilter(kSections[sections - 1], expected);
            for (int block : {1, 4, 5, 6, 13, 1030, kLength}) {
                SCOPED_TRACE(std::to_string(sections) + " sections, blocks of " + std::to_string(block));
                IirState* state = nullptr;
                ASSERT_EQ(TypeParam::Init(&state, TestFixture::Taps(taps).data(), sections, nullptr), DspOk);
                TestFixture::Expect(expected, state, block);
                EXPECT_EQ(TypeParam::Free(state), DspOk);
            }
        }
    });
}

TYPED_TEST(Iir, DirectFormsFollowTheDifferenceEquation) {
    AtEveryLevel([] {
        for (int order : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 13}) {
            std::vector<double> taps(2 * order + 2);
            for (int k = 0; k <= order; ++k)
                taps[k] = std::cos(k * 1.3), taps[order + 1 + k] = 2 * std::pow(-0.45, k);
            const std::vector<double> expected = SlowFilter(taps, Noise());
            for (int block : {1, 3, 10, 4 * order + 3, kLength}) {
                SCOPED_TRACE("order " + std::to_string(order) + ", blocks of " + std::to_string(block));
                MadeFilter<typename TypeParam::Value> made(TypeParam::kDirect, 0, order);
                ASSERT_EQ(TypeParam::SetTaps(TestFixture::Taps(taps).data(), &made.filter), DspOk);
                TestFixture::Expect(expected, &made.filter, block);
            }
        }
    });
}

TYPED_TEST(Iir, NewTapsKeepTheMemory) {
    AtEveryLevel([] {
        const typename TypeParam::Value taps[] = {1, 0, 0, 1, -0.5, 0}, delay[] = {3, 7};
        IirState* state = nullptr;
        ASSERT_EQ(TypeParam::Init(&state, taps, 1, delay), DspOk);
        ASSERT_EQ(TypeParam::SetTaps(taps, state), DspOk);
        float signal[8] = {};
        TypeParam::Process(signal, signal, 8, state);
        EXPECT_EQ(signal[0], 3);
        EXPECT_EQ(signal[1], 8.5f);
        EXPECT_EQ(signal[2], 4.25f);
        TypeParam::Free(state);
    });
}

TYPED_TEST(Iir, RefusesWhatItCannotFilter) {
    AtEveryLevel([] {
        int unset;
        IirState* const untouched = reinterpret_cast<IirState*>(&unset);
        IirState* state = untouched;
        auto taps = TestFixture::Taps(kSections[0]);
        EXPECT_EQ(TypeParam::Init(&state, nullptr, 0, nullptr), DspNullPointer);
        EXPECT_EQ(TypeParam::Init(&state, taps.data(), 0, nullptr), DspNoSections);
        EXPECT_EQ(TypeParam::Init(&state, taps.data(), INT32_MAX, nullptr), DspNoMemory);
        EXPECT_EQ(state, untouched);
        ASSERT_EQ(TypeParam::Init(&state, taps.data(), 1, nullptr), DspOk);
        float x = 1;
        EXPECT_EQ(TypeParam::Process(&x, &x, 0, state), DspTooShort);
        EXPECT_EQ(TypeParam::Process(&x, nullptr, 0, state), DspNullPointer);
        EXPECT_EQ(IirFreeState13(state), DspWrongRecord);
        EXPECT_EQ(TypeParam::Free(state), DspOk);
        for (int zero : {0, 3}) {
            auto bad = taps;
            bad[zero] = -0.0f;
            EXPECT_EQ(TypeParam::Init(&state, bad.data(), 1, nullptr), DspZeroDivisor);
            EXPECT_EQ(state, nullptr);
        }
    });
}

TEST(IirInTurn, GivesTheBitsOfOneSectionAfterTheOther) {
    constexpr int kMost = 10;
    constexpr float kOffset = 1e-3f;
    const std::vector<double> noise = Noise();
    AtEveryLevel([&] {
        for (int count : {1, 2, 4, 7, kMost})
            for (int block : {5, 64, 71, 200, kLength}) {
                SCOPED_TRACE(std::to_string(count) + " sections, blocks of " + std::to_string(block));
                IirState *alone[kMost], *together[kMost];
                for (int s = 0; s < count; ++s)
                    for (IirState** states : {alone, together})
                        IirInitAllocBiquad64(&states[s], kSections[s % 3].data(), 1, nullptr);
                std::vector<float> expected(noise.begin(), noise.end()), signal = expected;
                for (int at = 0, size; at < kLength; at += size) {
                    size = std::min(block, kLength - at);
                    for (int s = 0; s < count; ++s) {
                        IirProcess64(&expected[at], &expected[at], size, alone[s]);
                        for (int i = at; i < at + size; ++i) expected[i] += kOffset;
                    }
                    IirProcessInTurn64(&signal[at], &signal[at], size, together, count, kOffset);
                }
                ASSERT_EQ(signal, expected);
                for (int s = 0; s < count; ++s) IirFreeState64(alone[s]), IirFreeState64(together[s]);
            }
    });
}

TEST(IirHistory, SectionsRememberSignalsAndAllowZeroCoefficients) {
    const std::vector<double> first = {0, 0.5, 0.25, 1, -0.5, 0.1}, second = {1, 2, 1, 2, 1, 0.5};
    const std::vector<double> noise = Noise(), expected = SlowFilter(second, SlowFilter(first, noise));
    AtEveryLevel([&] {
        MadeFilter<float> made(IirHistory32, 2, 0);
        std::vector<float> taps(first.begin(), first.end());
        taps.insert(taps.end(), second.begin(), second.end());
        ASSERT_EQ(IirSetTaps32(taps.data(), &made.filter), DspOk);
        std::vector<float> signal(noise.begin(), noise.end());
        IirProcess32(signal.data(), signal.data(), 100, &made.filter);
        IirProcess32(signal.data() + 100, signal.data() + 100, kLength - 100, &made.filter);
        for (int i = 0; i < kLength; ++i) ASSERT_NEAR(signal[i], expected[i], 1e-5);
    });
}

TEST(IirState, LivesInTheCallersMemory) {
    const auto check = [&]<class Value>(Value, auto size, auto init, auto process, auto release) {
        const Value taps[] = {1, 0, 0, 1, -0.5, 0, 0, 1, 0, 1, 0, 0}, delay[] = {3, 0};
        uint32_t bytes;
        EXPECT_EQ(size(INT32_MAX, &bytes), DspNoMemory);
        ASSERT_EQ(size(1, &bytes), DspOk);
        Placed<uint8_t> block(bytes, 1, [](int) { return uint8_t(0xEE); });
        IirState* state;
        EXPECT_EQ(init(&state, taps + 6, 1, delay, block.data()), DspZeroDivisor);
        ASSERT_EQ(init(&state, taps, 1, delay, block.data()), DspOk);
        float signal[20] = {1};
        process(signal, signal, 20, state);
        for (int i = 0; i < 20; ++i) EXPECT_EQ(signal[i], std::ldexp(4.0f, -i));
        EXPECT_EQ(release(state), DspOk);
        EXPECT_TRUE(block.intact());
    };
    AtEveryLevel([&] {
        check(0.0, IirStateSize64, IirStateInit64, IirProcess64, IirFreeState64);
        check(0.0f, IirStateSize32, IirStateInit32, IirProcess32, IirFreeState32);
    });
}

}  // namespace
