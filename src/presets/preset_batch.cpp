/*
 * Walks through the names as they were at the start; stored is both the next index and the result,
 * since it rises only after a preset is stored.
 */
#include "presets/preset_batch.h"

int ProcessAllPresets(RPresetManager& manager, const std::function<bool(int index, int count)>& process) {
    const RArray<RString> names = manager.GetPresetNames();
    const int count = names.Count();
    int stored = 0;
    while (stored < count && manager.LoadPresetAt(stored) && process(stored, count) &&
           manager.StoreCurrentPreset(names))
        stored++;
    return stored;
}
