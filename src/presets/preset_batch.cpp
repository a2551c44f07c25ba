#include "presets/preset_batch.h"

int ProcessAllPresets(RPresetManager& manager, const std::function<bool(int index, int count)>& process) {
    const int count = manager.GetPresetCount();
    int stored = 0;
    while (stored < count && manager.LoadPresetAt(stored) && process(stored, count) &&
           manager.StoreCurrentPreset())
        stored++;
    return stored;
}
