/*
 * Shows the folders of a preset document as a tree and keeps the view steady when the document is
 * replaced. New nodes are built against the old ones, which supply the open state; then the scroll
 * position is restored and the current folder selected. Each node refers to its XML element, whose
 * address also serves as its id.
 */
#include "editor/presets/preset_folder_tree.h"

#include "core/translate.h"

namespace {

/// While the number of folders is the same, one with another name was renamed.
RTreeItem* FindEarlier(RTreeItem* parent, const RPresetPlace& place, int count) {
    // A folder whose parent is new has no earlier node either, so its whole subtree starts open.
    if (!parent) return nullptr;
    const RList<RTreeItem>& children = parent->GetChildren();
    return children.Count() == count ? children[place.position] : parent->FindChild(place.name);
}

// Siblings may share a name. Among A, B, A, the place A at 0 stops at the first; A at 1 never
// meets its position and yields the last A, at 2.
RTreeItem* FindFolderNode(RTreeItem& parent, const RPresetPlace& place) {
    RTreeItem* found = nullptr;
    for (int i = 0; i < parent.GetChildren().Count(); i++) {
        if (parent.GetChildren()[i]->GetIdentity() != place.name) continue;
        found = parent.GetChildren()[i];
        if (i == place.position) break;
    }
    return found;
}

}  // namespace

RPresetFolderNode::RPresetFolderNode(const RPresetFolderTree& source, RTreeItem* earlier)
    : element(*source.item), folder(source.folder) {
    // SelectFolderOf finds the node again by this address.
    data = reinterpret_cast<intptr_t>(source.item);
    const int count = static_cast<int>(source.children.size());
    for (const RPresetFolderTree& child : source.children)
        AddChild<RPresetFolderNode>(child, FindEarlier(earlier, child.folder[folder.Count()], count));
    // An earlier node without children tells nothing about the user's wish, so its folder stays
    // open and a first subfolder is seen.
    if (earlier && !earlier->GetChildren().IsEmpty()) SetOpen(earlier->IsOpen());
}

RContentDataPtr RPresetFolderNode::GetContent() const {
    if (GetParent()) return GetIdentity();
    RContentDataPtr content = RTranslate("Default");
    content.Edit().font = RStdFont::Italic;
    return content;
}

RString RPresetFolderNode::GetIdentity() const {
    return folder.IsEmpty() ? RString() : folder[folder.Count() - 1].name;
}

void RPresetFolderTreeControl::ShowDocument(const RXmlItem& document, const RPresetFolder& current) {
    // Kept as a row number, because the items themselves are replaced by SetRoot.
    const int topRow = GetItemIndex(GetFirstVisibleItem());
    SetRoot<RPresetFolderNode>(BuildPresetFolderTree(document), GetRootItem());
    SetFirstVisible(GetItemAt(topRow));
    SelectFolder(current);
}

RPresetFolderNode& RPresetFolderTreeControl::GetCurrent() const {
    auto* selected = GetSelected<RPresetFolderNode>();
    return selected ? *selected : *GetRootItem<RPresetFolderNode>();
}

void RPresetFolderTreeControl::SelectFolder(const RPresetFolder& folder) {
    RTreeItem* node = GetRootItem();
    for (const RPresetPlace& place : folder) {
        RTreeItem* child = FindFolderNode(*node, place);
        if (!child) break;
        node = child;
    }
    Select(*node);
}

void RPresetFolderTreeControl::SelectFolderOf(const RXmlItem& preset) {
    if (RTreeItem* node = GetRootItem()->FindById(reinterpret_cast<intptr_t>(preset.GetParent())))
        Select(*node);
}

void RPresetFolderTreeControl::Select(RTreeItem& node) {
    // A node within a closed folder has no row to scroll to, so its ancestors are opened and the
    // control updated before EnsureVisible.
    for (RTreeItem* above = node.GetParent(); above; above = above->GetParent()) above->SetOpen(true);
    SetSelected(&node);
    Update();
    EnsureVisible(&node);
}
