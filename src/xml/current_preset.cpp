#include "xml/current_preset.h"

namespace {
constexpr const char *kIndex = "CurrentPresetIndex", *kName = "CurrentPresetName",
                     *kCheckSum = "CurrentPresetCheckSum";
}

void RCurrentPreset::RemoveFrom(RXmlItem& settings) {
    for (const char* key : {kIndex, kName, kCheckSum}) settings.RemoveAttribute(key);
}

void RCurrentPreset::ReadWriteXML(const RXmlContext& xml) {
    if (!xml.IsSaving() && !xml.GetItem().HasAttribute(kIndex)) return;
    const RLocker locker(lock);
    RPresetMark stored = xml.IsSaving() && !mark.isGuess ? mark : RPresetMark{mark.index};
    xml.Keep(kIndex, stored.index, -1);
    xml.Sparse(kName, stored.name, {});
    xml.Sparse(kCheckSum, stored.checkSum, 0);
    // By now another preset may have been given the name.
    stored.hasOwnName = false;
    if (!xml.IsSaving()) mark = std::move(stored);
}
