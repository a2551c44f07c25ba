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

/// Whether two items hold the same.
inline bool AreEqual(const RXmlItem& a, const RXmlItem& b) {
    const RList<RXmlItem>&inA = a.GetSubItems(), &inB = b.GetSubItems();
    bool areEqual = a.GetName() == b.GetName() && a.GetText() == b.GetText() && inA.Count() == inB.Count() &&
                    std::ranges::equal(a.GetAttributes(), b.GetAttributes(), [](auto& one, auto& other) {
                        return one.name == other.name && one.value == other.value;
                    });
    for (int i = 0; areEqual && i < inA.Count(); i++) areEqual = AreEqual(*inA[i], *inB[i]);
    return areEqual;
}

/// Adds to the stored table `list` what it left out. An object without an item gets one, unless that would be
/// the same as in `initial`, and `complete` is called for every item.
template <class Table, class Store, class Complete>
void CompleteNumberedItems(RXmlItem& settings, const RXmlItem& initial, const RString& list,
                           const RString& prefix, Table& table, Store&& store, Complete&& complete) {
    RXmlItem& stored = settings.GetOrAddSubItem(list);
    const RXmlItem* initialList = initial.FindSubItem(list);
    for (size_t i = 0; i < table.size(); i++) {
        RXmlItem item(prefix + RString::FromInteger(static_cast<int64_t>(i)));
        if (RXmlItem* present = stored.FindSubItem(item.GetName())) {
            complete(table[i], *present);
            continue;
        }
        store(table[i], RXmlContext::Store(item));
        complete(table[i], item);
        const RXmlItem* unmoved = initialList ? initialList->FindSubItem(item.GetName()) : nullptr;
        if (!unmoved || !AreEqual(item, *unmoved)) stored.AddSubItem(item.GetName()) = std::move(item);
    }
}
