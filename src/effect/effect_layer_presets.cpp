#include "effect/effect_layer.h"
#include "module/module.h"
#include "xml/xml_binary.h"

namespace {

/// The presets that are part of the program; none when it was built without.
RXmlItem ReadBuiltInPresets() {
    RXmlItem presets;
    Guarded("ReadBuiltInPresets",
            [&] { presets.LoadFromStream(RModule::GetInstance().LoadResource("rpresets").Open()); });
    return presets;
}

}  // namespace

const RXmlItem& RAudioEffectPluginToAudioPluginAdapter::GetBuiltInPresets() {
    static const RXmlItem presets = ReadBuiltInPresets();
    return presets;
}

bool RAudioEffectPluginToAudioPluginAdapter::LoadPreset(const RXmlItem& preset) {
    return Guarded("RAudioEffectPluginToAudioPluginAdapter::LoadPreset", false, [&] {
        RXmlItem settings = preset;
        if (preset.HasAttribute("compressed")) LoadXmlFromCompressedText(preset, settings, true);
        if (!StoreSettings(RXmlContext::Load(settings))) return false;
        ResendAllAutomation();
        return true;
    });
}

void RAudioEffectPluginToAudioPluginAdapter::StepPreset(int step) {
    pendingPresetStep += step;
    presetStepping.Request();
}

void RAudioEffectPluginToAudioPluginAdapter::LoadAdjacentPreset(int step) {
    std::vector<const RXmlItem*> list;
    for (const RXmlItem& item : presets->GetSubItems())
        if (item.GetName().EqualsNoCase("preset")) list.push_back(&item);
    if (list.empty() || step == 0) return;

    // The index came with a state, perhaps from a time with more presets.
    const int64_t count = list.size();
    const int64_t index = ((currentPresetIndex + int64_t{step}) % count + count) % count;
    LoadPreset(*list[index]);
    currentPresetIndex = static_cast<int>(index);
}
