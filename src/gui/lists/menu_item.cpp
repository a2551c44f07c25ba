/*
 * Builds menu entries as one-row markup tables with a picture cell and a text cell, and ties
 * submenus to them. The texts and pictures pass through `MakeRow` and then `WithoutBorders`, which
 * makes the content that the item keeps. A submenu is reached through a weak pointer in either
 * case, and a second, owning pointer is filled only when the item has to delete it.
 */
#include "gui/lists/menu_item.h"

#include "gui/layout/stml/stml.h"
#include "gui/lists/menu.h"
#include "values/identifiers.h"

namespace {
RString ImageTag(const RString& source) {
    return "<center><img " + source + " align=center valign=center></center>";
}

RString IconTag(RMenuIcon icon) {
    // Without an icon the string is empty, but `MakeRow` still writes the cell.
    return icon ? ImageTag("icon=" + kStdIcons.NameOf(static_cast<int>(*icon))) : RString();
}

/// The first cell has one width in all items, so their texts line up.
RSTML MakeRow(const RString& image, const RString& text, const RString& textOptions = {}) {
    return RSTML(
        "<tr padding=0 cellspaces=3 height=100%><td valign=center width=MaxStdIconSizeX fillalpha=50 "
        "padding=3>" +
        image + "</td><td valign=center" + textOptions + "><left>" + text + "</td></tr>");
}

RContentDataPtr WithoutBorders(RSTML row) {
    RContentDataPtr content = RContentDataPtr::CreateWithSTML(std::move(row));
    content.Edit().SetExtent({0, 0});
    return content;
}
}  // namespace

RMenuItem::RMenuItem(RContentDataPtr content, int64_t id) : content(std::move(content)), id(id) {}

RMenuItem::RMenuItem(const RString& text, RMenuIcon icon, int64_t id)
    : RMenuItem(WithoutBorders(MakeRow(IconTag(icon), text)), id) {}

RMenuItem::RMenuItem(const RString& text, std::shared_ptr<const RBitmap> picture, int64_t id) : id(id) {
    // The tag refers to the picture by number 0, so `AddImage` must register it under the same
    // number before the row is moved into the content.
    RSTML row = MakeRow(ImageTag("number=0"), text);
    row.AddImage(0, std::move(picture));
    content = WithoutBorders(std::move(row));
}

// Defined here because deleting the owned submenu needs the complete `RMenu`, which the header
// only declares.
RMenuItem::~RMenuItem() = default;

std::unique_ptr<RMenuItem> RMenuItem::CreateWithSTML(const RString& title, const RString& description,
                                                     RMenuIcon icon, int64_t id) {
    const RString text = "<b>" + title + "</b><p>" + description;
    return std::make_unique<RMenuItem>(WithoutBorders(MakeRow(IconTag(icon), text, " autosize=1")), id);
}

std::unique_ptr<RMenuItem> RMenuItem::CreateSeparator() {
    auto line = std::make_unique<RMenuItem>(RContentDataPtr::CreateWithSTML("<hline>"), 0);
    line->content.Edit().alignment = RAlignment::Left;
    line->enabled = false;
    return line;
}

RMenu* RMenuItem::GetSubmenu() const {
    return submenu;
}

void RMenuItem::SetSubmenu(std::unique_ptr<RMenu> menu) {
    // Read before the move empties `menu`. A submenu owned until now is deleted by the next line,
    // and a null `menu` leaves the item without one.
    submenu = menu.get();
    ownedSubmenu = std::move(menu);
}

void RMenuItem::SetSubmenu(RMenu& menu) {
    submenu = &menu;
    // Handing in the menu that the item already owns keeps it owned; an unconditional reset would
    // delete the menu just set.
    if (ownedSubmenu.get() != &menu) ownedSubmenu.reset();
}
