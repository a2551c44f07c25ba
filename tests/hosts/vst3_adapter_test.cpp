/*
 * Drives the VST3 adapter as a host would and compares its answers with a TestPlugin behind it.
 * The fixture makes a fresh adapter for each test, and the static pointer plugin reaches the
 * object inside, so a test can change one side and look from the other. Tests that play sound
 * agree on bus arrangements first, then fill a ProcessData and call process. The factory test
 * needs no adapter.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <thread>

#include "../plugin/test_plugin.h"
#include "allocations.h"
#include "hosts/vst3/adapter.h"
#include "hosts/vst3/factory.h"
#include "hosts/vst3/parameter_ids.h"

using namespace vst3;

// What only this interface knows; the rest is in both_interfaces_test.cpp.

namespace {

struct Vst3Adapter : testing::Test {
    Vst3Adapter() {
        adapter->initialize(nullptr);
        adapter->initialize(nullptr);
    }
    ~Vst3Adapter() override { adapter->release(); }

    // The lambda captures nothing, so the address gets out through a static. The adapter owns the
    // plug-in; this pointer is borrowed and means the newest fixture's plug-in until the adapter
    // is released.
    inline static TestPlugin* plugin;
    RAudioPluginVST3Adapter* adapter = RAudioPluginVST3Adapter::Create([]() -> std::unique_ptr<RAudioPlugin> {
        auto created = std::make_unique<TestPlugin>();
        plugin = created.get();
        // Taken here, because growth of this vector during process would count as an allocation
        // where a test watches for them.
        plugin->blocks.reserve(100);
        return created;
    });
};

}  // namespace

TEST_F(Vst3Adapter, ListsParametersUnderNumbersThatSongsKeep) {
    // Two parameters of the plug-in, then bypass, then 130 controllers: index 3 has id 10000, so
    // index 132 has 10000 + 129 = 10129.
    ASSERT_EQ(adapter->getParameterCount(), 2 + 1 + 130);
    const struct {
        int index;
        uint32_t id;
        const char16_t* title;
        int steps, flags;
    } cases[] = {{0, 0, u"Gain", 0, kCanAutomate},
                 {1, 1, u"Side-chain", 1, kCanAutomate},
                 {2, 32767, u"Bypass", 1, kCanAutomate | kIsBypass},
                 {3, 10000, u"Controller 1", 0, 0},
                 {132, 10129, u"Controller 130", 0, 0}};
    for (const auto& c : cases) {
        ParameterInfo info;
        ASSERT_EQ(adapter->getParameterInfo(c.index, &info), kOk);
        EXPECT_EQ(info.id, c.id);
        EXPECT_EQ(std::u16string(info.title), c.title);
        EXPECT_EQ(info.stepCount, c.steps);
        EXPECT_EQ(info.flags, c.flags);
    }
    plugin->bypass = true;
    EXPECT_EQ(adapter->getParamNormalized(kBypassId), 1);
    double value = 0;
    char16_t text[] = u"25%";
    adapter->getParamValueByString(0, text, &value);
    EXPECT_EQ(value, 0.25);
}

TEST_F(Vst3Adapter, NamesItsBusesAndRefusesTooManyChannels) {
    plugin->sendsMIDI = true;
    const struct {
        int media, direction, index;
        const char16_t* name;
        int type;
        uint32_t flags;
    } cases[] = {{kAudio, kInput, 0, u"Stereo In", kMain, kDefaultActive},
                 {kAudio, kInput, 1, u"Sidechain", kAuxiliary, 0},
                 {kAudio, kOutput, 0, u"Stereo Out", kMain, kDefaultActive},
                 {kEvent, kOutput, 0, u"Midi Out", kMain, kDefaultActive}};
    for (const auto& c : cases) {
        BusInfo info;
        ASSERT_EQ(adapter->getBusInfo(c.media, c.direction, c.index, &info), kOk);
        EXPECT_EQ(std::u16string(info.name), c.name);
        EXPECT_EQ(info.busType, c.type);
        EXPECT_EQ(info.flags, c.flags);
    }
    EXPECT_EQ(adapter->getBusCount(kEvent, kInput), 0);

    // 0x3F has six bits set, one for each speaker. After the refusal the input reports stereo:
    // neither the six channels nor the mono that was accepted just before.
    Arrangement six = 0x3F, mono = kMono, now = 0;
    EXPECT_EQ(adapter->setBusArrangements(&mono, 1, &mono, 1), kOk);
    EXPECT_EQ(adapter->setBusArrangements(&six, 1, &mono, 1), kFalse);
    adapter->getBusArrangement(kInput, 0, &now);
    EXPECT_EQ(now, kStereo);
}

// Hosts take unconnected speakers out of a bus, and bring all its channels nevertheless.
TEST_F(Vst3Adapter, FindsTheChannelsThatCarrySound) {
    constexpr Arrangement kRight = 2;
    // With mono agreed, 0.5 on the left reaches both sides. With only the right speaker agreed,
    // the sound is looked for in the second channel, not the first. With no speakers agreed, both
    // channels pass as they are.
    const struct {
        Arrangement input, output;
        float left, right, wantedLeft, wantedRight;
    } cases[] = {{kMono, kStereo, 0.5f, 0, 0.5f, 0.5f},
                 {kMono, kMono, 0.5f, 0, 0.5f, 0.5f},
                 {kRight, kStereo, 0, 0.5f, 0, 0.5f},
                 {kStereo, kRight, 0, 0.5f, 0, 0.5f},
                 {0, 0, 0.5f, 0.25f, 0.5f, 0.25f}};
    for (auto [input, output, left, right, wantedLeft, wantedRight] : cases) {
        SCOPED_TRACE(testing::Message() << input << " to " << output);
        adapter->setBusArrangements(&input, 1, &output, 1);
        // The outputs start at 99 and are marked silent below (3 is one bit for each channel), so
        // old contents or a mark left standing would fail the checks.
        Signal inLeft(64, left), inRight(64, right), outLeft(64, 99), outRight(64, 99);
        float *in[] = {inLeft.data(), inRight.data()}, *out[] = {outLeft.data(), outRight.data()};
        BusBuffers inputs[] = {{2, 0, in}, {2, 0, in}}, outputs{2, 3, out};
        ProcessData data{
            .frames = 64, .inputCount = 2, .outputCount = 1, .inputs = inputs, .outputs = &outputs};
        adapter->process(&data);
        EXPECT_NEAR(outLeft[63], wantedLeft, 1e-6);
        EXPECT_NEAR(outRight[63], wantedRight, 1e-6);
        EXPECT_EQ(outputs.silence, 0u);
    }
}

TEST_F(Vst3Adapter, TakesNoMemoryWithinABlock) {
    // Lives on the stack, so counting references does nothing. It offers one note in each block
    // and counts those it is given.
    struct Notes final : EventList {
        Result queryInterface(const Id*, void**) override { return kNoInterface; }
        uint32_t addRef() override { return 1; }
        uint32_t release() override { return 1; }
        int32_t getEventCount() override { return 1; }
        Result getEvent(int32_t, Event* event) override {
            *event = {.type = kNoteOn, .noteOn = {0, 64, 0, 1, 0, -1}};
            return kOk;
        }
        Result addEvent(Event*) override { return given++, kOk; }
        int given = 0;
    } notes;
    Signal sound(64);
    float* channels[] = {sound.data(), sound.data()};
    BusBuffers bus{2, 0, channels};
    ProcessData data{.frames = 64, .inputCount = 1, .outputCount = 1, .inputs = &bus, .outputs = &bus};
    data.inputEvents = data.outputEvents = &notes;
    plugin->SetUpsamplingFactor(2);
    for (Arrangement agreed : {Arrangement(0), kMono, kStereo}) {
        adapter->setBusArrangements(&agreed, 1, &agreed, 1);
        // Starts after the arrangement is agreed: setting up may allocate, the block may not.
        const AllocationWatch watch;
        plugin->SendNote(0, 0, 60, 1, true);
        adapter->process(&data);
        EXPECT_EQ(watch.Count(), 0) << agreed;
    }
    EXPECT_EQ(notes.given, 3);
}

TEST_F(Vst3Adapter, WorksOnAsManyChannelsOfASurroundBusAsAreUsed) {
    RAudioPluginVST3Adapter* surround =
        RAudioPluginVST3Adapter::Create([]() -> std::unique_ptr<RAudioPlugin> {
            auto created = std::make_unique<TestPlugin>(1, 8);
            created->channelMode = RChannelMode::Surround;
            created->gain.value = 0.5;
            created->blocks.reserve(100);
            return created;
        });
    surround->initialize(nullptr);
    constexpr Arrangement kSix = 0x3F, kFour = 0x33, kRearOfSix = 0x30, kFrontOfSix = 0x7;
    // The order matters, since one adapter goes through all rows. 0x30 has only two bits, but they
    // are the fifth and sixth speakers of the 0x3F agreed before it, so six channels are worked
    // on; 0x7 ends at the third. No speakers after an arrangement of four leaves four.
    for (const auto& [agreed, used] : {std::pair{kStereo, 2},
                                       {kFour, 4},
                                       {Arrangement(0), 4},
                                       {kSix, 6},
                                       {kRearOfSix, 6},
                                       {kFrontOfSix, 3},
                                       {kStereo, 2}}) {
        SCOPED_TRACE(agreed);
        Arrangement buses = agreed;
        surround->setBusArrangements(&buses, 1, &buses, 1);
        // The host brings all eight nevertheless.
        Signal sounds[8];
        float* channels[8];
        // Input and output share these buffers: a channel in use goes from 0.5 to 0.25 by the gain
        // of 0.5, the others must keep their 0.5.
        for (int c = 0; c < 8; c++) channels[c] = (sounds[c] = Signal(64, 0.5f)).data();
        BusBuffers bus{8, 0, channels};
        ProcessData data{.frames = 64, .inputCount = 1, .outputCount = 1, .inputs = &bus, .outputs = &bus};
        const AllocationWatch watch;
        surround->process(&data);
        EXPECT_EQ(watch.Count(), 0);
        for (int c = 0; c < 8; c++) EXPECT_NEAR(sounds[c][63], c < used ? 0.25 : 0.5, 1e-6) << c;
    }
    surround->release();
}

TEST_F(Vst3Adapter, TellsOfANewLatencyOnlyOnTheMainThread) {
    struct Host final : ComponentHandler {
        Result queryInterface(const Id*, void**) override { return kNoInterface; }
        uint32_t addRef() override { return 1; }
        uint32_t release() override { return 1; }
        Result beginEdit(uint32_t) override { return kOk; }
        Result performEdit(uint32_t, double) override { return kOk; }
        Result endEdit(uint32_t) override { return kOk; }
        Result restartComponent(int32_t flags) override { return told += flags == kLatencyChanged, kOk; }
        int told = 0;
    } host;
    adapter->setComponentHandler(&host);
    plugin->delay = 100;
    // The latency changes on another thread, and even a parameter call from there must not reach
    // the host. The join ends this before the count is read.
    std::thread([this] {
        plugin->UpdateLatency();
        adapter->setParamNormalized(0, 1);
    }).join();
    EXPECT_EQ(host.told, 0);
    // The first call from the test's own thread passes the pending news on, the second finds
    // nothing left to tell.
    for (int call = 0; call < 2; call++) {
        adapter->setParamNormalized(0, 1);
        EXPECT_EQ(host.told, 1);
    }
}

TEST(Vst3Factory, DescribesTheOneEffect) {
    // The creator returns no plug-in, so the description has to come without one.
    RPluginFactory factory([] { return std::unique_ptr<RAudioPlugin>(); });
    ClassInfo2 info;
    EXPECT_EQ(factory.countClasses(), 1);
    ASSERT_EQ(factory.getClassInfo2(0, &info), kOk);
    EXPECT_EQ(std::memcmp(info.id.bytes, "TqvnHexuLorpLorp", 16), 0);
    EXPECT_STREQ(info.subCategories, "Fx|Filter");
    EXPECT_STREQ(info.vendor, "");
    // Starts as a valid address, so the null afterwards shows that a failed createInstance clears
    // the result.
    void* object = &info;
    EXPECT_NE(factory.createInstance(&info.id, &Component::kId, &object), kOk);
    EXPECT_EQ(object, nullptr);
}
