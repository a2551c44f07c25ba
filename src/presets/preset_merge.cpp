/*
 * Merges one preset tree into another in two passes over each source folder, presets first and
 * subfolders second. Both are matched by name, ignoring case, against lists of the target made
 * beforehand, so matching sees only what the target held at the start. A folder that both sides
 * have is merged by recursion and its counts flow up; one that the target lacks is copied whole.
 */
#include "presets/preset_merge.h"

#include <map>

#include "presets/preset_file.h"

namespace {

struct NoCase {
    bool operator()(const RString& a, const RString& b) const { return a.CompareNoCase(b) < 0; }
};
/// The presets or folders of one folder by their names. A damaged file may have left a folder without one.
using ByName = std::multimap<RString, RXmlItem*, NoCase>;

ByName List(const RXmlItem& folder, bool (*wanted)(const RXmlItem&), const char* nameAttribute) {
    ByName found;
    for (RXmlItem& item : folder.GetSubItems())
        if (wanted(item)) found.emplace(item.GetAttribute(nameAttribute), &item);
    return found;
}

RXmlItem& AddCopy(RXmlItem& target, const RXmlItem& item) {
    return target.AddSubItem(std::make_unique<RXmlItem>(item));
}

}  // namespace

RPresetMerge MergePresetTrees(RXmlItem& target, const RXmlItem& source, int exchangeIndex) {
    RPresetMerge result;
    const ByName presets = List(target, IsPreset, "name");
    const ByName folders = List(target, IsPresetFolder, "Name");
    for (const RXmlItem& item : source.GetSubItems()) {
        if (!IsPreset(item)) continue;
        // A preset without the attribute matches nothing and is added each time, so merging the
        // same source twice adds it twice.
        const RString* name = item.FindAttribute("name");
        if (name && presets.contains(*name)) {
            result.skipped++;
            continue;
        }
        AddCopy(target, item).SetAttribute("ExchangeIndex", exchangeIndex);
        result.added++;
    }
    for (const RXmlItem& item : source.GetSubItems()) {
        if (!IsPresetFolder(item)) continue;
        const auto found = folders.find(item.GetAttribute("Name"));
        if (found != folders.end()) {
            const RPresetMerge below = MergePresetTrees(*found->second, item, exchangeIndex);
            result.added += below.added;
            result.skipped += below.skipped;
            continue;
        }
        // The marks go on the copy, so the source stays as it was.
        for (RXmlItem* preset : CollectPresets(AddCopy(target, item))) {
            preset->SetAttribute("ExchangeIndex", exchangeIndex);
            result.added++;
        }
    }
    return result;
}
