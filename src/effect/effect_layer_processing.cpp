/*
 * Prepares the effect and runs its blocks. The size of the pieces is settled first, then the
 * preset triggers are checked once, and each piece passes modulation, effect and meters in that
 * order. Preparation needs the plug-in, editor and processing locks, taken in this order, and
 * reports the latency after releasing them.
 */
#include "effect/effect_layer.h"

void RAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
    {
        const RLocker setup(pluginLock), editor(editorLock), processing(processingLock);
        if (isChangingSettings) return;  // it prepares processing at its end
        InitProcessing_LockedPart();
    }
    // The host may answer from another thread, which must not find a lock taken.
    UpdateLatency();
}

void RAudioEffectPluginToAudioPluginAdapter::InitProcessing_LockedPart() {
    RAudioPlugin::InitProcessing();
    RAudioEffectPlugin& effect = GetEffect();
    effect.SetProcessingFormat(GetChannelCounts().processedOutputs, sampleRate);
    effect.Update();
    // Follows the update, so that the next block starts from the present values and does not glide
    // from older ones.
    effect.SyncPreviousValues();
    modulation.SetSampleRate(sampleRate);
    meters.Setup(GetChannelCounts().processedOutputs, sampleRate);
}

void RAudioEffectPluginToAudioPluginAdapter::Panic() {
    // In front: the block that follows the preparation must find it done.
    ResetInterpolation();
    InitProcessing();
}

void RAudioEffectPluginToAudioPluginAdapter::UpdateSubBlockSize() {
    interpolationSubBlockSize = maxLFOBlockSize;
    maxSubBlockSize = effectBlockLimit;
    // With an effect limit of 512 and a modulation size of 32, pieces have up to 512 samples at
    // rest and up to 32 while something moves.
    if (modulation.IsMoving()) maxSubBlockSize = std::min(maxSubBlockSize, interpolationSubBlockSize);
}

void RAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce() {
    constexpr double kThreshold = 2.0 / 3;
    for (PresetTrigger* trigger : {&previousPreset, &nextPreset}) {
        const double value = trigger->parameter.value;
        // The values 0.5, 0.7 and 0.9 in three successive blocks make one step, at 0.7. The next
        // step needs a block with a value below two thirds first.
        if (trigger->parameter.previousValue < kThreshold && value >= kThreshold) StepPreset(trigger->step);
        trigger->parameter.previousValue = value;
    }
    modulation.PrepareForProcessingOnce();
}

void RAudioEffectPluginToAudioPluginAdapter::Process(const float* const* inputs, float* const* outputs,
                                                     int count) {
    const RTimeInfo time = GetTimeInfo();
    // Modulation has to move the parameters before the effect takes them over and makes sound, or
    // each piece would sound with the values of the one before.
    modulation.Process(time, inputs, GetChannelCounts().processedInputs, count);
    GetEffect().UpdateIfPending();
    GetEffect().Process(time, inputs, outputs, count);
    if (!meters.IsActive()) return;
    // The pointers of the side-chain begin a full bus stride further on, even when a bus has only
    // two channels. Null stands for no side-chain.
    meters.FeedSound(inputs, GetInputBusCount() > 1 ? inputs + kBusStride : nullptr, outputs, count);
    if (GetEffect().description.reportsGainReduction) meters.FeedGains(count);
}

void RAudioEffectPluginToAudioPluginAdapter::FinishBlock() {
    if (meters.IsActive()) meters.ResetGains();
}

void RAudioEffectPluginToAudioPluginAdapter::RestartEffect() {
    GetEffect().SyncPreviousValues();
    GetEffect().Restart();
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessUpdate() {
    // The effect is asked for this only while an editor listens.
    if (editorListener) GetEffect().ProcessUpdate();
}
