#pragma once
#include "dsp/levels/level_meter.h"
#include "plugin/effects/modulation_plugin_base.h"
#include "product/control_signal.h"
#include "product/equalizer_automation.h"
#include "product/filter_follow_midi.h"
#include "product/filter_slot.h"

/// The effect that people hear: two filters in a row that an oscillator and the level of the sound move.
class BrivokelAudioEffectPlugin final : public RModulationPluginBaseSyncSimple {
public:
    BrivokelAudioEffectPlugin();

    void SetProcessingFormat(int newChannelCount, double newSampleRate) override;
    void Update() override;
    void Process(const RTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void Restart() override;
    int GetMaxBlockSize() override { return kLongestBlock; }

    void StoreSettings(const RXmlContext& xml) override;
    void StoreGroupXml(int index, RXmlItem& item) override;
    void LoadGroupXml(int index, RXmlItem& item) override;

    RFilterFollowMIDIProcessor& GetNoteFollower(int filter) { return noteFollowers[filter]; }
    RControlSignal& GetControlSignal() { return control; }
    REqualizerAutomation& GetEqualizerAutomation() { return equalizerAutomation; }
    RMeterGroup meters;

private:
    /// Hosts rarely come near it, and the system gives memory only where it is written to.
    static constexpr int kLongestBlock = 16384;

    RFilterFollowMIDIProcessor MakeNoteFollower(int filter);
    /// Null for a group that is no filter.
    RFilterFollowMIDIProcessor* FindNoteFollower(int group);
    RFilterSlot::Records GetFilter(int filter);

    Parameters::Table table;
    RControlSignal control{table};
    REqualizerAutomation equalizerAutomation{control.equalizer};
    std::array<RFilterSlot, Parameters::kFilters> filters;
    ROutputSection output;
    std::array<RFilterFollowMIDIProcessor, Parameters::kFilters> noteFollowers;
    std::array<RCurrentPreset, Parameters::kFilters> filterPresets;
    std::array<RPluginSpecialParameter, 2> specialParameters;
};
