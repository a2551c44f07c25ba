/*
 * Runs four LFOs and four multi-parameters, which move other parameters, and stores them in
 * settings and presets. In a block the LFOs come first, sharing phase groups, and then the
 * multi-parameters that are switching. One flag turns the LFOs on and off together, while the
 * multi-parameters work regardless of it. Methods that change targets while sound may run take the
 * processing lock, after the state lock where both are needed. Loading pauses the LFOs, reads
 * their items and ends the pause.
 */
#include "effect/modulation/modulation.h"

#include "effect/parameters/parameter_registration.h"
#include "effect/settings/numbered_items.h"
#include "plugin/parameters/parameter_base.h"

// The numbers have to match the places in the arrays, as MoveMultiParameter finds a knob's new
// content by its index. The plug-in is given the addresses of the LFOs, so this object has to stay
// where it is in memory.
RModulation::RModulation(RAudioPlugin& plugin)
    : RPresetPart(plugin),
      modulators{{{plugin, 0}, {plugin, 1}, {plugin, 2}, {plugin, 3}}},
      multiParameters{{{plugin, 0}, {plugin, 1}, {plugin, 2}, {plugin, 3}}} {
    for (RLFO& modulator : modulators) plugin.subProcessors.Append(&modulator);
}

void RModulation::RegisterParameters() {
    for (RLFO& modulator : modulators) RegisterLFOParameters(plugin, modulator);
    for (RMultiParameter& multiParameter : multiParameters)
        RegisterMultiParameterParameters(plugin, multiParameter);
}

void RModulation::SetModulatorsEnabled(bool on) {
    const RLocker processing(plugin.processingLock);
    // Without this check a second switching on would back up values that the LFOs have already
    // moved, and the original ones would be lost.
    if (on == modulatorsEnabled) return;
    modulatorsEnabled = on;
    // Switching off puts the targets back to the values saved when modulation was switched on. The
    // flag changes under the same lock as these values, so the two stay in step.
    if (!on) return RestoreModulatorTargetValues();
    for (RLFO& modulator : modulators)
        if (modulator.IsEnabled()) modulator.targets.BackUpValues();
}

// --- A block ---

void RModulation::SetSampleRate(double sampleRate) {
    for (RLFO& modulator : modulators) modulator.SetSampleRate(sampleRate);
    for (RMultiParameter& multiParameter : multiParameters) multiParameter.sampleRate = sampleRate;
}

bool RModulation::IsMoving() {
    bool isMoving = modulatorsEnabled && std::any_of(modulators.begin(), modulators.end(),
                                                     [](const RLFO& m) { return m.IsRunning(); });
    // `|=` calls FollowSwitch on all four, even when the answer is already known. With `||` the
    // later ones would be skipped and wouldn't follow their switches.
    for (RMultiParameter& multiParameter : multiParameters) isMoving |= multiParameter.FollowSwitch();
    return isMoving;
}

void RModulation::PrepareForProcessingOnce() {
    if (!modulatorsEnabled) return;
    for (RLFO& modulator : modulators) modulator.FollowSwitching();
}

void RModulation::Process(const RTimeInfo& time, const float* const* inputs, int channelCount, int count) {
    if (modulatorsEnabled) {
        // Has to come before the first LFO, since they all work with these groups during the
        // block.
        phaseSyncGroups.BeginBlock();
        for (RLFO& modulator : modulators)
            if (modulator.IsRunning()) modulator.Process(time, inputs, channelCount, count, phaseSyncGroups);
    }
    for (RMultiParameter& multiParameter : multiParameters)
        if (multiParameter.FollowSwitch()) multiParameter.ProcessSwitching(count);
}

bool RModulation::UsesSideChain() const {
    return modulatorsEnabled && std::any_of(modulators.begin(), modulators.end(), [](const RLFO& modulator) {
               return modulator.IsRunning() &&
                      modulator.settings.parameters[RModulatorSettings::SideChain].IsOn();
           });
}

// --- Storage ---

void RModulation::StoreLFO(const RXmlContext& xml) {
    // The common switch belongs to the settings and isn't part of a preset. Here only LFOs with
    // targets in use count, whereas ReadWritePreset asks for all four.
    xml.Sparse("Enabled", modulatorsEnabled, true);
    StoreModulators(xml, false);
}

void RModulation::NotePauses() {
    for (RLFO& modulator : modulators) modulator.NotePause();
}

void RModulation::ReadWritePreset(const RXmlContext& xml) {
    // The pause has to begin before the items are read. StoreModulators ends it for an LFO once
    // its item is loaded.
    if (!xml.IsSaving()) NotePauses();
    StoreModulators(xml, true);
}

void RModulation::StoreModulators(const RXmlContext& xml, bool withUnused) {
    StoreNumberedItems(
        xml, "LFO", modulators, [&](RLFO& modulator) { return withUnused || modulator.targets.IsInUse(); },
        [&](RLFO& modulator, const RXmlContext& item) {
            // The pause ends after reading, so the LFO goes on with its new settings. Saving began
            // no pause and so ends none.
            modulator.ReadWriteXML(item, true);
            if (!item.IsSaving()) modulator.EndPause();
        },
        [](RLFO& modulator) { modulator.SetDefaults(); });
}

void RModulation::StoreMultiParameters(const RXmlContext& xml) {
    StoreNumberedItems(
        xml, "MultiParameter", multiParameters,
        [](RMultiParameter& multiParameter) { return multiParameter.IsInUse(); },
        [](RMultiParameter& multiParameter, const RXmlContext& item) { multiParameter.ReadWriteXML(item); },
        [](RMultiParameter& multiParameter) { multiParameter.SetDefaults(); });
}

// Pending switching is followed first, then the LFOs are paused, and only then do the targets take
// over the present parameter values. The lock covers all the steps, so a block that needs it can't
// come between them.
void RModulation::SyncTargets() {
    const RLocker processing(plugin.processingLock);
    PrepareForProcessingOnce();
    NotePauses();
    for (RLFO& modulator : modulators) modulator.targets.SyncTargetParameterValues();
    for (RMultiParameter& multiParameter : multiParameters)
        multiParameter.targets.SyncTargetParameterValues();
}

// The callbacks differ in what they add to an item: an LFO has unused settings of its own, a
// multi-parameter only those of its targets.
void RModulation::StoreUnused(RXmlItem& settings, const RXmlItem& initial) {
    CompleteNumberedItems(
        settings, initial, "LFOs", "LFO", modulators,
        [](RLFO& modulator, const RXmlContext& item) { modulator.ReadWriteXML(item, true); },
        [](RLFO& modulator, RXmlItem& item) { modulator.StoreUnused(item); });
    CompleteNumberedItems(
        settings, initial, "MultiParameters", "MultiParameter", multiParameters,
        [](RMultiParameter& knob, const RXmlContext& item) { knob.ReadWriteXML(item); },
        [](RMultiParameter& knob, RXmlItem& item) { knob.targets.StoreUnused(item); });
}

// The objects stay in place and only their contents travel, by way of XML, so each knob keeps its
// index. All four are saved before the first is loaded, or a knob could be overwritten before its
// content was taken. Both `from` and `to` have to be places from 0 to 3.
void RModulation::MoveMultiParameter(int from, int to) {
    const RLocker state(plugin.stateLock);
    RArray<RXmlItem> items;
    for (RMultiParameter& multiParameter : multiParameters) {
        RXmlItem item;
        multiParameter.ReadWriteXML(RXmlContext::Store(item));
        items.Append(std::move(item));
    }
    items.MoveItem(from, to);
    // Taken only now, because saving and reordering don't change the knobs. Sound has to wait for
    // the loading alone.
    const RLocker processing(plugin.processingLock);
    for (RMultiParameter& multiParameter : multiParameters)
        multiParameter.ReadWriteXML(RXmlContext::Load(items[multiParameter.index]));
}

// The change is offered to all the target lists, whether or not the LFOs are switched on, and the
// lists themselves deal with the index.
void RModulation::LearnParameterChange(int index, double value) {
    for (RLFO& modulator : modulators) modulator.targets.LearnParameterChange(index, value);
    for (RMultiParameter& multiParameter : multiParameters)
        multiParameter.targets.LearnParameterChange(index, value);
}
