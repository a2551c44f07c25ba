/*
 * Drives the effect through its single entry function, with nothing but operation numbers and
 * packed arguments, as a host does. Operation 0 makes the effect and is given a callback, and
 * operation 1 ends it; all other calls have to lie between the two. What the effect reports
 * through the callback is collected in a list, which the second test counts after each change.
 */
#include <gtest/gtest.h>

#include "plugin/effects/effect_interface.h"
#include "product/effect_factory.h"
#include "product/parameters.h"

namespace {

/// A host of our framework that knows nothing but the entry function.
class EffectInterface : public testing::Test {
protected:
    template <class... Values>
    int64_t Call(int64_t operation, Values... values) {
        // The arguments live on the stack for the length of one call.
        RDispatchArguments arguments(values...);
        return BrivokelAudioEffectPluginInterface(effect, operation, &arguments);
    }
    static int64_t Hear(void* self, int64_t message, RDispatchArguments*) {
        static_cast<EffectInterface*>(self)->messages.push_back(message);
        return 0;
    }
    // The list of messages is built before this body runs, so the effect may already report
    // something while it is being made.
    EffectInterface() { effect = reinterpret_cast<void*>(Call(0, this, reinterpret_cast<void*>(&Hear))); }
    ~EffectInterface() override { Call(1); }

    // Operation 0 gets this null pointer, as there is no effect yet.
    void* effect = nullptr;
    std::vector<int64_t> messages;
};

TEST_F(EffectInterface, DrivesTheEffectByNumbers) {
    ASSERT_NE(effect, nullptr);
    EXPECT_EQ(Call(7), reinterpret_cast<int64_t>(effect));
    EXPECT_EQ(Call(105), 16384);
    // Gaps between the known numbers and numbers beyond them get -1, which can't be mistaken for
    // the 0 of success.
    for (int64_t unknown : {8, 9, 10, 14, 20, 99, 108}) EXPECT_EQ(Call(unknown), -1) << unknown;

    double rate = 48000;
    EXPECT_EQ(Call(100, 2, &rate), 0);
    const RTimeInfo time;
    std::vector<float> input(16384, 0.5f), left(16384), right(16384);
    std::array<const float*, 16> inputs;
    // All 16 pointers lead to the same constant signal, so the two outputs have to be equal.
    inputs.fill(input.data());
    float* outputs[] = {left.data(), right.data()};
    Call(101, &time, inputs.data(), outputs, 16384);
    EXPECT_GT(*std::max_element(left.begin(), left.end()), 0.4f);
    EXPECT_EQ(left, right);
}

TEST_F(EffectInterface, TellsOnceWhenOtherParametersHaveAMeaning) {
    double rate = 48000;
    Call(100, 2, &rate);
    messages.clear();
    auto& description = *reinterpret_cast<RPluginDescription*>(Call(2));
    constexpr int kType = Parameters::PlaceOf(0, Parameters::Type);
    constexpr int kResonance = Parameters::PlaceOf(0, Parameters::Resonance);
    const auto change = [&](int index, double value) {
        // The value is written straight into the description that the effect handed out, and
        // operation 4 then tells which index changed. Switches are kept behind a pointer instead.
        RPluginParameterInfo& parameter = description.parameters[index];
        if (parameter.flag)
            *parameter.flag = value != 0;
        else
            parameter.value = value;
        Call(4, index);
        // Empties the list while returning its size, so each count belongs to one change.
        return std::exchange(messages, {}).size();
    };
    EXPECT_EQ(change(kType, 78), 1u);  // a comb
    EXPECT_FALSE(description.parameters[kResonance].enabled);
    // Resonance was switched off by the type before and stays off, so there is nothing new to
    // report.
    EXPECT_EQ(change(kType, 79), 0u);
    EXPECT_EQ(change(kType, 1), 1u);
    EXPECT_TRUE(description.parameters[kResonance].enabled);
    EXPECT_EQ(change(Parameters::Sync, 1), 1u);
    EXPECT_FALSE(description.parameters[Parameters::Rate].enabled);
}

}  // namespace
