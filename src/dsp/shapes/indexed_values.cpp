/*
 * Saves or loads rows of numbers, one attribute for each index. Both directions share a loop and
 * build the same key, so a change to the naming applies to both.
 */
#include "dsp/shapes/indexed_values.h"

namespace {

/// Older files keep an entry in the "value" of a sub-item.
RString EntryText(const RXmlItem& item, const RString& key) {
    // A sub-item wins over an attribute of the same name.
    if (const RXmlItem* entry = item.FindSubItem(key)) return entry->GetRequiredAttribute("value");
    return item.GetAttribute(key);
}

}  // namespace

void ReadWriteIndexedFloats(const RXmlContext& xml, float* values, int count, const RString& prefix,
                            float lowest, float highest) {
    for (int i = 0; i < count; ++i) {
        const RString key = prefix + RString::FromInteger(i);
        if (xml.IsSaving())
            xml.GetItem().SetAttribute(key, RString::FromDouble(values[i], 6));
        else
            WriteWhole(values[i], static_cast<float>(std::clamp<double>(
                                      EntryText(xml.GetItem(), key).ToDouble(), lowest, highest)));
    }
}

void ReadWriteIndexedBytes(const RXmlContext& xml, int8_t* values, int count, const RString& prefix,
                           int8_t highest) {
    for (int i = 0; i < count; ++i) {
        const RString key = prefix + RString::FromInteger(i);
        // Clamped as 64 bits before it is narrowed: with a highest value of 5, a stored 300
        // becomes 5 instead of wrapping round to 44. Saving removes the entry of a 0, or one from
        // an earlier save would return on loading.
        if (!xml.IsSaving())
            WriteWhole(values[i], static_cast<int8_t>(std::clamp<int64_t>(
                                      EntryText(xml.GetItem(), key).ToInteger(), 0, highest)));
        else if (values[i])
            xml.GetItem().SetAttribute(key, values[i]);
        else
            xml.GetItem().RemoveAttribute(key);
    }
}
