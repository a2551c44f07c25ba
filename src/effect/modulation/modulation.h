#pragma once
#include "effect/modulation/modulator.h"
#include "effect/modulation/multiparameter.h"

/// What moves an effect's parameters besides its user and the host: four modulators, and four multiparameters
/// that stand for many parameters each.
class RModulation final : public RPresetPart {
public:
    explicit RModulation(RAudioPlugin& plugin);

    void RegisterParameters();
    /// All modulators at once; their targets get their own values back meanwhile.
    void SetModulatorsEnabled(bool on);

    // --- Within a block, with the processing lock held ---

    void SetSampleRate(double sampleRate);
    /// Whether something moves now, so that blocks must be short.
    bool IsMoving();
    void PrepareForProcessingOnce();
    void Process(const RTimeInfo& time, const float* const* inputs, int channelCount, int count);
    bool UsesSideChain() const;

    // --- Storage ---

    void StoreLFO(const RXmlContext& xml);
    void StoreMultiParameters(const RXmlContext& xml);
    /// What the host has moved reaches the targets with the next block. Called in front of storing them, for
    /// no block may come, and so also in front of each change of all settings, which stores those before.
    void SyncTargets();
    /// Adds to stored settings what they left out and is not as in `initial`.
    void StoreUnused(RXmlItem& settings, const RXmlItem& initial);
    /// Changes the order of the multiparameters; what automates them stays with the place.
    void MoveMultiParameter(int from, int to);

    /// A parameter that the user moved becomes a target of everything that learns.
    void LearnParameterChange(int index, double value);

    // --- Chance (modulation_randomizer.cpp) ---

    /// Gives the targets their own values back; the modulators stay on.
    void RestoreModulatorTargetValues();
    /// Invents new settings and targets for some modulators and switches the others off.
    void RandomizeAll();
    void RandomizeEnabled();
    /// As part of new settings for the whole effect: `RandomizeAll`, or switches all off, as it comes.
    void RandomizeModulators();

    RAtomicValue<bool> modulatorsEnabled = true;
    std::array<RLFO, 4> modulators;
    std::array<RMultiParameter, 4> multiParameters;
    RPresetManager presets{"RModulators", *this};

private:
    /// Presets hold all modulators.
    void ReadWritePreset(const RXmlContext& xml) override;
    /// In front of a load, whatever its settings take the place of.
    void NotePauses();
    void StoreModulators(const RXmlContext& xml, bool withUnused);
    /// Invents the wanted modulators anew and switches the others off.
    void Randomize(const std::function<bool(const RLFO&)>& isWanted);

    RPhaseSyncGroups phaseSyncGroups;
};
