#include <gtest/gtest.h>

#include "../plugin/test_plugin.h"
#include "hosts/vst2/adapter.h"

using vst2::HostOperation;
using vst2::Operation;

namespace {

TestPlugin* created;
std::unique_ptr<RAudioPlugin> CreateTestPlugin() {
    auto plugin = std::make_unique<TestPlugin>();
    plugin->receivesMIDI = plugin->sendsMIDI = true;
    created = plugin.get();
    return plugin;
}

struct HostSide {
    vst2::TimeInfo time{};
    intptr_t version = 2400;
    std::vector<std::array<uint8_t, 3>> midi;
    std::vector<std::pair<int, float>> automation;
} host;

intptr_t HostCallback(vst2::Effect* effect, int32_t operation, int32_t index, intptr_t, void* pointer,
                      float option) {
    switch (static_cast<HostOperation>(operation)) {
        case HostOperation::Version:
            return host.version;
        case HostOperation::GetTime:
            return reinterpret_cast<intptr_t>(&host.time);
        case HostOperation::Automate:
            host.automation.push_back({index, option});
            effect->setParameter(effect, index, 0.123f);  // some hosts send it straight back
            effect->setParameter(effect, 1 - index, 1);
            return 0;
        case HostOperation::ProcessEvents: {
            auto* events = static_cast<vst2::EventList*>(pointer);
            for (int i = 0; i < events->count; i++) {
                const uint8_t* bytes = static_cast<vst2::MidiEvent*>(events->events[i])->bytes;
                host.midi.push_back({bytes[0], bytes[1], bytes[2]});
            }
            return 1;
        }
        default:
            return 0;
    }
}

struct Vst2Adapter : testing::Test {
    Vst2Adapter() {
        host = {};
        effect = RAudioPluginVSTAdapter::Create(HostCallback, CreateTestPlugin);
    }
    ~Vst2Adapter() override { Ask(Operation::Close); }
    intptr_t Ask(Operation operation, int index = 0, intptr_t value = 0, void* pointer = nullptr,
                 float option = 0) {
        return effect->dispatcher(effect, static_cast<int32_t>(operation), index, value, pointer, option);
    }
    vst2::Effect* effect;
};

}  // namespace

TEST_F(Vst2Adapter, PlacesTheHostsChannelsAndSurvivesMissingOnes) {
    ASSERT_EQ(effect->inputCount, 4);
    ASSERT_EQ(effect->outputCount, 2);
    effect->setParameter(effect, 1, 1);  // lets the side-chain through
    float main[64] = {}, side[64], left[64], right[64];
    std::fill_n(side, 64, 0.5f);
    float *in[] = {main, main, side, side}, *out[] = {left, right};
    effect->processReplacing(effect, in, out, 64);
    EXPECT_NEAR(left[63], 0.5f, 1e-6);
    EXPECT_NEAR(right[63], 0.5f, 1e-6);
    effect->process(effect, in, out, 64);
    EXPECT_NEAR(left[63], 1, 1e-6);
    float* missing[] = {nullptr, nullptr, nullptr, nullptr};
    effect->processReplacing(effect, missing, out, 64);
    effect->processReplacing(effect, nullptr, out, 64);
    EXPECT_NEAR(left[63], 0, 1e-6);
}

TEST_F(Vst2Adapter, RestoresItsStateAndRefusesDamage) {
    effect->setParameter(effect, 0, 0.25f);
    void* data = nullptr;
    const intptr_t size = Ask(Operation::GetChunk, 0, 0, &data);
    ASSERT_GT(size, 0);
    std::string state(static_cast<char*>(data), size);
    for (const std::string& damaged : {std::string(), state.substr(0, size / 2), std::string(40, 'x')}) {
        effect->setParameter(effect, 0, 0.75f);
        EXPECT_EQ(Ask(Operation::SetChunk, 0, damaged.size(), const_cast<char*>(damaged.data())), 1);
        EXPECT_EQ(effect->getParameter(effect, 0), 0.75f);
    }
    Ask(Operation::SetChunk, 0, size, state.data());
    EXPECT_EQ(effect->getParameter(effect, 0), 0.25f);
}

TEST_F(Vst2Adapter, IgnoresOnlyTheEchoOfItsOwnAutomation) {
    created->SetParameter(0, 0.9, true);
    created->SendAutomation(0, 0.9);
    ASSERT_EQ(host.automation.size(), 1u);
    EXPECT_EQ(created->GetParameter(0), 0.9);
    EXPECT_EQ(created->GetParameter(1), 1) << "other parameters may move meanwhile";
}

TEST_F(Vst2Adapter, FollowsTheSongAndSendsNotes) {
    host.time = {
        .quarterNotes = 8, .tempo = 90, .barStart = 7.99, .beatsPerBar = 3, .beatUnit = 4, .flags = 0x3EC7};
    float left[16], right[16], *out[] = {left, right};
    created->SendNote(3, 2, 60, 1, true);
    effect->processReplacing(effect, nullptr, out, 16);
    EXPECT_FALSE(created->transport.playing) << "the position jumped";
    effect->processReplacing(effect, nullptr, out, 16);
    EXPECT_TRUE(created->transport.playing);
    EXPECT_EQ(created->transport.tempo, 90);
    EXPECT_EQ(created->transport.barStart, 8);
    ASSERT_EQ(host.midi.size(), 1u);
    EXPECT_EQ(host.midi[0], (std::array<uint8_t, 3>{0x92, 60, 127}));
}

TEST(Vst2AdapterCreation, GivesNothingWithoutAPlugin) {
    EXPECT_EQ(
        RAudioPluginVSTAdapter::Create(HostCallback, []() -> std::unique_ptr<RAudioPlugin> { return {}; }),
        nullptr);
}
