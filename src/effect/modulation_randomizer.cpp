/*
 * Gives modulators random settings, after the parameters moved by the enabled ones have got their
 * values back. RandomizeModulators either takes the way through RandomizeAll or just restores the
 * targets of every modulator.
 */
#include "core/random.h"
#include "effect/modulation.h"

void RModulation::RestoreModulatorTargetValues() {
    const RLocker processing(plugin.processingLock);
    for (RLFO& modulator : modulators)
        if (modulator.IsEnabled()) modulator.targets.RestoreValues(true);
}

void RModulation::RandomizeAll() {
    const int wanted = static_cast<int>(RRandom::Next() & 3);
    // Must precede the loop, which switches modulators on, for the restoring goes by those enabled
    // until now.
    RestoreModulatorTargetValues();
    for (RLFO& modulator : modulators) {
        if (modulator.index < wanted) {
            modulator.settings.parameters[RModulatorSettings::Enabled].value = true;
            modulator.Randomize();
        } else {
            modulator.RestoreTargetValues();
        }
    }
    plugin.ResetInterpolation();
}

void RModulation::RandomizeEnabled() {
    RestoreModulatorTargetValues();
    for (RLFO& modulator : modulators)
        if (modulator.IsEnabled()) modulator.Randomize();
    plugin.ResetInterpolation();
}

void RModulation::RandomizeModulators() {
    if (RRandom::NextBit()) return RandomizeAll();
    for (RLFO& modulator : modulators) modulator.RestoreTargetValues();
}
