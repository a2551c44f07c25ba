/*
 * Provides the items of a folder tree that reads the disk only when asked. HasChildren looks for
 * subfolders without creating items, LoadChildren creates them in sorted order, and
 * FindSubdirectory adds a single one that the listing lacks. Full and relative paths are worked
 * out from the names of the items above, so they depend on an item's place in the tree.
 */
#include "gui/dialogs/files/directory_item.h"

#include "core/file.h"
#include "gui/dialogs/files/file_commands.h"
#include "values/identifiers.h"
#include "xml/xml_item.h"

namespace {
// Without a settings file or a font in it the control's own font stays; a font name that is not
// known gives the normal one.
RStdFont ReadFolderFont(const RString& folder) {
    const RString path = RPath::Combine(folder, ".dirsettings");
    RStdFont font = RStdFont::OfControl;
    Guarded("ReadFolderFont", [&] {
        RXmlItem settings;
        if (RFile::Exists(path)) settings.LoadFromFile(path);
        if (const RString* name = settings.FindAttribute("font"))
            font = static_cast<RStdFont>(kStdFonts.Find(*name, static_cast<int>(RStdFont::Normal)));
    });
    return font;
}

/// Nothing for a folder that cannot be read.
std::optional<RArray<RFile::Entry>> ReadSubfolders(const RString& path) {
    try {
        return RFile::ReadDirectory(path, true, false);
    } catch (const RException&) {
        return std::nullopt;
    }
}
}  // namespace

RDirectoryTreeDynamic::RDirectoryTreeDynamic(const RString& name, bool showsIcons)
    : RTreeItem(true), name(name), showsIcons(showsIcons) {}

RContentDataPtr RDirectoryTreeDynamic::GetContent() const {
    if (!GetParent()) {
        RContentDataPtr caption = rootCaption;
        caption.Edit().font = RStdFont::Italic;
        return caption;
    }
    if (!showsIcons) return name;
    const RString path = GetFullPath();
    // Read once for each item, as the caption may be asked for often. A later change of the
    // settings shows only in a new item.
    if (!font) font = ReadFolderFont(path);
    RContentDataPtr caption = icon.MakeCaption(name, path, true);
    caption.Edit().font = *font;
    return caption;
}

RString RDirectoryTreeDynamic::GetFullPath() const {
    return GetParent() ? RTreeItem::GetFullPath() : name;
}

RString RDirectoryTreeDynamic::GetRelativePath() const {
    const auto* above = static_cast<const RDirectoryTreeDynamic*>(GetParent());
    // The root adds an empty string, so the path starts with the folder below it.
    return above ? RPath::Combine(above->GetRelativePath(), name) : RString();
}

bool RDirectoryTreeDynamic::HasChildren() {
    if (AreChildrenLoaded()) {
        hasSubfolders = !GetLoadedChildren().IsEmpty();  // still true of it once it is closed
    } else if (!hasSubfolders) {
        const auto subfolders = ReadSubfolders(GetFullPath());
        // A folder that cannot be read counts as having subfolders, so that it does not pass for
        // an empty one. The answer is kept, and the disk is not asked again for it.
        hasSubfolders = !subfolders || !subfolders->IsEmpty();
    }
    return *hasSubfolders;
}

bool RDirectoryTreeDynamic::IsRootOrDrive() const {
    // A drive is known by its parent, the machine, whose path is empty.
    return !GetParent() || GetParent()->GetFullPath().IsEmpty();
}

RTreeItem* RDirectoryTreeDynamic::FindSubdirectory(const RString& childName) {
    RTreeItem* listed = FindChild(childName);
    const RString path = GetFullPath();
    // FindChild may also return a name that is merely similar. That one is held back until the
    // disk has been asked for the exact name.
    if (listed && listed->GetIdentity() == childName) return listed;
    if (path.IsEmpty() || !RFile::IsDirectory(RPath::Combine(path, childName))) return listed;
    // Counts the children that sort before the new one. Between `a` and `c`, a new `b` gets place
    // 1, which keeps the order made by LoadChildren.
    int place = 0;
    for (const RTreeItem& child : GetChildren())
        place += CompareFileNames(child.GetIdentity(), childName) < 0;
    return &AddChild(std::make_unique<RDirectoryTreeDynamic>(childName, showsIcons), place);
}

void RDirectoryTreeDynamic::LoadChildren() {
    auto subfolders = ReadSubfolders(GetFullPath());
    // An unreadable folder just stays without children, and no error is raised.
    if (!subfolders) return;
    subfolders->Sort([](const auto& a, const auto& b) { return CompareFileNames(a.name, b.name); });
    for (const RFile::Entry& entry : *subfolders) AddChild<RDirectoryTreeDynamic>(entry.name, showsIcons);
}
