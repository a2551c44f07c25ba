#pragma once
#include "dsp/shapes/signal_generator.h"
#include "plugin/effects/effect_interface.h"
#include "plugin/midi/host_sync.h"
#include "plugin/midi/midi_reset_processor.h"

/// An effect that moves something with an oscillator of its own. Its rate comes from a parameter or from the
/// host's tempo, its shape is drawn by the user, and notes can restart it.
class RModulationPluginBaseSyncSimple : public RAudioEffectPlugin {
public:
    RModulationPluginBaseSyncSimple();

    void SetProcessingFormat(int newChannelCount, double newSampleRate) override;
    void AdvancePhase(int samples) override;
    void ResetPhase();
    /// Makes the speed that the host's tempo gives at the moment the one of the free oscillator.
    void SetRateFromSync();

    void StoreXml(RXmlItem& item) override;
    void StoreUnusedXml(RXmlItem& item) override;
    void LoadXml(RXmlItem& item) override;
    void StoreSettings(const RXmlContext& xml) override;

    RSignalGenerator shape;
    RAudioPluginHostSyncSimple hostSync;
    RMIDIResetProcessor& GetMIDIReset() { return midiReset; }

protected:
    /// Fills the records of the rate, in Hz, and of the synchronisation: its switch, note length and phase.
    void SetupRateParameter(RPluginParameterInfo& rate, double minimum, double maximum, double standard,
                            std::span<RPluginParameterInfo, 3> sync);
    /// Part of `Update`. Returns whether another parameter has a meaning now.
    bool UpdateRate();
    /// At the start of a block: the host's song moves the oscillator, unless notes do.
    void FollowHost(const RTimeInfo& time);

    /// Starts the oscillator at its own phase.
    class MIDIResetProcessorType : public RMIDIResetProcessor {
    public:
        explicit MIDIResetProcessorType(RModulationPluginBaseSyncSimple& owner) : owner(owner) {}
        void Reset() override { owner.ResetPhase(); }

    private:
        RModulationPluginBaseSyncSimple& owner;
    };
    MIDIResetProcessorType midiReset{*this};

    int channelCount = 0;
    double sampleRate = 0;  // 0 until the format is known
    double phase = 0;       // in turns, below 1
    double increment = 0;   // turns a sample

private:
    RPluginParameterInfo* rateRecord = nullptr;
};
