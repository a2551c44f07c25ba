/*
 * Builds the plug-in around a newly created effect and sets its output gain from measured
 * loudness. Initialize works in a fixed order: the effect must exist before its description is
 * read, all parameters are registered before the automation map is built, and the picture of a new
 * instance is taken before defaults or a preset change it. The automatic gain functions play one
 * bank or preset at a time and let AdjustOutputGain correct each.
 */
#include "effect/effect_layer.h"

#include <algorithm>
#include <cmath>

#include "core/file.h"
#include "effect/channel_names.h"
#include "effect/parameters/parameter_factory.h"
#include "plugin/editor_listener.h"
#include "presets/preset_batch.h"

RAudioEffectPluginToAudioPluginAdapter::PresetTrigger::PresetTrigger(const RString& name, int step)
    : step(step) {
    parameter.SetFloat(name, "", "", 0, 1, 0);
    // A trigger moved by chance could rise past its threshold, and a preset would then replace the
    // random settings.
    parameter.randomizable = false;
}

RAudioEffectPluginToAudioPluginAdapter::RAudioEffectPluginToAudioPluginAdapter() {
    receivesMIDI = true;
}

void RAudioEffectPluginToAudioPluginAdapter::Initialize(const RString& productName,
                                                        const RString& productMaker,
                                                        RDispatchEntry effectFactory, REditorSize size) {
    if (RPluginSystem::CreatePlugin(productName, effectFactory, pluginHost) != RPluginHost::Created)
        throw RException("Error creating plugin.");
    name = productName;
    makerName = productMaker;
    editorSize = size;
    presets.emplace(productName, *this);

    RPluginDescription& description = GetEffect().description;
    ChannelNames::Build(*this, description.inputBusCount);
    if (description.midiProcessor) subProcessors.Append(description.midiProcessor);
    // The effect reaches the gains through this pointer. The meters are declared before the
    // plug-in host, so they are destroyed after it.
    description.channelGains = &meters.gains;
    UpdateMaxBufferSize();

    // The order of registration counts: parameters of equal keys keep it in the host's list.
    constexpr int kPresetTriggerOrderKey = 73;
    CreateEffectParameters(*this, GetEffect());
    modulation.RegisterParameters();
    assignments.RegisterParameters();
    for (PresetTrigger* trigger : {&previousPreset, &nextPreset})
        CreatePluginParameter(*this, trigger->parameter, {}, kPresetTriggerOrderKey);
    RebuildAutomationMap();
    ConnectPluginInstance();
    // Taken while nothing has been loaded yet. AddInitialSettings later uses it to bring back what
    // a state does not mention.
    RXmlItem initial;
    modulation.StoreUnused(initial, {});
    assignments.StoreUnused(initial, {});
    initialSettings = std::move(initial);

    SetPresetsFilePath(presets->GetLibrary().GetPath());
    const bool hasDefaults = LoadDefaultSettings();
    // Kept from a song in which they were up, they could not rise here.
    previousPreset.parameter.value = nextPreset.parameter.value = 0;
    activePresets.ReadList(
        RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), productName + "presets.active"));
    // Defaults win over the active presets. Without them the first active preset gives the
    // starting sound.
    if (hasDefaults) return;
    activePresets.isEditing = false;
    activePresets.current = 0;
    LoadActivePreset();
}

void RAudioEffectPluginToAudioPluginAdapter::UpdateMaxBufferSize() {
    const int limit = GetEffect().GetMaxBlockSize();
    // A limit of 0 or less becomes 1, so that a piece has at least one sample.
    effectBlockLimit = limit == RAudioEffectPlugin::kAnyBlockSize ? INT32_MAX : std::max(limit, 1);
}

int RAudioEffectPluginToAudioPluginAdapter::GetInputBusCount() const {
    constexpr int kWithSideChain = 2;
    const RPluginDescription& description = GetEffect().description;
    int used = description.usedInputBusCount;
    // An effect that uses 1 of its 2 buses gets both as soon as modulation listens to the
    // side-chain. With a single bus it stays at 1, and the base class can lower the result
    // further.
    if (modulation.UsesSideChain())
        used = std::max(used, std::min(description.inputBusCount, kWithSideChain));
    return std::min(RAudioPlugin::GetInputBusCount(), used);
}

RPluginParameterInfo* RAudioEffectPluginToAudioPluginAdapter::FindOutputGain() const {
    for (RPluginParameterInfo& parameter : GetEffect().description.parameters)
        if (parameter.outputGain) return &parameter;
    return nullptr;
}

bool RAudioEffectPluginToAudioPluginAdapter::AdjustOutputGain(double factor) {
    RPluginParameterInfo* gain = FindOutputGain();
    // Before any sound was measured the factor is 0.
    if (!gain || !(factor > 0) || !std::isfinite(factor)) return false;
    // The parameter is in decibels: a factor of 2 adds about 6.02, and 0.5 takes the same amount
    // away.
    gain->value = gain->value + 20 * std::log10(factor);
    gain->ClampDefault();
    RefreshEditor();
    return true;
}

void RAudioEffectPluginToAudioPluginAdapter::ComputeAutoGain(RMultiParameter& multiParameter,
                                                             const std::function<void(int)>& listen) {
    // Lives until the last bank is done, so one measurement spans them all.
    const GainMeasurement measurement(*this);
    for (int bank = 0; bank < multiParameter.bankCount; bank++) {
        multiParameter.LoadBank(bank);
        listen(bank);
        // A bank in which nothing was heard is not saved and keeps its stored gain.
        if (AdjustOutputGain(GetCompensationGain())) multiParameter.SaveBank(bank);
    }
}

int RAudioEffectPluginToAudioPluginAdapter::ComputeAutoGainOfPresets(
    const std::function<bool(int preset, int count)>& listen) {
    {
        // The locks end with this block. InitProcessing takes the plug-in lock before the
        // processing lock, and calling it with the latter held would reverse that order and could
        // deadlock.
        const RLocker state(stateLock), processing(processingLock);
        gainCompensation = true;
        gainWindow = 3;
    }
    InitProcessing();
    return ProcessAllPresets(*presets, [&](int preset, int count) {
        // The factor is asked for only after listening, so that it belongs to the preset that has
        // just played.
        return listen(preset, count) && AdjustOutputGain(GetCompensationGain());
    });
}

void RAudioEffectPluginToAudioPluginAdapter::RefreshEditor() {
    // Without an editor there is no listener. The test and the call share one hold of the lock.
    const RLocker editor(editorLock);
    if (editorListener) editorListener->Refresh();
}
