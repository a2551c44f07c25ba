#pragma once
#include <array>

#include "plugin/parameters/parameter_info.h"
#include "values/effect_enums.h"

/// The numbers and switches of one modulator. Hosts can automate the parameters; everything may change while
/// sound runs.
struct RModulatorSettings {
    /// In the order in which hosts get to know them.
    enum Parameter {
        Enabled,
        Frequency,
        SideChain,
        AutomatedValue,
        FollowerBlend,
        FollowerAttack,
        FollowerRelease,
        FollowerHold,
        FollowerRMSLength,
        FollowerPhase,
        FollowerInterval,
        FollowerThreshold,
        FollowerLevelMin,
        FollowerLevelMax,
        FollowerBandMin,
        FollowerBandMax,
        FollowerBandQ,
        EnvelopeBlend,
        EnvelopeThresholdOn,
        EnvelopeThresholdOff,
        EnvelopeRMSLength,
        EnvelopePhase,
        EnvelopeInterval,
        RandomBlend,
        RandomSpeed,
        RandomSmoothness,
        RandomPhase,
        RandomInterval,
        PitchBlend,
        PitchOctaves,
        PitchSemitones,
        PitchCents,
        PitchMin,
        PitchMax,
        PitchRecognizedMin,
        PitchRecognizedMax,
        PitchStabilization,
        PitchSpeed,
        PitchThreshold,
        PitchAccuracy,
        AutoTuneSpeed,
        AutoTuneDepth,
        kParameters
    };

    RModulatorSettings();
    void SetDefaults();
    void ReadWriteXML(const RXmlContext& xml, bool withEnabled);

    double operator[](Parameter parameter) const { return parameters[parameter].GetSoundingValue(); }
    static int GetOrderKey(int parameter);

    std::array<RPluginParameterInfo, kParameters> parameters;

    RAtomicValue<RLFOMode> mode = RLFOMode::Normal;
    RAtomicValue<bool> hiSpeed = false;  // ten times the frequency
    RAtomicValue<bool> restoreWhenDisabled = false;
    RAtomicValue<int> phaseSyncGroup = 0;  // 1 to 4; 0 for none
    RAtomicValue<bool> automationRead = false, automationWrite = false;
    /// Reads a window of the oscillator's shape instead of using the source's value.
    RAtomicValue<bool> followerProject = false, envelopeProject = false, randomProject = false;
    RAtomicValue<RLFOFollowerMode> followerMode = RLFOFollowerMode::Logarithmic;
    RAtomicValue<bool> maximize = false;  // the follower hears full level or nothing
    RAtomicValue<RLFOEnvelopeMode> envelopeMode = RLFOEnvelopeMode::Audio;
    RAtomicValue<bool> autoTune = false;
};
