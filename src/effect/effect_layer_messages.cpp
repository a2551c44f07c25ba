/*
 * Connects the messages of an effect to the plug-in around it. Most handlers only have the editor
 * show something again, but a changed parameter set makes the temporary parameters anew, and a
 * changed block size is read again under the processing lock.
 */
#include <algorithm>

#include "effect/effect_layer.h"
#include "effect/parameters/parameter_factory.h"

void RAudioEffectPluginToAudioPluginAdapter::ConnectPluginInstance() {
    const RPluginDescription& description = GetEffect().description;
    const auto showRecord = [this](const RPluginParameterInfo& record) {
        if (record.adapter) NeedUpdateEditor(*record.adapter);
    };
    auto& handlers = pluginHost->handlers;
    // The handlers outlive this function, so they hold a copy of showRecord. The description
    // belongs to the effect and is only referred to. An index outside the list is ignored.
    handlers[EffectMessage::ParameterChanged] = [=, &description](int index) {
        if (index >= 0 && index < std::ssize(description.parameters))
            showRecord(description.parameters[index]);
    };
    handlers[EffectMessage::AllParametersChanged] = [=, &description](int) {
        std::ranges::for_each(description.parameters, showRecord);
    };
    handlers[EffectMessage::TemporaryParametersEnd] = [this](int) { DestroyTemporaryAutomationAdapters(); };
    handlers[EffectMessage::ParameterSetChanged] = [this](int) { RefreshModulatorTargets(); };
    handlers[EffectMessage::TemporaryControlsChanged] = [this, &description](int) {
        if (description.hasTemporaryLists) RefreshEditor();
    };
    handlers[EffectMessage::MaxBlockSizeChanged] = [this](int) {
        const RLocker processing(processingLock);
        UpdateMaxBufferSize();
    };
}

void RAudioEffectPluginToAudioPluginAdapter::RefreshModulatorTargets() {
    if (!GetEffect().description.hasTemporaryLists) return;
    // The order matters: the old adapters go, new ones are made and the map is rebuilt, and only
    // then can modulators, multiparameters and controllers look up their targets. Both locks are
    // held throughout, so that no block meets a target that is already gone.
    const RLocker state(stateLock), processing(processingLock);
    DestroyTemporaryAutomationAdapters();
    CreateTemporaryParameters(*this, GetEffect());
    RebuildAutomationMap();
    for (RLFO& modulator : modulation.modulators) modulator.targets.ResolveTargetsByName();
    for (RMultiParameter& multiParameter : modulation.multiParameters)
        multiParameter.targets.ResolveTargetsByName();
    for (RController& controller : assignments.controllers) controller.parameter.Resolve(*this);
    for (RNoteController& controller : assignments.noteControllers) controller.parameter.Resolve(*this);
}
