#pragma once
#include "dsp/shapes/signal_generator.h"
#include "effect/modulation/modulator_sources.h"
#include "effect/modulation/target_container.h"
#include "effect/settings/preset_part.h"
#include "plugin/midi/host_sync.h"
#include "plugin/midi/midi_reset_processor.h"

/// Lets modulators of one group run in step: the first that runs gives speed and phase to the others.
class RPhaseSyncGroups {
public:
    /// Called in front of the first modulator.
    void BeginBlock() { groups = {}; }
    /// `group` counts from 1; 0 leaves all as it is.
    void Join(int group, double& phase, double& increment);

private:
    struct Group {
        bool isLed = false;
        double phase = 0, increment = 0;
    };
    std::array<Group, 4> groups;
};

/// Moves parameters by an oscillator, the level or pitch of the sound, an envelope or chance: one value for a
/// block, which every target maps onto its range.
///
/// `Process` runs with the processing lock held, in front of each short block.
class RLFO final : public RMIDIResetProcessor, public RPresetPart {
public:
    RLFO(RAudioPlugin& plugin, int index);

    void SetDefaults();
    void SetSampleRate(double newSampleRate);
    void Process(const RTimeInfo& time, const float* const* inputs, int channelCount, int count,
                 RPhaseSyncGroups& groups);
    bool IsRunning() const { return IsEnabled() && !targets.IsLearning(); }

    void ProcessNote(const RMIDINoteEvent& event) override;
    void Reset() override;

    // --- Switching: the targets' values come back when the user switches a modulator off ---

    bool IsEnabled() const { return settings.parameters[RModulatorSettings::Enabled].IsOn(); }
    void SetEnabled(bool on);
    /// The same as switching off, but nothing comes back when it is off already.
    void RestoreTargetValues();
    /// Once a block, and in front of a load: automation that switches the modulator off may restore the
    /// values, too.
    void FollowSwitching();
    /// On both sides of a load. When new settings follow some that did not use the modulator, it starts anew:
    /// a verse behind a break sounds as the first one did.
    void NotePause() { isPausing = !IsUsed(); }
    void EndPause();

    // --- Storage (modulator_storage.cpp) ---

    /// Without targets the modulator stays on or off as well.
    void ReadWriteXML(const RXmlContext& xml, bool withTargets);
    /// Adds what was left out because it is not heard now.
    void StoreUnused(RXmlItem& item);

    const int index;
    RModulatorSettings settings;
    RParameterToEditContainer targets;
    RSignalGenerator shape;
    RAudioPluginHostSync hostSync;
    RModulatorFollower follower;
    RModulatorEnvelope envelope;
    RPresetManager presets{"RModulator", *this};

private:
    /// The presets of one modulator hold neither targets nor its switch.
    void ReadWritePreset(const RXmlContext& xml) override { ReadWriteXML(xml, false); }
    double ComputeOutput(const RTimeInfo& time, const float* const* inputs, int channelCount, int count,
                         RPhaseSyncGroups& groups);
    double AdvanceOscillator(const RTimeInfo& time, int count, RPhaseSyncGroups& groups);
    void SendOutput(double output);
    void StartAnew();
    /// Whether anything was set up for it: stored songs count on one going on that is only switched off, or
    /// has several targets that are. Other modulators of its group and what the host records count, too.
    bool IsUsed() const;
    /// Hosts write it with the processing lock held. A block must not wait until all is text.
    RADSR CopyEnvelope() const;

    RModulatorRandom random;
    RModulatorPitch pitch;
    double sampleRate = 44100;
    RAtomicValue<double> phase = 0.0;  // notes may reset it at any time
    bool wasEnabled = false, isPausing = false;
};
