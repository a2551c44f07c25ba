/*
 * Gives modulators new random settings and targets, or switches them off. Both rolling entries
 * pick modulators by a predicate and share `Randomize`, which switches all off before the chosen
 * ones get targets and come on again.
 */
#include "core/random.h"
#include "effect/modulation/modulation.h"

void RModulation::RestoreModulatorTargetValues() {
    const RLocker processing(plugin.processingLock);
    for (RLFO& modulator : modulators)
        if (modulator.IsEnabled()) modulator.targets.RestoreValues();
}

void RModulation::Randomize(const std::function<bool(const RLFO&)>& isWanted) {
    // The choice is made first, since the loop that restores values clears the switch that
    // `RandomizeEnabled` asks for.
    std::vector<RLFO*> wanted;
    for (RLFO& modulator : modulators)
        if (isWanted(modulator)) wanted.push_back(&modulator);
    for (RLFO* modulator : wanted) modulator->presets.Randomize();

    // While nothing moves them, parameters have the values that the new targets must give back one day.
    for (RLFO& modulator : modulators) modulator.RestoreTargetValues();
    for (RLFO* modulator : wanted) {
        modulator->targets.RandomizeTargets();
        modulator->targets.ResolveTargetsByName();
    }
    const RLocker processing(plugin.processingLock);
    for (RLFO* modulator : wanted) modulator->SetEnabled(true);
    plugin.ResetInterpolation();
}

void RModulation::RandomizeAll() {
    // Gives 0 to 3: at 2, modulators with an index below 2 are wanted.
    const int wanted = static_cast<int>(RRandom::Next() & 3);
    Randomize([&](const RLFO& modulator) { return modulator.index < wanted; });
}

void RModulation::RandomizeEnabled() {
    Randomize([](const RLFO& modulator) { return modulator.IsEnabled(); });
}

void RModulation::RandomizeModulators() {
    if (RRandom::NextBit()) return RandomizeAll();
    for (RLFO& modulator : modulators) modulator.RestoreTargetValues();
}
