/*
 * Keeps the elements of a document as a tree that can be copied, moved, searched and changed.
 * Attributes stay sorted by name, so LowerBound serves both for looking one up and for finding the
 * place of a new one. Sub-items keep their order and are searched from the front. An item owns its
 * sub-items while they point back at it, so whatever puts one in or takes one out must set the
 * parent pointer too.
 */
#include "xml/xml_item.h"

#include <algorithm>

#include "core/string_format.h"

namespace {
/// Index of the first attribute whose name is not below `name`.
int LowerBound(const RArray<RXmlItem::Attribute>& attributes, const RString& name) {
    // With "gain" and "pan" stored, "mix" gives 1, the place where it belongs, and "zoom" gives 2,
    // which is the count. Callers must check both the index and the name before they use the
    // entry.
    const auto found = std::lower_bound(attributes.begin(), attributes.end(), name,
                                        [](const RXmlItem::Attribute& attribute, const RString& n) {
                                            return attribute.name.CompareNoCase(n) < 0;
                                        });
    return static_cast<int>(found - attributes.begin());
}
}  // namespace

RXmlItem::RXmlItem(const RXmlItem& other) : name(other.name), text(other.text), attributes(other.attributes) {
    for (const RXmlItem& item : other.subItems) AddSubItem(std::make_unique<RXmlItem>(item));
}

RXmlItem& RXmlItem::operator=(const RXmlItem& other) {
    // The copy is finished before anything here changes, so assigning an item one of its own
    // sub-items works.
    return *this = RXmlItem(other);
}

RXmlItem::RXmlItem(RXmlItem&& other) {
    *this = std::move(other);
}

RXmlItem& RXmlItem::operator=(RXmlItem&& other) {
    RXmlItem old;  // dies last, as `other` may stand inside this item
    std::swap(old.subItems, subItems);
    name = std::move(other.name);
    text = std::move(other.text);
    attributes = std::move(other.attributes);
    std::swap(subItems, other.subItems);
    // They still point at `other`. The item's own parent is left alone, as the place in the tree
    // does not move.
    for (RXmlItem& item : subItems) item.parent = this;
    return *this;
}

void RXmlItem::Clear() {
    name.Release();
    text.Release();
    attributes.Clear();
    subItems.Clear();
}

void RXmlItem::AppendText(const RString& piece) {
    if (!text.IsEmpty()) text += u' ';
    text += piece;
}

const RString* RXmlItem::FindAttribute(const RString& attribute) const {
    const int at = LowerBound(attributes, attribute);
    return at < attributes.Count() && attributes[at].name.EqualsNoCase(attribute) ? &attributes[at].value
                                                                                  : nullptr;
}

RString RXmlItem::GetAttribute(const RString& attribute, const RString& missing) const {
    const RString* value = FindAttribute(attribute);
    return value ? *value : missing;
}

const RString& RXmlItem::GetRequiredAttribute(const RString& attribute) const {
    if (const RString* value = FindAttribute(attribute)) return *value;
    throw RException(RStringFormat("Could not find required attribute ({0}).") << attribute);
}

void RXmlItem::SetAttribute(const RString& attribute, const RString& value) {
    // An existing name keeps its spelling: setting "Gain" where "gain" stands changes the value
    // only.
    if (const RString* old = FindAttribute(attribute))
        const_cast<RString&>(*old) = value;
    else
        attributes.Insert(LowerBound(attributes, attribute), {attribute, value});
}

void RXmlItem::SetAttributes(RArray<Attribute> list) {
    // With a sort that leaves equal names in order, a=1, a=2 ends as a=2, a=1, and a lookup finds
    // the 2.
    std::reverse(list.begin(), list.end());
    list.Sort([](const Attribute& a, const Attribute& b) { return a.name.CompareNoCase(b.name); });
    attributes = std::move(list);
}

void RXmlItem::RemoveAttribute(const RString& attribute) {
    if (HasAttribute(attribute)) attributes.RemoveAt(LowerBound(attributes, attribute));
}

RXmlItem* RXmlItem::FindSubItem(const RString& item) const {
    for (RXmlItem& candidate : subItems)
        if (candidate.name.EqualsNoCase(item)) return &candidate;
    return nullptr;
}

RXmlItem& RXmlItem::GetRequiredSubItem(const RString& item) const {
    if (RXmlItem* found = FindSubItem(item)) return *found;
    throw RException(RStringFormat("Could not find required subitem ({0}).") << item);
}

RXmlItem& RXmlItem::GetOrAddSubItem(const RString& item) {
    RXmlItem* found = FindSubItem(item);
    return found ? *found : AddSubItem(item);
}

RXmlItem* RXmlItem::FindSubItemByAttribute(const RString& item, const RString& attribute,
                                           const RString& value) const {
    for (RXmlItem& candidate : subItems) {
        if (!candidate.name.EqualsNoCase(item)) continue;
        const RString* found = candidate.FindAttribute(attribute);
        if (found && found->EqualsNoCase(value)) return &candidate;
    }
    return nullptr;
}

RXmlItem& RXmlItem::AddSubItem(const RString& item) {
    return AddSubItem(std::make_unique<RXmlItem>(item));
}

RXmlItem& RXmlItem::AddSubItem(std::unique_ptr<RXmlItem> item, int index) {
    item->parent = this;
    // Insert tells where the item went, as the default index INT_MAX is no position in the list.
    return *subItems[subItems.Insert(index, std::move(item))];
}

std::unique_ptr<RXmlItem> RXmlItem::TakeSubItem(int index) {
    std::unique_ptr<RXmlItem> item = subItems.Take(index);
    // The caller owns the item now, and a parent that stayed set could be destroyed before it.
    item->parent = nullptr;
    return item;
}

void RXmlItem::RemoveSubItems(const RString& item) {
    // From the end, so that a removal does not move the items still to be looked at.
    for (int i = subItems.Count() - 1; i >= 0; i--)
        if (subItems[i]->name.EqualsNoCase(item)) subItems.RemoveAt(i);
}
