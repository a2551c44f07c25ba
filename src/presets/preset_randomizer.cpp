/*
 * Builds a random sound from the stored presets: it chooses a folder to draw from, takes one
 * preset as the start, crosses others into it one after another and applies the result. Each draw
 * removes its candidate, so none goes in twice.
 */
#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "presets/preset_manager.h"
#include "presets/settings_randomizer.h"

namespace {

struct Source {
    const RXmlItem* folder;
    bool mixesMany;  // more presets go into one result
};

/// Two folders of special names tell which presets take part; without them all do.
Source ChooseSource(const RXmlItem& root) {
    const RXmlItem* single = root.FindSubItemByAttribute("Directory", "Name", "Randomizer");
    // With both folders present a random bit decides; with only the multi folder it is taken
    // without a draw.
    if (!single || RRandom::NextBit())
        if (const RXmlItem* multi = root.FindSubItemByAttribute("Directory", "Name", "Randomizer Multi"))
            return {multi, true};
    return {single ? single : &root, false};
}

RXmlItem TakeAny(RArray<RXmlItem*>& candidates) {
    const int index = RRandom::NextBelow(candidates.Count());
    RXmlItem preset = ExpandPreset(*candidates[index]);
    candidates.RemoveAt(index);
    return preset;
}

}  // namespace

int RPresetManager::Randomize() {
    RXmlItem root;
    if (ReadPresets(root).IsEmpty()) return 0;
    const Source source = ChooseSource(root);
    // The candidates point into `root`, which has to outlive them.
    RArray<RXmlItem*> candidates = CollectPresets(*source.folder);
    const int count = candidates.Count();
    if (count < 2) return 0;

    // Never more than remain after the first draw: 2 presets give 1. From a multi folder 20 give
    // 8; otherwise the cube root of 20, about 2.7, gives 2.
    const int mixed = source.mixesMany ? std::clamp(count / 2, 1, 8)
                                       : std::clamp(static_cast<int>(std::pow(count, 0.3333)), 1, 5);
    RXmlItem result = TakeAny(candidates);
    for (int i = 0; i < mixed; i++) {
        RXmlItem other = TakeAny(candidates);
        RandomizeSettingsItem(result, other, true);
    }
    RCurrentPreset::SetToNone(result);
    result.GetOrAddSubItem("ActivePreset").SetAttribute("Edit", 1);
    if (!ApplySettings(std::move(result))) return 0;
    return source.mixesMany ? count * count : count;
}
