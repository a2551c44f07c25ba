#pragma once
#include <optional>

#include "xml/xml_context.h"

/// Stores a table of objects, each in an item that ends in its number. An object without contents has none,
/// and a missing item resets the object. What is damaged throws when all others are loaded.
template <class Table, class IsInUse, class Store, class Reset>
void StoreNumberedItems(const RXmlContext& xml, const RString& prefix, Table& table, IsInUse&& isInUse,
                        Store&& store, Reset&& reset) {
    std::optional<RException> damage;
    for (size_t i = 0; i < table.size(); i++) {
        const RString name = prefix + RString::FromInteger(static_cast<int64_t>(i));
        if (!xml.IsSaving()) {
            try {
                if (RXmlItem* item = xml.GetItem().FindSubItem(name))
                    store(table[i], RXmlContext::Load(*item));
                else
                    reset(table[i]);
            } catch (const RException& exception) {
                damage = exception;
            }
            continue;
        }
        xml.GetItem().RemoveSubItems(name);
        if (isInUse(table[i])) store(table[i], RXmlContext::Store(xml.GetItem().AddSubItem(name)));
    }
    if (damage) throw *damage;
}

/// Adds to a stored table what it left out: `store` writes an object that has no item although it `isMoved`,
/// and `complete` is called for every object that has one then.
template <class Table, class IsMoved, class Store, class Complete>
void CompleteNumberedItems(RXmlItem& list, const RString& prefix, Table& table, IsMoved&& isMoved,
                           Store&& store, Complete&& complete) {
    for (size_t i = 0; i < table.size(); i++) {
        const RString name = prefix + RString::FromInteger(static_cast<int64_t>(i));
        if (!list.FindSubItem(name) && isMoved(table[i]))
            store(table[i], RXmlContext::Store(list.AddSubItem(name)));
        if (RXmlItem* item = list.FindSubItem(name)) complete(table[i], *item);
    }
}
