/*
 * Builds a tree from its XML description, and stores and restores what changes in use: open nodes,
 * checks, the selected node and the first visible one. The stored element mirrors the tree: the
 * root writes its attributes into the state itself, and nodes below it become nested "item"
 * elements named by identity. Selection and scroll position are stored as separate paths of names.
 * Restoring clears everything first, then sets checks and open nodes, and only then follows the
 * paths.
 */
#include "core/translate.h"
#include "gui/lists/row_support.h"
#include "gui/lists/tree_control.h"

namespace {
/// One element for each name from below the root down to the node.
void AppendPath(const RTreeItem& item, RXmlItem& path) {
    if (!item.GetParent()) return;
    // Ancestors go first, so a node C in B in A gives A, B, C, the order in which LoadItemPath
    // descends.
    AppendPath(*item.GetParent(), path);
    if (!item.GetIdentity().IsEmpty()) path.AddSubItem("item").SetAttribute("id", item.GetIdentity());
}

bool StoreItemPath(const RTreeItem* item, RXmlItem& state, const RString& key) {
    if (!item) return false;
    RXmlItem& path = state.AddSubItem(key);
    AppendPath(*item, path);
    return !path.GetSubItems().IsEmpty();
}

void ClearItemStates(RTreeItem& item) {
    item.ClearState();
    // Closing deletes children made on demand, so the loop below then finds none; fixed children
    // are still visited.
    item.SetOpen(false);
    for (RTreeItem& child : item.GetLoadedChildren()) ClearItemStates(child);
}
}  // namespace

void RTreeControl::Load(const RXmlItem& element) {
    RControl::Load(element);
    ReadOption(element, "showroot", showRoot);
    ReadOption(element, "itemchecks", itemChecks);
    SetItemHeight(AttributeOr(element, "itemheight", itemHeight));
    ReadAttribute(element, "minvisiblerows", minimumVisibleRows);
    LoadItems(element);
}

void RTreeControl::LoadItems(const RXmlItem& element) {
    auto top = std::make_unique<RTreeControlItem>();
    const RXmlItem* description = element.FindSubItem("item");
    RTreeItem* marked = description ? top->LoadFromXml(*description) : nullptr;
    SetRoot(std::move(top));
    // The pointer is still good after the move, which hands over ownership but leaves the nodes
    // where they are.
    if (marked) SetSelected(marked);
}

bool RTreeControl::StoreState(RXmlItem& state) const {
    state = RXmlItem(state.GetName());
    bool stored = RControl::StoreState(state);
    stored |= StoreItemPath(selected, state, "selected");
    stored |= StoreItemPath(GetFirstVisibleItem(), state, "firstvisible");
    if (rootItem) StoreItemState(*rootItem, state);
    return stored;
}

/// Looks only at children that exist, so storing never reads a folder.
bool RTreeControl::StoreItemState(const RTreeItem& item, RXmlItem& state) const {
    const bool checked = itemChecks && item.GetCheck() != RCheckState::Off;
    // A hidden root counts as open, or its children would be skipped when there are no checks.
    const bool open = item.IsOpen() || IsHiddenRoot(&item);
    if (checked) state.SetAttribute("check", true);
    if (open) state.SetAttribute("open", true);
    // Below a closed node only checks are worth storing.
    if (!open && !itemChecks) return false;
    bool stored = checked || open;
    for (const RTreeItem& child : item.GetLoadedChildren()) {
        auto own = std::make_unique<RXmlItem>("item");
        // A child is attached only if it or something below it has state; one without a name could
        // not be found again.
        if (child.GetIdentity().IsEmpty() || !StoreItemState(child, *own)) continue;
        state.AddSubItem(std::move(own)).SetAttribute("id", child.GetIdentity());
        stored = true;
    }
    return stored;
}

void RTreeControl::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    if (!rootItem) return;
    // These go first, because closing nodes may delete the ones they point to.
    selected = firstVisible = nullptr;
    ClearItemStates(*rootItem);
    LoadItemState(*rootItem, state);
    SetSelected(LoadItemPath(state, "selected"), true);
    firstVisible = LoadItemPath(state, "firstvisible");
    if (IsLaidOut()) Update();
}

void RTreeControl::LoadItemState(RTreeItem& item, const RXmlItem& state) {
    if (itemChecks) item.SetCheck(CheckStateOf(AttributeOr(state, "check", 0)));
    // Opening or closing comes before the children, since closing later would delete those just
    // restored.
    item.SetOpen(AttributeOr(state, "open", false));
    ForEachItemElement(state, [&](const RXmlItem& own) {
        if (RTreeItem* child = item.FindChild(own.GetAttribute("id"))) LoadItemState(*child, own);
    });
}

/// The deepest node of the path that still exists. The first row stands in for a root that nobody sees.
RTreeItem* RTreeControl::LoadItemPath(const RXmlItem& state, const RString& key) const {
    RTreeItem *reached = rootItem.get(), *next = reached;
    if (const RXmlItem* path = state.FindSubItem(key))
        ForEachItemElement(*path, [&](const RXmlItem& level) {
            // After the first missing name `next` stays null: if B is gone from A, B, C, the
            // result is A.
            if (next) next = next->FindChild(level.GetAttribute("id"));
            if (next) reached = next;
        });
    return IsHiddenRoot(reached) ? GetFirstItem() : reached;
}

void RTreeControl::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    info.SetAttribute("controlname", RTranslate("Tree-control"));
    for (const char* line : {
             "<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
             "will be checked/unchecked.",
             "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
             "<control>page-up</control> and <control>page-down</control> move the selection.",
             "<control>Enter</control> opens/closes selected item.",
             "<control>Space</control> checks or unchecks selected item.",
             "<control>Home</control> key selects the topmost item, <control>End</control> selects the last "
             "one.",
         })
        AddUsage(info, line);
}
