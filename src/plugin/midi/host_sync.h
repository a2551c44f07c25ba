#pragma once
#include "plugin/midi/midi_processor.h"
#include "plugin/parameters/parameter_info.h"

/// Keeps an oscillator in step with the host's song. The settings are parameter records, so hosts can move
/// them.
class RAudioPluginHostSyncBase {
public:
    virtual ~RAudioPluginHostSyncBase() = default;
    /// In turns a whole note.
    virtual double GetRate() const = 0;
    double GetPhaseOffset() const { return phase ? phase->value.Get() : 0; }
    /// Sets the oscillator's increment a sample and, where the song stands somewhere, its phase, in turns.
    /// Leaves both alone while the synchronisation is off.
    void Apply(const RTimeInfo& time, double sampleRate, double& increment, double& oscillatorPhase) const;

    RAtomicValue<bool> enabled = false;

protected:
    /// Fills the records that both kinds have.
    void InitializeParameters(RPluginParameterInfo& group, RPluginParameterInfo& length, RNameTable lengths,
                              int standard, RPluginParameterInfo& phase, const RString& keySuffix);

    RPluginParameterInfo *length = nullptr, *phase = nullptr;
};

/// With a note length and a note type. It brings its records along.
class RAudioPluginHostSync : public RAudioPluginHostSyncBase {
public:
    RAudioPluginHostSync();
    double GetRate() const override;
    /// Stored states say less than records do: whole notes count as 0.
    void ReadWriteXML(const RXmlContext& xml);

    RPluginParameterInfo groupRecord, lengthRecord, typeRecord, phaseRecord;
};

/// With one list of lengths and types together, over the records of its owner.
class RAudioPluginHostSyncSimple : public RAudioPluginHostSyncBase {
public:
    void InitializeParameters(RPluginParameterInfo& group, RPluginParameterInfo& length,
                              RPluginParameterInfo& phase, const RString& keySuffix = {});
    double GetRate() const override;
};
