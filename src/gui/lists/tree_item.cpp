/*
 * Keeps the nodes of a tree: each owns its children and knows its parent and its index among its
 * siblings. Every change to a child list renumbers the nodes behind it, so a sibling is found
 * without a search. Nodes that load on demand fill their list at the first GetChildren and lose it
 * when closed.
 */
#include "gui/lists/tree_item.h"

#include "core/path.h"
#include "gui/lists/row_support.h"

RTreeItem& RTreeItem::AddChild(std::unique_ptr<RTreeItem> child, int index) {
    RTreeItem& added = *child;
    added.parent = this;
    // Numbering starts at the index that Insert returns, as the requested one is INT_MAX by
    // default.
    NumberChildrenFrom(children.Insert(index, std::move(child)));
    return added;
}

void RTreeItem::RemoveChild(const RTreeItem& child) {
    const int index = children.Find(&child);
    children.RemoveAt(index);
    NumberChildrenFrom(index);
}

void RTreeItem::NumberChildrenFrom(int index) {
    for (; index < children.Count(); index++) children[index]->place = index;
}

void RTreeItem::DeleteSubItems() {
    children.Clear();
    loaded = false;
}

RList<RTreeItem> RTreeItem::ReleaseSubItems() {
    for (RTreeItem& child : children) child.parent = nullptr;
    loaded = false;
    return std::exchange(children, {});
}

const RList<RTreeItem>& RTreeItem::GetChildren() {
    // The flag is set before loading, so LoadChildren may itself call GetChildren without starting
    // over.
    if (loadsOnDemand && !std::exchange(loaded, true)) LoadChildren();
    return children;
}

RTreeItem* RTreeItem::FindChild(const RString& name) {
    if (name.IsEmpty()) return nullptr;
    RTreeItem* alike = nullptr;
    for (RTreeItem& child : GetChildren()) {
        const RString identity = child.GetIdentity();
        if (identity == name) return &child;
        // The search goes on, as an exact match may follow: among "Readme" and "README", "README"
        // finds the second and "readme" the first.
        if (!alike && identity.EqualsNoCase(name)) alike = &child;
    }
    return alike;
}

RTreeItem* RTreeItem::FindById(int64_t id) {
    if (data == id) return this;
    for (RTreeItem& child : children)
        if (RTreeItem* found = child.FindById(id)) return found;
    return nullptr;
}

RTreeItem* RTreeItem::GetSibling(int distance) const {
    const int index = place + distance;
    return parent && index >= 0 && index < parent->children.Count() ? parent->children[index] : nullptr;
}

bool RTreeItem::Contains(const RTreeItem* other) const {
    while (other && other != this) other = other->parent;
    return other != nullptr;
}

RString RTreeItem::GetFullPath() const {
    return parent ? RPath::Combine(parent->GetFullPath(), GetIdentity()) : RString();
}

void RTreeItem::SetOpen(bool newOpen) {
    open = newOpen;
    // Pointers to nodes below are invalid after this.
    if (!open && loadsOnDemand) DeleteSubItems();
}

RTreeControlItem* RTreeControlItem::LoadFromXml(const RXmlItem& element) {
    RContentData& caption = content.Edit();
    caption.textFlags = kCaptionText;
    caption.alignment = RAlignment::Left;
    caption.LoadAttributes(element);
    LoadFeatures(element);
    SetOpen(AttributeOr(element, "open", IsOpen()));
    RTreeControlItem* last = selected ? this : nullptr;
    ForEachItemElement(element, [&](const RXmlItem& child) {
        // Later marks replace earlier ones, so a marked child wins over its marked parent.
        if (RTreeControlItem* found = AddChild<RTreeControlItem>().LoadFromXml(child)) last = found;
    });
    return last;
}
