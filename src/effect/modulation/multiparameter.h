#pragma once
#include "effect/modulation/target_container.h"

/// A knob of the user's own that moves any number of parameters at once: directly, as a switch that glides
/// from one end to the other, or over a row of banks, each of which holds a value for every target.
class RMultiParameter {
public:
    RMultiParameter(RAudioPlugin& plugin, int index);
    /// Takes over everything of another one of the same plug-in but its place, by which hosts know it.
    RMultiParameter& operator=(const RMultiParameter& other);

    void SetDefaults();
    void ReadWriteXML(const RXmlContext& xml);
    /// Whether there is anything to store. Called with the state lock held, which guards the texts.
    bool IsInUse() const;

    /// Puts every target where the value wants it, and tells the host of the value if asked to.
    void UpdateTargets(bool sendAutomation);
    bool IsSwitch() const {
        return mode == RMultiParameterMode::Switch || mode == RMultiParameterMode::Trigger;
    }

    // --- Switching, with the processing lock held ---

    /// Starts a glide, or turns the present one round.
    void ToggleSwitch();
    /// Lets the switch follow the value, which hosts may have moved. Returns whether a glide runs.
    bool FollowSwitch();
    void ProcessSwitching(int count);

    // --- Texts ---

    RString FormatValue(double position) const;
    /// Nothing for a text that the value cannot reach.
    std::optional<double> ParseValue(const RString& text) const;

    // --- Banks ---

    void LoadBank(int bank);
    /// Takes over what the targets' parameters are now.
    void SaveBank(int bank);
    void ReverseBanks();
    /// The banks between the two places close up.
    void MoveBank(int from, int to);
    /// Orders all banks by the values of one target.
    void SortBanks(int target, bool decreasing);

    const int index;
    RParameterToEditContainer targets;
    RString name, group, info;  // the user's words
    RPluginParameterInfo enabled, value, switchTime;
    RAtomicValue<RMultiParameterMode> mode = RMultiParameterMode::Normal;
    RAtomicValue<RMultiParameterValueMode> valueMode = RMultiParameterValueMode::Percents;
    RAtomicValue<int> bankCount = 4;  // 2 to 32
    RAtomicValue<double> sampleRate = 44100.0;

private:
    /// What moves the targets: a switch glides, the others follow at once.
    double GetControl() const { return IsSwitch() ? position.Get() : value.GetSoundingValue(); }
    double MapTo(const RTargetParameter& target, double control) const;
    void MoveTargets();
    std::optional<double> FindFirstTargetValue(double wanted) const;
    /// Runs `change` while no block sees the banks, then moves the targets.
    template <class Change>
    void ChangeBanks(Change&& change);

    RAudioPlugin& plugin;
    RAtomicValue<bool> isSwitching = false;
    RAtomicValue<double> position = 0.0, direction = 1.0;  // of the glide
    bool isUpdating = false;                               // a target may be this value itself
};
