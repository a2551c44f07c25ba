#include "numeric/iir/iir.h"

#include <cmath>

#include "levels.h"

namespace {

/// The difference equation of a cascade, written down as it is.
std::vector<double> SlowCascade(const std::vector<double>& taps, std::vector<double> signal) {
    for (size_t s = 0; s < taps.size(); s += 6) {
        const double* t = &taps[s];
        std::vector<double> out(signal.size());
        auto at = [](const std::vector<double>& v, size_t n, size_t back) {
            return n < back ? 0 : v[n - back];
        };
        for (size_t n = 0; n < out.size(); ++n)
            out[n] = (t[0] * signal[n] + t[1] * at(signal, n, 1) + t[2] * at(signal, n, 2) -
                      t[4] * at(out, n, 1) - t[5] * at(out, n, 2)) /
                     t[3];
        signal = out;
    }
    return signal;
}

const std::vector<double> kSections = {1, 2,    1,   2, 1, 0.5, 0.3, -0.1, 0.2,
                                       1, -1.2, 0.5, 2, 1, 0.5, 1.5, 0.3,  0.9};

TEST(Iir, CascadesFollowTheDifferenceEquation) {
    constexpr int kLength = 2500;
    std::vector<double> noise(kLength);
    std::mt19937 random(1);
    for (double& x : noise) x = float(random() / double(random.max()) - 0.5);

    AtEveryLevel([&] {
        for (int sections : {1, 2, 3}) {
            std::vector<double> taps(kSections.begin(), kSections.begin() + 6 * sections);
            std::vector<double> expected = SlowCascade(taps, noise);
            for (int block : {1, 4, 5, 6, 13, 1030, kLength}) {
                SCOPED_TRACE(std::to_string(sections) + " sections, blocks of " + std::to_string(block));
                std::vector<char> bytes(kLength * 4 + 1);
                float* signal = reinterpret_cast<float*>(bytes.data() + 1);
                for (int i = 0; i < kLength; ++i) {
                    float x = float(noise[i]);
                    std::memcpy(signal + i, &x, 4);
                }
                IirState* state = nullptr;
                ASSERT_EQ(IirInitAllocBiquad64(&state, taps.data(), sections, nullptr), DspOk);
                for (int at = 0; at < kLength; at += block) {
                    ASSERT_EQ(IirSetTaps64(taps.data(), state), DspOk);  // keeps the filter's memory
                    IirProcess64(signal + at, signal + at, std::min(block, kLength - at), state);
                }
                IirFreeState64(state);
                for (int i = 0; i < kLength; ++i) {
                    float y;
                    std::memcpy(&y, signal + i, 4);
                    ASSERT_NEAR(y, expected[i], 1e-6) << i;
                }
            }
        }
    });
}

TEST(Iir, StartsFromTheGivenMemory) {
    const double taps[] = {1, 0, 0, 1, -0.5, 0}, delay[] = {3, 7};
    AtEveryLevel([&] {
        IirState* state = nullptr;
        ASSERT_EQ(IirInitAllocBiquad64(&state, taps, 1, delay), DspOk);
        float signal[8] = {};
        IirProcess64(signal, signal, 8, state);
        EXPECT_EQ(signal[0], 3);
        EXPECT_EQ(signal[1], 8.5f);
        EXPECT_EQ(signal[2], 4.25f);
        IirFreeState64(state);
    });
}

TEST(Iir, RefusesWhatItCannotFilter) {
    AtEveryLevel([&] {
        int unset;
        IirState* const untouched = reinterpret_cast<IirState*>(&unset);
        IirState* state = untouched;
        const double* taps = kSections.data();
        EXPECT_EQ(IirInitAllocBiquad64(&state, nullptr, 0, nullptr), DspNullPointer);
        EXPECT_EQ(IirInitAllocBiquad64(&state, taps, 0, nullptr), DspNoSections);
        EXPECT_EQ(IirInitAllocBiquad64(&state, taps, INT32_MAX, nullptr), DspNoMemory);
        EXPECT_EQ(state, untouched);
        for (int zero : {0, 3}) {
            std::vector<double> bad(kSections);
            bad[6 + zero] = -0.0;
            EXPECT_EQ(IirInitAllocBiquad64(&state, bad.data(), 2, nullptr), DspZeroDivisor);
            EXPECT_EQ(state, nullptr);
        }
        ASSERT_EQ(IirInitAllocBiquad64(&state, taps, 1, nullptr), DspOk);
        float x = 1;
        EXPECT_EQ(IirProcess64(&x, &x, 0, state), DspTooShort);
        EXPECT_EQ(IirProcess64(&x, nullptr, 0, state), DspNullPointer);
        EXPECT_EQ(IirFreeState64(state), DspOk);
    });
}

}  // namespace
