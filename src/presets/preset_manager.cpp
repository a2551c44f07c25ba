#include "presets/preset_manager.h"

#include <algorithm>

#include "core/file.h"
#include "core/random.h"
#include "presets/preset_merge.h"
#include "xml/xml_file.h"

namespace {

RArray<RString> NamesOf(const RArray<RXmlItem*>& presets) {
    RArray<RString> names;
    for (const RXmlItem* preset : presets) names.Append(preset->GetAttribute("name"));
    return names;
}

/// Where the preset stands by now that came next to one that is gone: behind the nearest of those in front
/// that are left. Of several with its name, the one that has moved least is meant.
int FindGap(const RArray<RXmlItem*>& presets, const RPresetMark& gone) {
    const RArray<RString> names = NamesOf(presets);
    if (gone.before.IsEmpty()) return std::clamp(gone.index, 0, names.Count());
    for (int i = gone.before.Count() - 1; i >= 0; i--) {
        int nearest = -1;
        for (int place = 0; place < names.Count(); place++)
            if (names[place] == gone.before[i] &&
                (nearest < 0 || std::abs(place - i) < std::abs(nearest - i)))
                nearest = place;
        if (nearest >= 0) return nearest + 1;
    }
    return 0;
}

/// A song finds other contents under the name and at the place that it stored. It may be another preset, so
/// "Replace" must not take it, but steps go on from here.
bool WasReplaced(const RArray<RXmlItem*>& presets, const RPresetMark& mark) {
    return mark.source == RPresetMark::Song && mark.index >= 0 && mark.index < presets.Count() &&
           presets[mark.index]->GetAttribute("name") == mark.name &&
           CountPresets(presets, mark.name) > mark.namesakes;  // or it is the next one
}

/// Moves a file from the folder above, where earlier versions kept it. What both files have under one name
/// stays in the old one, so that nothing is lost.
void MoveOldFile(const RString& oldPath, const RPresetLibrary& library) {
    const RString& path = library.GetPath();
    if (!RFile::Exists(path)) {
        RFile::CreatePath(RPath::GetDirectory(path));
        return RFile::Rename(oldPath, path);
    }
    RXmlItem old;
    bool isWhole = false;
    old.LoadFromFile(oldPath, &isWhole);
    RPresetMerge merged;
    library.ChangeWithoutCompacting([&](RXmlItem& root) {
        merged = MergePresetTrees(root, old, 0);
        return merged.added > 0;
    });
    if (merged.skipped > 0 || !isWhole)
        PutFileAside(oldPath, "merged");
    else
        RFile::Delete(oldPath);
}

}  // namespace

RPresetLibrary RPresetManager::GetLibrary() const {
    const RString folder = RFile::GetSystemPath(RFile::SystemPath::userdata);
    const RString file = name + "presets.xml";
    RPresetLibrary library(RPath::Combine(folder, file), name + "presets");
    const RString oldPath = RPath::Combine(RPath::GetDirectory(folder), file);
    if (RFile::Exists(oldPath))
        Guarded(("Merge " + oldPath).ToNarrow().c_str(), [&] { MoveOldFile(oldPath, library); });
    return library;
}

RArray<RXmlItem*> RPresetManager::ReadPresets(RXmlItem& root) const {
    try {
        root = GetLibrary().Read();
    } catch (const RException&) {
        return {};
    }
    return CollectPresets(root);
}

bool RPresetManager::ApplyPresetNode(const RXmlItem& preset) {
    return ApplySettings(ExpandPreset(preset));
}

bool RPresetManager::ApplySettings(RXmlItem settings) {
    // In front of the load: a host may save while it hears the new values.
    RCurrentPreset::RemoveFrom(settings);
    if (!target.LoadPreset(std::move(settings))) return false;
    onChange.Post({});
    return true;
}

int RPresetManager::FindCurrentPreset(const RArray<RXmlItem*>& presets) {
    if (presets.IsEmpty()) return -1;  // perhaps the file cannot be read just now
    return currentPreset.Edit([&](RPresetMark& mark) {
        const int index = FindMarkedPreset(presets, mark);
        if (index < 0) return index;
        const bool isGuess = mark.source <= RPresetMark::Guess;
        mark = MarkPreset(presets, index);
        if (isGuess) mark.source = RPresetMark::Guess;
        return index;
    });
}

bool RPresetManager::LoadAdjacentPreset(int delta, const RPresetFilter& isSuitable) {
    RXmlItem root;
    const RArray<RXmlItem*> presets = ReadPresets(root);
    const int64_t count = presets.Count();
    if (count == 0) return false;
    const bool isGone = FindCurrentPreset(presets) < 0;
    const RPresetMark current = currentPreset.Get();
    int64_t index = int64_t(current.index) + delta;
    // Both neighbours of a deleted preset are one step away. A bare index counts as it is.
    const bool isBare = current.source == RPresetMark::BareIndex && current.index >= 0;
    if (isGone && !isBare && !WasReplaced(presets, current))
        index = int64_t(FindGap(presets, current)) + delta - (delta > 0);
    if (index < 0) index = std::max<int64_t>(index + 100 * count, 0);
    int next = static_cast<int>(index % count);
    for (int tried = 1; isSuitable && !isSuitable(*presets[next]); tried++) {
        if (tried == count) return false;
        next = static_cast<int>((next + (delta < 0 ? count - 1 : 1)) % count);
    }
    currentPreset.Set(MarkPreset(presets, next));
    ApplyPresetNode(*presets[next]);
    return true;
}

bool RPresetManager::LoadRandomPreset(const RPresetFilter& isSuitable) {
    RXmlItem root;
    const RArray<RXmlItem*> presets = ReadPresets(root);
    RArray<int> suitable;
    for (int i = 0; i < presets.Count(); i++)
        if (!isSuitable || isSuitable(*presets[i])) suitable.Append(i);
    if (suitable.IsEmpty()) return false;
    const int index = suitable[RRandom::NextBelow(suitable.Count())];
    ApplyPresetNode(*presets[index]);
    currentPreset.Set(MarkPreset(presets, index));
    return true;
}

RArray<RString> RPresetManager::GetPresetNames() const {
    RXmlItem root;
    return NamesOf(ReadPresets(root));
}

bool RPresetManager::LoadPresetAt(int index) {
    RXmlItem root;
    const RArray<RXmlItem*> presets = ReadPresets(root);
    if (index < 0 || index >= presets.Count() || !ApplyPresetNode(*presets[index])) return false;
    currentPreset.Set(MarkPreset(presets, index));
    return true;
}

bool RPresetManager::StoreCurrentPreset(const RArray<RString>& names) {
    RXmlItem settings;
    target.StorePreset(settings);
    std::optional<RPresetMark> stored;
    GetLibrary().Change([&](RXmlItem& root) {
        const RArray<RXmlItem*> presets = CollectPresets(root);
        const int index = currentPreset.Get().index;
        if (index < 0 || index >= presets.Count() || !std::ranges::equal(NamesOf(presets), names))
            return false;
        ReplacePresetSettings(*presets[index], settings);
        stored = MarkPreset(presets, index);
        return true;
    });
    if (stored) currentPreset.Set(*stored);
    return stored.has_value();
}

void RPresetManager::AddPreset(const std::optional<RString>& presetName, const RPresetFolder& folder,
                               bool makeCurrent) {
    RXmlItem preset("preset");
    target.StorePreset(preset);
    if (presetName) preset.SetAttribute("name", *presetName);
    const RPresetMark added = GetLibrary().AddPreset(folder, preset);
    if (makeCurrent) currentPreset.Set(added);
}

void RPresetManager::LoadPreset(const RPresetFolder& folder, const RPresetPlace& place) {
    RXmlItem root = GetLibrary().Read();
    RXmlItem& preset = FindPreset(root, folder, place);
    ApplyPresetNode(preset);
    const RArray<RXmlItem*> presets = CollectPresets(root);
    currentPreset.Set(MarkPreset(presets, presets.Find(&preset)));
}

void RPresetManager::ReplacePreset(const RPresetFolder& folder, const RPresetPlace& place) {
    RXmlItem settings;
    target.StorePreset(settings);
    currentPreset.Set(GetLibrary().ReplacePreset(folder, place, settings));
}
