/*
 * Shows folders as a tree whose selection is the current folder; with nothing selected, the root
 * stands in for it. A path is walked one name at a time from the root item down, each folder being
 * asked for the next one below it. A new root replaces all items, so pointers to old ones must not
 * be kept across that.
 */
#include "gui/dialogs/files/directory_tree.h"

#include "core/translate.h"

RDirectoryTreeControl::RDirectoryTreeControl(RControl* parent, const RString& name, const RString& rootPath,
                                             bool showsIcons)
    : RTreeControl(parent, name), showsIcons(showsIcons) {
    if (showsIcons) SetItemHeight(std::max(GetItemHeight(), RFileIcon::kLeastRowHeight));
    SetRootPath(rootPath, false);
}

RDirectoryTreeDynamic& RDirectoryTreeControl::GetCurrent() const {
    auto* current = GetSelected<RDirectoryTreeDynamic>();
    return current ? *current : *GetRootItem<RDirectoryTreeDynamic>();
}

void RDirectoryTreeControl::SetRootPath(const RString& path, bool notify) {
    auto top = std::make_unique<RDirectoryTreeDynamic>(path, showsIcons);
    top->rootCaption = RTranslate("Root");
    top->SetOpen(true);
    SetRoot(std::move(top));
    if (!notify) return;
    OnSelectionChange.Post({this});
    Notify();
}

void RDirectoryTreeControl::SelectPath(const RString& path, bool notify) {
    RArray<RString> steps;
    // With an empty root the first level holds the drives, and splitting at "/" loses the leading
    // one. It goes in as a step of its own, so "/home/me" is walked as "/", "home", "me".
    if (GetRootPath().IsEmpty() && path[0] == u'/') steps.Append("/");  // the drive
    path.Split(u'/', steps);

    RTreeItem* folder = GetRootItem();
    for (const RString& step : steps) {
        if (step.IsEmpty() || step == ".") continue;
        auto& directory = static_cast<RDirectoryTreeDynamic&>(*folder);
        // There is nothing to climb to from here, so the step is passed over and "../music" at the
        // root still leads to "music".
        if (step == ".." && directory.IsRootOrDrive()) continue;
        RTreeItem* next = step == ".." ? folder->GetParent() : directory.FindSubdirectory(step);
        if (!next) break;
        folder = next;
    }
    for (RTreeItem* above = folder->GetParent(); above; above = above->GetParent()) above->SetOpen(true);
    SetSelected(folder, notify);
    Update();
    EnsureVisible(folder);
}

void RDirectoryTreeControl::Update() {
    RTreeControl::Update();
    EnableButtons();
}
