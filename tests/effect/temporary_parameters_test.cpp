/*
 * An effect that swaps its temporary parameters while a plugin runs it, with tests of how the
 * plugin keeps up. SetVoices replaces the list between two reports, and the tests then look at the
 * plugin's counts, at the links that a multiparameter and a controller hold, and at what reaches
 * the effect. The base fixture's plugin supplies the ordinary parameter count to compare with.
 */
#include "dsp/envelopes/adsr.h"
#include "modulation_fixture.h"

namespace {

/// Has parameters for as many voices as it is told.
struct VoicesEffect : SmallEffect {
    VoicesEffect() {
        description.hasTemporaryLists = true;
        description.temporarySpecialParameters = {&special};
        special.object = &adsr;
        special.name = "Voices";
    }
    void SetVoices(std::initializer_list<const char*> names) {
        // The end is reported while the old parameters still exist. The description holds bare
        // pointers to what voices owns, so its list is emptied before the objects go.
        Report(EffectMessage::TemporaryParametersEnd);
        description.temporaryParameters.clear();
        voices.clear();
        for (const char* name : names) {
            auto& voice = *voices.emplace_back(std::make_unique<RPluginParameterInfo>());
            voice.SetFloat(name, name, "", 0, 1, 0);
            voice.interpolated = true;
            description.temporaryParameters.push_back(&voice);
        }
        Report(EffectMessage::ParameterSetChanged);
    }
    void ParameterChanged(int index) override { changed = index; }
    int GetMaxBlockSize() override { return blockLimit; }
    using RPlugin::Report;

    static int64_t Entry(void* object, int64_t operation, RDispatchArguments* arguments) {
        return SmallEffect::Entry(object ? object : new VoicesEffect, operation, arguments);
    }

    std::vector<std::unique_ptr<RPluginParameterInfo>> voices;
    RADSR adsr;
    RPluginSpecialParameter special;
    int changed = -1, blockLimit = 500;
};

struct TemporaryParameters : ModulationTest {
    TemporaryParameters() { voiced->InitProcessing(); }
    std::unique_ptr<Plugin> voiced = Plugin::Create(&VoicesEffect::Entry);
    // Refers to the effect inside voiced, so voiced has to be declared first.
    VoicesEffect& effect = static_cast<VoicesEffect&>(voiced->GetEffect());
};

TEST_F(TemporaryParameters, LeaveTheHostsListAlone) {
    constexpr int kOfEnvelope = 11;
    const int count = plugin->GetParameterCount();
    EXPECT_EQ(voiced->GetTotalParameterCount(), count + kOfEnvelope);
    effect.SetVoices({"Alto", "Bass"});
    EXPECT_EQ(voiced->GetTotalParameterCount(), count + 2 + kOfEnvelope);
    ASSERT_EQ(voiced->GetParameterCount(), count);
    for (int i = 0; i < count; i++) ASSERT_EQ(voiced->GetParameterID(i), plugin->GetParameterID(i));

    // The end takes away the envelope's 11 parameters along with the two voices.
    effect.Report(EffectMessage::TemporaryParametersEnd);
    EXPECT_EQ(voiced->GetTotalParameterCount(), count);
    EXPECT_EQ(voiced->FindParameterByNameExact("Alto"), -1);
}

TEST_F(TemporaryParameters, AreFoundAgainByWhatMovesThem) {
    effect.SetVoices({"Alto", "Bass"});
    RParameterToEditContainer& targets = voiced->modulation.multiParameters[0].targets;
    Aim(targets, "Alto");
    Aim(targets, "Bass");
    RAssignedParameter& assigned = voiced->assignments.controllers[0].parameter;
    assigned.Assign(*voiced, "Bass");

    // Both voices are destroyed and Bass is made anew, now in first place instead of second, so a
    // link kept by pointer or by index would miss it.
    effect.SetVoices({"Bass"});
    EXPECT_EQ(targets.GetCount(), 1);
    EXPECT_EQ(assigned.GetIndex(), Find(*voiced, "Bass"));
    voiced->SetParameter(Find(*voiced, "MultiParameter 1"), 0.75, false);
    // The remaining voice comes right after the effect's own parameters, so its index equals their
    // count.
    EXPECT_EQ(effect.changed, SmallEffect::kCount);
    NoisePlayer(512).Play(*voiced, 512);
    EXPECT_EQ(effect.voices[0]->value, 0.75);
}

TEST_F(TemporaryParameters, AnEffectMayAskForShorterBlocks) {
    effect.blockLimit = 20;
    effect.Report(EffectMessage::MaxBlockSizeChanged);
    NoisePlayer(512).Play(*voiced, 512);
    // 512 frames are far more than the limit, so they have to arrive in pieces of at most 20.
    EXPECT_EQ(effect.longestBlock, 20);
}

}  // namespace
