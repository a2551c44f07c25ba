/*
 * Computes one value for each block and moves a modulator's targets by it. `Process` takes the
 * value from recorded automation, or advances the oscillator and blends it with the source that
 * the mode selects. Inside, values centre on zero; targets and the host get them mapped to a range
 * from 0 to 1. Setting the sample rate also resets the sources, which starting anew relies on. The
 * switching methods keep `wasEnabled` in line with the switch, so that values come back once.
 */
#include "effect/modulation/modulator.h"

#include <cmath>

#include "plugin/parameters/parameter_base.h"

using Settings = RModulatorSettings;

// The first caller in a block fills the empty slot and gets its own numbers back; later ones get
// theirs replaced. Group 1 uses slot 0, so `group` must not exceed 4.
void RPhaseSyncGroups::Join(int group, double& phase, double& increment) {
    if (group < 1) return;
    Group& joined = groups[group - 1];
    if (!joined.isLed) joined = {true, phase, increment};
    phase = joined.phase;
    increment = joined.increment;
}

RLFO::RLFO(RAudioPlugin& plugin, int index) : RPresetPart(plugin), index(index), targets(plugin) {
    shape.SetLock(&plugin.processingLock);
}

void RLFO::SetDefaults() {
    targets.Clear();
    settings.SetDefaults();
    follower.SetDefaults();
    StartAnew();
}

void RLFO::StartAnew() {
    phase = 0;
    // Setting the same rate again is what resets follower, envelope, chance and pitch.
    SetSampleRate(sampleRate);
}

void RLFO::SetSampleRate(double newSampleRate) {
    sampleRate = newSampleRate;
    // `FollowSwitching` then sees no switching off and restores nothing.
    wasEnabled = false;
    follower.SetSampleRate(sampleRate, settings);
    envelope.SetSampleRate(sampleRate);
    random.Reset();
    pitch.SetSampleRate(sampleRate);
}

// --- A block ---

void RLFO::Process(const RTimeInfo& time, const float* const* inputs, int channelCount, int count,
                   RPhaseSyncGroups& groups) {
    // Playback skips `ComputeOutput`, so oscillator and sources stand still meanwhile.
    const bool isPlayedBack = settings.automationRead && !settings.automationWrite;
    const double output = isPlayedBack ? 2 * settings[Settings::AutomatedValue] - 1
                                       : ComputeOutput(time, inputs, channelCount, count, groups);
    if (settings.automationWrite) SendOutput(output);
    targets.MoveTargets((output + 1) / 2);
}

double RLFO::AdvanceOscillator(const RTimeInfo& time, int count, RPhaseSyncGroups& groups) {
    double increment = settings[Settings::Frequency] / sampleRate * (settings.hiSpeed ? 10 : 1);
    double start = phase;
    groups.Join(settings.phaseSyncGroup, start, increment);

    // Notes that restart the oscillator would mean nothing if the song's position set the phase.
    const double restarted = start;
    hostSync.Apply(time, sampleRate, increment, start);
    if (isOn) start = restarted;

    shape.UpdateIfNeeded();
    // The value belongs to the block's start, while `phase` keeps the wrapped end: 0.9 plus a step
    // of 0.25 gives 1.15, stored as 0.15.
    const double next = start + count * increment;
    phase = next - std::floor(next);
    return shape.LookupLinear(start);
}

double RLFO::ComputeOutput(const RTimeInfo& time, const float* const* inputs, int channelCount, int count,
                           RPhaseSyncGroups& groups) {
    const double oscillator = AdvanceOscillator(time, count, groups);
    const bool isSideChain = settings.parameters[Settings::SideChain].IsOn();
    const RModulatorInput input{inputs + (isSideChain ? RAudioPlugin::kBusStride : 0), channelCount, count};

    /// Reads a part of the oscillator's shape, if wanted, instead of taking the value as it is.
    const auto project = [&](bool wanted, Settings::Parameter start, Settings::Parameter size, double value) {
        // With start 0.75 and size 0.5, values from 0 to 1 read the shape from 0.75 to 1.25.
        // Without projection, 0.25 becomes -0.5; the cap is for the random curve, which can
        // overshoot 1.
        if (wanted) return shape.LookupLinear(settings[start] + settings[size] * value);
        return std::min(2 * value - 1, 1.0);
    };
    const auto blend = [&](Settings::Parameter amount, double source) {
        // An amount of 0 leaves the source alone, 1 the oscillator alone.
        return (1 - settings[amount]) * source + settings[amount] * oscillator;
    };
    switch (settings.mode) {
        case RLFOMode::Normal:
            break;
        case RLFOMode::Envelope:
            return blend(Settings::FollowerBlend,
                         project(settings.followerProject, Settings::FollowerPhase,
                                 Settings::FollowerInterval, follower.Process(input, settings)));
        case RLFOMode::MidiEnvelope:
            return blend(Settings::EnvelopeBlend,
                         project(settings.envelopeProject, Settings::EnvelopePhase,
                                 Settings::EnvelopeInterval, envelope.Process(input, settings)));
        case RLFOMode::Random:
            return blend(Settings::RandomBlend,
                         project(settings.randomProject, Settings::RandomPhase, Settings::RandomInterval,
                                 random.Process(time.songPosition, count / sampleRate, settings)));
        case RLFOMode::Pitch:
            return blend(Settings::PitchBlend, 2 * pitch.Process(input, settings) - 1);
    }
    return oscillator;
}

void RLFO::SendOutput(double output) {
    const double value = std::clamp((output + 1) / 2, 0.0, 1.0);
    RPluginParameterInfo& record = settings.parameters[Settings::AutomatedValue];
    record.value = value;
    // Learning must not mistake this for a change by the user, so the layers above do not hear of it.
    RAudioPluginAdapter* host = plugin.GetHost();
    if (host && record.adapter) host->SendOutput(record.adapter->firstIndex, value);
}

// --- Notes ---

void RLFO::ProcessNote(const RMIDINoteEvent& event) {
    RMIDIResetProcessor::ProcessNote(event);
    // Notes also end after the user has chosen something else to move the targets.
    if (!event.on ||
        (settings.mode == RLFOMode::MidiEnvelope && settings.envelopeMode == RLFOEnvelopeMode::Midi))
        envelope.ProcessNote(event);
}

void RLFO::Reset() {
    // The base class has a `phase` of its own, which this class hides; hence the qualified name.
    if (IsEnabled()) phase = RMIDIResetProcessor::phase.Get();
}

// --- Switching ---

void RLFO::SetEnabled(bool on) {
    const RLocker processing(plugin.processingLock);
    // The backup must come before the modulator moves anything, for it is what switching off gives
    // back.
    if (on) targets.BackUpValues();
    settings.parameters[Settings::Enabled].value = wasEnabled = on;
    if (!on) targets.RestoreValues();
}

void RLFO::RestoreTargetValues() {
    const RLocker processing(plugin.processingLock);
    if (IsEnabled()) targets.RestoreValues();
    settings.parameters[Settings::Enabled].value = wasEnabled = false;
}

bool RLFO::IsUsed() const {
    return targets.GetCount() > 1 || targets.GetFirst().enabled || settings.phaseSyncGroup > 0 ||
           settings.automationWrite;
}

void RLFO::EndPause() {
    const bool startsWithNotes = isOn;  // the last of them may have come with the new settings
    // After notes, `phase` is already where they put it, and starting anew would set it to 0.
    if (!startsWithNotes && (isPausing || !IsUsed())) StartAnew();
}

void RLFO::FollowSwitching() {
    const bool isEnabled = IsEnabled();
    // `SetEnabled` and `RestoreTargetValues` update `wasEnabled` themselves, so what they switched
    // off is not restored a second time here.
    if (wasEnabled && !isEnabled && settings.restoreWhenDisabled) targets.RestoreValues();
    wasEnabled = isEnabled;
}
