#include <cmath>
#include <map>
#include <memory>

#include "levels.h"
#include "numeric/dispatch/memory.h"
#include "numeric/fft/fft_spec.h"
#include "numeric/iir/iir.h"
#include "spectra.h"

namespace {

struct FreeSpec {
    void operator()(FftSpec* spec) const { FftFreeSpec(spec); }
};
using Spec = std::unique_ptr<FftSpec, FreeSpec>;

Spec MakeSpec(int order, int flag) {
    FftSpec* spec = nullptr;
    EXPECT_EQ(FftInitAlloc_R32(&spec, order, flag, 1), DspOk);
    return Spec(spec);
}

/// Value k of a packed spectrum of `count` samples.
Value Unpacked(const std::vector<float>& packed, int64_t k) {
    if (k == 0) return packed[0];
    if (2 * k == int64_t(packed.size())) return packed[1];
    return {packed[2 * k], packed[2 * k + 1]};
}

TEST(Fft, SmallOrdersGiveTheDefinedSums) {
    AtEveryLevel([] {
        for (int order = 0; order <= 11; ++order) {
            SCOPED_TRACE("order " + std::to_string(order));
            const int64_t count = 1 << order;
            const std::vector<float> signal = Noise(count);
            std::vector<float> data = signal;
            FftFwdInPlace_R32(data.data(), MakeSpec(order, 8).get(), nullptr);
            std::vector<Value> turns(count);
            for (int64_t i = 0; i < count; ++i) turns[i] = Turn(i, count);
            for (int64_t k = 0; k <= count / 2; ++k) {
                Value sum = 0;
                for (int64_t n = 0; n < count; ++n) sum += double(signal[n]) * turns[k * n % count];
                ASSERT_LT(std::abs(Unpacked(data, k) - sum), 2e-7 * std::sqrt(count) * (order + 1)) << k;
            }
        }
    });
}

/// A few impulses reach every part of a large transform, and their spectrum is known at once.
void CheckImpulses(int order) {
    SCOPED_TRACE("order " + std::to_string(order));
    const int64_t count = int64_t(1) << order;
    const std::pair<int64_t, float> impulses[] = {{1, 1}, {count / 3, -0.5f}, {count - 2, 0.75f}};
    std::vector<float> data(count);
    for (auto [at, height] : impulses) data[at] = height;
    const std::vector<float> signal = data;
    const Spec spec = MakeSpec(order, 2);
    FftFwdInPlace_R32(data.data(), spec.get(), nullptr);
    for (int64_t k = 0; k <= count / 2; k += 1 + k % 7 * (count >> 16)) {
        Value sum = 0;
        for (auto [at, height] : impulses) sum += double(height) * Turn(uint64_t(k) * at, count);
        ASSERT_LT(std::abs(Unpacked(data, k) - sum), 1e-6) << k;
    }
    FftInvInPlace_R32(data.data(), spec.get(), nullptr);
    for (int64_t n = 0; n < count; ++n) ASSERT_NEAR(data[n], signal[n], 1e-6) << n;
}

TEST(Fft, LargeOrdersTransformImpulses) {
    AtEveryLevel([] {
        for (int order = 12; order <= 21; ++order) CheckImpulses(order);
        if (CpuLevel == 0) CheckImpulses(24);  // rows that are cut again
    });
}

TEST(Fft, LevelsWithTheSamePassesGiveTheSameBits) {
    for (int halfOrder = 6; halfOrder <= 16; ++halfOrder) {
        std::map<std::vector<uint8_t>, std::vector<float>> spectra;
        AtEveryLevel([&] {
            if (CpuLevel == 0) return;  // rounds differently in the short passes
            SCOPED_TRACE(halfOrder);
            std::vector<float> data = Noise(2 << halfOrder);
            FftFwdInPlace_R32(data.data(), MakeSpec(halfOrder + 1, 1).get(), nullptr);
            const FftPlan plan = fftPlan(CpuLevel, halfOrder);
            const auto& other = spectra.try_emplace({plan.begin(), plan.end()}, data).first->second;
            EXPECT_EQ(data, other);
        });
    }
}

TEST(Fft, ScalesAsTheFlagSays) {
    AtEveryLevel([] {
        for (int order = 0; order <= 14; ++order) {
            const int count = 1 << order;
            const std::vector<float> signal = Noise(count);
            const double even = 1 / std::sqrt(count);
            struct {
                int flag;
                double forward, inverse;
            } cases[] = {{1, 1.0 / count, 1}, {2, 1, 1.0 / count}, {4, even, even}, {8, 1, 1}};
            double sum = 0;
            for (float x : signal) sum += x;
            for (auto [flag, forward, inverse] : cases) {
                SCOPED_TRACE("order " + std::to_string(order) + " flag " + std::to_string(flag));
                const Spec spec = MakeSpec(order, flag);
                std::vector<float> data = signal;
                FftFwdInPlace_R32(data.data(), spec.get(), nullptr);
                ASSERT_NEAR(data[0], sum * forward, 1e-4 * forward);
                FftInvInPlace_R32(data.data(), spec.get(), nullptr);
                const double factor = forward * inverse * count;
                for (int n = 0; n < count; ++n) ASSERT_NEAR(data[n], signal[n] * factor, 1e-6 * factor) << n;
            }
        }
    });
}

TEST(Fft, TheAddressesOfDataAndWorkDoNotMatter) {
    AtEveryLevel([] {
        for (int order : {3, 5, 6, 7, 10, 13, 14, 19}) {
            SCOPED_TRACE("order " + std::to_string(order));
            const int count = 1 << order;
            const Spec spec = MakeSpec(order, 4);
            int32_t bytes = -1;
            ASSERT_EQ(FftGetBufSize(spec.get(), &bytes), DspOk);
            for (int offset : {0, 4, 13}) {
                auto wave = [](int i) { return std::sin(float(i) * float(i % 100)); };
                Placed<float> plain(count, 0, wave), moved(count, offset, wave);
                Placed<uint8_t> work(bytes, offset, [](int) { return uint8_t(); });
                for (auto transform : {FftFwdInPlace_R32, FftInvInPlace_R32}) {
                    ASSERT_EQ(transform(plain.data(), spec.get(), nullptr), DspOk);
                    ASSERT_EQ(transform(moved.data(), spec.get(), work.data()), DspOk);
                    for (int i = 0; i < count; ++i) ASSERT_EQ(plain[i], moved[i]) << i;
                }
                ASSERT_TRUE(moved.intact() && work.intact());
            }
        }
    });
}

TEST(Fft, ReadsFromAnotherArray) {
    AtEveryLevel([] {
        for (int order : {1, 4, 6, 9, 14, 20}) {
            SCOPED_TRACE("order " + std::to_string(order));
            const Spec spec = MakeSpec(order, 1);
            const std::vector<float> signal = Noise(1 << order);
            std::vector<float> source = signal, result(signal.size()), inPlace = signal;
            FftFwd_R32(source.data(), result.data(), spec.get(), nullptr);
            FftFwdInPlace_R32(inPlace.data(), spec.get(), nullptr);
            ASSERT_EQ(result, inPlace);
            FftInv_R32(source.data(), result.data(), spec.get(), nullptr);
            ASSERT_EQ(source, signal);
            FftInvInPlace_R32(source.data(), spec.get(), nullptr);
            ASSERT_EQ(result, source);
        }
    });
}

TEST(Fft, RefusesWhatItCannotTransform) {
    AtEveryLevel([] {
        int unset;
        FftSpec* const untouched = reinterpret_cast<FftSpec*>(&unset);
        FftSpec* spec = untouched;
        struct {
            int order, flag;
            DspStatus expected;
        } cases[] = {{-1, 8, DspBadFftOrder}, {28, 8, DspBadFftOrder}, {31, 3, DspBadFftOrder},
                     {30, 3, DspBadFftFlag},  {4, 0, DspBadFftFlag},   {4, 16, DspBadFftFlag}};
        for (auto [order, flag, expected] : cases)
            EXPECT_EQ(FftInitAlloc_R32(&spec, order, flag, 1), expected) << order << ' ' << flag;
        EXPECT_EQ(FftInit_R32(&spec, 28, 3, 1, nullptr, nullptr), DspBadFftOrder);
        EXPECT_EQ(FftInit_R32(&spec, 4, 3, 1, nullptr, nullptr), DspNullPointer);
        EXPECT_EQ(spec, untouched);
        EXPECT_EQ(FftInitAlloc_R32(nullptr, 4, 8, 1), DspNullPointer);

        float x = 1;
        int32_t bytes = 77;
        EXPECT_EQ(FftFwdInPlace_R32(&x, nullptr, nullptr), DspNullPointer);
        EXPECT_EQ(FftInvInPlace_R32(nullptr, MakeSpec(0, 8).get(), nullptr), DspNullPointer);
        EXPECT_EQ(FftGetBufSize(MakeSpec(0, 8).get(), nullptr), DspNullPointer);

        const double taps[] = {1, 0, 0, 1, 0, 0};
        IirState* filter = nullptr;
        ASSERT_EQ(IirInitAllocBiquad64(&filter, taps, 1, nullptr), DspOk);
        FftSpec* wrong = reinterpret_cast<FftSpec*>(filter);
        EXPECT_EQ(FftFwdInPlace_R32(&x, wrong, nullptr), DspWrongRecord);
        EXPECT_EQ(FftInvInPlace_R32(&x, wrong, nullptr), DspWrongRecord);
        EXPECT_EQ(FftGetBufSize(wrong, &bytes), DspWrongRecord);
        EXPECT_EQ(FftFreeSpec(wrong), DspWrongRecord);
        EXPECT_EQ(x, 1);
        EXPECT_EQ(bytes, 77);
        IirFreeState64(filter);
    });
}

TEST(Fft, ReportsMissingMemory) {
    AtEveryLevel([] {
        const Spec made = MakeSpec(14, 8);
        const std::vector<float> signal = Noise(1 << 14);
        std::vector<float> data = signal;
        FftSpec* spec = nullptr;
        const DspMemoryFunctions functions = dspMemory;
        dspMemory.allocate = [](size_t) -> void* { return nullptr; };
        EXPECT_EQ(FftInitAlloc_R32(&spec, 14, 8, 1), DspNoMemory);
        EXPECT_EQ(FftFwdInPlace_R32(data.data(), made.get(), nullptr), DspNoMemory);
        EXPECT_EQ(FftInvInPlace_R32(data.data(), made.get(), nullptr), DspNoMemory);
        dspMemory = functions;
        EXPECT_EQ(spec, nullptr);
        EXPECT_EQ(data, signal);
    });
}

TEST(Fft, LivesInTheCallersMemory) {
    AtEveryLevel([] {
        for (int order : {0, 4, 5, 6, 7, 10, 11, 12, 14, 19}) {
            SCOPED_TRACE("order " + std::to_string(order));
            int32_t specBytes, scratchBytes, workBytes, told;
            ASSERT_EQ(FftGetSizes_R32(order, 4, 0, &specBytes, &scratchBytes, &workBytes), DspOk);
            EXPECT_EQ(scratchBytes > 0, order > 10);
            const auto dirt = [](int) { return uint8_t(0xEE); };
            Placed<uint8_t> block(specBytes, 1, dirt), scratch(scratchBytes, 1, dirt),
                work(workBytes, 1, dirt);
            FftSpec* spec;
            EXPECT_EQ(FftInit_R32(&spec, order, 4, 0, block.data(), nullptr),
                      order > 10 ? DspNullPointer : DspOk);
            ASSERT_EQ(FftInit_R32(&spec, order, 4, 0, block.data(), scratch.data()), DspOk);
            EXPECT_EQ(FftInit_R32(&spec, order, 3, 0, block.data(), nullptr), DspBadFftFlag);
            EXPECT_EQ(FftGetBufSize(spec, &told), DspWrongRecord);
            std::vector<float> data = Noise(1 << order), expected = data;

            const auto allocate = std::exchange(dspMemory.allocate, [](size_t) -> void* { return nullptr; });
            EXPECT_EQ(FftInit_R32(&spec, order, 4, 0, block.data(), scratch.data()), DspOk);
            std::fill_n(scratch.data(), scratchBytes, 0xFF);
            EXPECT_EQ(FftFwdInPlace_R32(data.data(), spec, work.data()), DspOk);
            dspMemory.allocate = allocate;

            FftFwdInPlace_R32(expected.data(), MakeSpec(order, 4).get(), nullptr);
            EXPECT_TRUE(data == expected);
            FftGetBufSize(spec, &told);
            EXPECT_EQ(told, workBytes);
            EXPECT_EQ(FftFreeSpec(spec), DspOk);
            EXPECT_EQ(FftGetBufSize(spec, &told), DspWrongRecord);
            EXPECT_TRUE(block.intact() && scratch.intact() && work.intact());
        }
        int32_t specBytes, other;
        EXPECT_EQ(FftGetSizes_R32(27, 8, 0, &specBytes, &other, &other), DspOk);
        EXPECT_GT(specBytes, 1 << 30) << "the largest size must not wrap";
    });
}

}  // namespace
