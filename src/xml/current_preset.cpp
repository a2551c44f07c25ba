#include "xml/current_preset.h"

void RCurrentPreset::ReadWriteXML(const RXmlContext& xml) {
    constexpr const char* kIndex = "CurrentPresetIndex";
    if (!xml.IsSaving() && !xml.GetItem().HasAttribute(kIndex)) return;
    const RLocker locker(lock);
    RPresetMark stored = xml.IsSaving() && !mark.isGuess ? mark : RPresetMark{mark.index};
    xml.Keep(kIndex, stored.index, -1);
    xml.Sparse("CurrentPresetName", stored.name, {});
    xml.Sparse("CurrentPresetCheckSum", stored.checkSum, 0);
    // By now another preset may have been given the name.
    stored.hasOwnName = false;
    if (!xml.IsSaving()) mark = std::move(stored);
}
