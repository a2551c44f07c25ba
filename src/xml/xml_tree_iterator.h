#pragma once
#include "xml/xml_item.h"

/// Visits everything below an item: each element before its sub-items. An element's sub-items are looked at
/// when the visitor moves on, so it may change them.
class RXmlTreeIterator {
public:
    explicit RXmlTreeIterator(RXmlItem& root) : current(&root) {}

    /// Null at the end.
    RXmlItem* Next() {
        if (current) open.Append({current, 0});
        current = nullptr;
        while (!open.IsEmpty() && !current) {
            Level& level = open.Last();
            if (level.next < level.item->GetSubItems().Count())
                current = level.item->GetSubItems()[level.next++];
            else
                open.RemoveAt(open.Count() - 1);
        }
        return current;
    }
    /// Removes the item that `Next` returned last, with all below it.
    void DeleteCurrent() {
        if (!current || open.IsEmpty()) throw RException("XML item iterator has not been initialized.");
        open.Last().item->TakeSubItem(--open.Last().next);
        current = nullptr;
    }

private:
    struct Level {
        RXmlItem* item;
        int next;
    };
    RArray<Level> open;  // the items above the current one
    RXmlItem* current;
};
