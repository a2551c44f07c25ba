/*
 * Keeps the mark of the current preset in a settings item and reads it back under a lock. The
 * index attribute decides whether an item holds a mark at all.
 */
#include "xml/current_preset.h"

namespace {
constexpr const char *kIndex = "CurrentPresetIndex", *kName = "CurrentPresetName",
                     *kCheckSum = "CurrentPresetCheckSum", *kNamesakes = "CurrentPresetNamesakes";
}

void RCurrentPreset::RemoveFrom(RXmlItem& settings) {
    for (const char* key : {kIndex, kName, kCheckSum, kNamesakes}) settings.RemoveAttribute(key);
}

void RCurrentPreset::SetToNone(RXmlItem& settings) {
    if (settings.HasAttribute(kIndex)) {
        RemoveFrom(settings);
        // Only items that had a mark get the -1; the search goes on below them either way.
        settings.SetAttribute(kIndex, -1);
    }
    for (RXmlItem& item : settings.GetSubItems()) SetToNone(item);
}

void RCurrentPreset::ReadWriteXML(const RXmlContext& xml) {
    if (!xml.IsSaving() && !xml.GetItem().HasAttribute(kIndex)) return;
    const RLocker locker(lock);
    RPresetMark stored{mark.index};
    // Marks with a source below Song are saved with their index alone.
    if (xml.IsSaving() && mark.source >= RPresetMark::Song) stored = mark;
    xml.Keep(kIndex, stored.index, -1);
    xml.Sparse(kName, stored.name, {});
    xml.Sparse(kCheckSum, stored.checkSum, 0);
    xml.Sparse(kNamesakes, stored.namesakes, 0);
    if (xml.IsSaving()) return;
    // A checksum other than 0 shows on loading that the full mark was saved.
    if (stored.checkSum != 0) stored.source = RPresetMark::Song;
    mark = std::move(stored);
}
