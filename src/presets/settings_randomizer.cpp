/*
 * Walks two trees together. Matched elements are kept, replaced or crossed further and then leave
 * the source, so the second loop sees only what the target lacked.
 */
#include "presets/settings_randomizer.h"

#include "core/random.h"

void RandomizeSettingsItem(RXmlItem& target, RXmlItem& source, bool deep) {
    // The order of the draws decides the result.
    if (RRandom::NextBit()) target.SetText(source.GetText());

    for (RXmlItem& item : target.GetSubItems()) {
        RXmlItem* match = source.FindSubItem(item.GetName());
        if (!match) continue;
        // Of the eight values 0 keeps the element, 1 replaces it and 2 to 7 go deeper.
        const uint32_t choice = RRandom::Next() & 7;
        if (choice == 1) item = *match;
        if (choice > 1 && deep) RandomizeSettingsItem(item, *match, true);
        // Comes last because the match is read above. A further element of this name then pairs
        // with another one.
        source.TakeSubItem(source.GetSubItems().Find(match));
    }
    for (const RXmlItem& item : source.GetSubItems()) {
        if (!RRandom::NextBit()) continue;
        RXmlItem& added = target.AddSubItem(item.GetName());
        added.SetText(item.GetText());
        for (const RXmlItem::Attribute& attribute : item.GetAttributes())
            added.SetAttribute(attribute.name, attribute.value);
    }
    for (const RXmlItem::Attribute& attribute : source.GetAttributes())
        if (RRandom::NextBit()) target.SetAttribute(attribute.name, attribute.value);
}
