/*
 * Checks how an effect's parameters reach the host and how an effect is created and driven through
 * its entry function. The first test turns the records of a small effect into automatable
 * parameters, then sets them by index and watches what arrives at the effect. The second starts
 * the same effect through operations on an entry function, including the ways in which that can
 * fail. The effect keeps a log of its changes and updates and counts its living instances, so a
 * lost or doubled call shows.
 */
#include "effect/parameters/parameter_factory.h"

#include <gtest/gtest.h>

#include "dsp/shapes/signal_generator.h"
#include "plugin/effects/plugin_host.h"

namespace {

/// A gain behind a switched group, with an oscillator and an adapter of its own.
class TestEffect : public RAudioEffectPlugin {
public:
    class Bands : public RAudioPlugin::AutomationAdapter {
    public:
        Bands() : AutomationAdapter(3) {}
        RString GetParameterName(int index) const override { return RString::FromInteger(index); }
    };

    // Filter starts a switched group that holds Gain and Hidden, and Plain ends it. The
    // description refers to records and special objects inside the effect, so they live exactly as
    // long as it does.
    TestEffect() {
        records[0].SetFloat("Dry/wet", "Depth", "", 0, 1, 1, kPercentsFrom01);
        records[0].fullUpdate = false;
        records[1].SetBool("Filter", "", false, "FilterEnabled", &filterOn);
        records[2].SetFloat("Gain", "Gain", "", -24, 24, 0, "{+0.2} dB");
        records[2].group = "Output", records[2].subGroup = "Level";
        records[3].SetSwitch("Hidden", "Hidden", "", false);
        records[3].automatable = false;
        records[4].SetBool("Plain", "", false, "", nullptr);
        records[5].SetEnum("Type", "Type", "", kTypes, 1);
        records[6].SetSwitch("Outside", "Outside", "", false);
        records[6].outsidePanel = true;
        description.parameters = records;
        special[0].object = &shape;
        special[0].name = "Shape";
        special[0].orderKey = 12;
        special[1].object = &bands;
        special[1].group = "Equalizer";
        special[1].orderKey = 1;
        description.specialParameters = special;
        alive++;
    }
    ~TestEffect() override { alive--; }
    void SetProcessingFormat(int, double) override {}
    void Process(const RTimeInfo&, const float* const*, float* const*, int) override {}
    void ParameterChanged(int index) override { changed.push_back(index); }
    void Update() override { updates++; }

    // A null object asks for a new effect, which then belongs to the caller; any other call must
    // pass the effect it got. The operation is dispatched in both cases.
    static int64_t Entry(void* object, int64_t operation, RDispatchArguments* arguments) {
        auto* effect = object ? static_cast<TestEffect*>(object) : new TestEffect;
        return effect->Dispatch(operation, *arguments);
    }

    static constexpr const char* kTypes[] = {"LP 6", "LP 12", "HP 6"};
    static inline int alive = 0;
    RAtomicValue<bool> filterOn = true;
    RPluginParameterInfo records[7];
    RPluginSpecialParameter special[2];
    RSignalGenerator shape;
    Bands bands;
    std::vector<int> changed;
    int updates = 0;
};

TEST(ParameterFactory, ShowsTheEffectToTheHost) {
    RAudioPlugin plugin;
    TestEffect effect;
    CreateEffectParameters(plugin, effect, "Tag");
    RPluginParameterInfo trigger;
    trigger.SetFloat("Preset trigger", "", "", 0, 1, 0);
    trigger.orderKey = 5;
    int calls = 0;
    CreatePluginParameter(plugin, trigger, "", 73).callbacks.push_back([&] { calls++; });
    // Indices count only what the host can see. Hidden is not automatable and Plain is just a
    // heading, so the record at 5 becomes the host's 3, and the bands follow at 5 to 7.
    plugin.RebuildAutomationMap();

    std::string list;
    for (int i = 0; i < 8; i++) list += plugin.GetParameterID(i).ToUTF8() + "\n";
    EXPECT_EQ(list,
              "Tag - Dry/wet\n"
              "Tag - Filter - Filter\n"
              "Tag - Output - Level - Filter - Gain\n"
              "Tag - Plain - Type\n"
              "Tag - Outside\n"
              "Tag - Equalizer - 0\nTag - Equalizer - 1\nTag - Equalizer - 2\n");
    // The shape's main part, the trigger, then the shape's details.
    EXPECT_EQ(plugin.GetParameterID(12).ToUTF8(), "Preset trigger");
    EXPECT_EQ(plugin.GetParameterCount(), 13 + 32 + 32 + 4 + 14);
    EXPECT_EQ(effect.records[5].adapter->firstIndex, 3);
    EXPECT_EQ(effect.records[3].adapter, nullptr) << "the host does not know it";
    EXPECT_EQ(trigger.adapter->firstIndex, 12);

    // This record has fullUpdate off, so the change is passed on without asking for an update,
    // unlike the gain below.
    plugin.SetParameter(0, 0.5, false);
    EXPECT_FALSE(effect.description.updatePending);
    // On the scale from -24 to 24, 6 dB is (6 + 24) / 48 = 0.625.
    plugin.SetParameter(2, plugin.ParseParameterValueName(2, "6 dB"), false);
    EXPECT_EQ(plugin.GetParameterValueName(2).ToUTF8(), "+6.00 dB");
    EXPECT_TRUE(effect.description.updatePending);
    // The switch is tied to filterOn and writes it directly, so its index is missing from the list
    // of changes.
    plugin.SetParameter(1, 0, true);
    EXPECT_FALSE(effect.filterOn);
    EXPECT_EQ(effect.changed, (std::vector{0, 2}));
    plugin.SetParameter(12, 1, true);
    EXPECT_EQ(calls, 1);

    // An action cannot be offered as an automatable parameter, so creating the parameters must
    // throw.
    effect.records[3].automatable = true;
    effect.records[3].kind = RParameterKind::Action;
    EXPECT_THROW(CreateEffectParameters(plugin, effect), RException);
    // The effect is declared after the plugin and destroyed before it, so the plugin has to drop
    // the adapters that point into it first.
    plugin.ClearAutomationAdapters();
}

TEST(PluginHost, CreatesDrivesAndEndsAnEffect) {
    std::unique_ptr<RPluginHost> host;
    EXPECT_EQ(RPluginSystem::CreatePlugin("Test", nullptr, host), RPluginHost::NoEntryFunction);
    const auto refuse = [](void*, int64_t, RDispatchArguments*) -> int64_t { return 0; };
    EXPECT_EQ(RPluginSystem::CreatePlugin("Test", refuse, host), RPluginHost::NoInstance);
    // Answers everything but the request for the description. The instance already exists by then,
    // so a count of 0 below shows that it was destroyed again.
    const auto mute = [](void* object, int64_t operation, RDispatchArguments* arguments) -> int64_t {
        return operation == 2 ? 0 : TestEffect::Entry(object, operation, arguments);
    };
    EXPECT_EQ(RPluginSystem::CreatePlugin("Test", mute, host), RPluginHost::NoDescription);
    EXPECT_EQ(host, nullptr);
    EXPECT_EQ(TestEffect::alive, 0);

    ASSERT_EQ(RPluginSystem::CreatePlugin("Test", &TestEffect::Entry, host), RPluginHost::Created);
    auto& effect = static_cast<TestEffect&>(host->GetEffect());
    EXPECT_EQ(&host->GetDescription(), &effect.description);
    // Parameter 0 needs no update; unknown ones always do.
    for (const auto& [index, updates] : {std::pair{0, 0}, {2, 1}, {-1, 2}, {7, 3}}) {
        RDispatchArguments arguments(index);
        EXPECT_EQ(host->Call(4, arguments), 0);
        EXPECT_EQ(effect.updates, updates);
    }
    std::vector<int> messages;
    host->handlers[EffectMessage::AllParametersChanged] = [&](int message) { messages.push_back(message); };
    RXmlItem item;
    effect.StoreGroupXml(1, item);
    // These are Filter, Gain and Hidden; being hidden from the host does not keep a value from
    // being stored.
    EXPECT_EQ(item.GetAttributes().Count(), 3);  // up to the next group
    effect.LoadGroupXml(1, item);
    // Loading three values sends one message for all of them and not one for each.
    EXPECT_EQ(messages, std::vector{2});
    // The host owns the effect, so the reference to it ends here.
    host.reset();
    EXPECT_EQ(TestEffect::alive, 0);
}

}  // namespace
