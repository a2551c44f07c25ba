#pragma once
#include "xml/xml_item.h"

/// What the iterators have in common: the item that `Next` returned last.
class RXmlIterator {
public:
    RXmlItem& GetCurrent() const { return current ? *current : Refuse(); }

protected:
    static RXmlItem& Refuse() { throw RException("XML item iterator has not been initialized."); }

    RXmlItem* current = nullptr;
};

/// Visits the sub-items of one name, also those that are added meanwhile.
class RXmlItemIterator : public RXmlIterator {
public:
    RXmlItemIterator(const RXmlItem& owner, const RString& name) : items(owner.GetSubItems()), name(name) {}

    /// Null at the end.
    RXmlItem* Next() {
        while (next < items.Count() && !items[next]->GetName().EqualsNoCase(name)) next++;
        return current = next < items.Count() ? items[next++] : nullptr;
    }

private:
    const RList<RXmlItem>& items;
    RString name;
    int next = 0;
};

/// Visits everything below an item: each element before its sub-items. An element's sub-items are looked at
/// when the visitor moves on, so it may change them.
class RXmlTreeIterator : public RXmlIterator {
public:
    explicit RXmlTreeIterator(RXmlItem& root) { current = &root; }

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
        if (!current || open.IsEmpty()) Refuse();
        open.Last().item->TakeSubItem(--open.Last().next);
        current = nullptr;
    }

private:
    struct Level {
        RXmlItem* item;
        int next;
    };
    RArray<Level> open;  // the items above the current one
};
