#include "core/translate.h"
#include "gui/lists/list_box.h"
#include "gui/lists/row_support.h"

void RListBox::Load(const RXmlItem& element) {
    RControl::Load(element);
    ReadOption(element, "multiselect", multiSelect);
    ReadOption(element, "selectonmove", selectOnMove);
    ReadOption(element, "itemchecks", itemChecks);
    ReadOption(element, "itemmovable", itemMovable);
    ReadOption(element, "computecolumncount", computeColumnCount);
    ReadAttribute(element, "itemheight", itemHeight);
    ReadAttribute(element, "columncount", columnCount);
    ReadAttribute(element, "columnwidth", columnWidth);
    ReadAttribute(element, "minvisiblerows", minimumVisibleRows);
    ForEachItemElement(element, [&](const RXmlItem& item) { LoadItem(item); });
    SetCurrentItem(AttributeOr(element, "selected", current));
    if (IsLaidOut()) Update();
}

void RListBox::LoadItem(const RXmlItem& element) {
    auto item = std::make_unique<RListBoxItem>();
    item->Load(element);
    items.Append(std::move(item));
}

bool RListBox::StoreState(RXmlItem& state) const {
    bool stored = RControl::StoreState(state);
    state.RemoveSubItems("item");
    if (const RString text = GetFocusedText(); !text.IsEmpty()) {
        state.SetAttribute("selected", text);
        stored = true;
    }
    for (const RListItem& item : items) {
        const int check = itemChecks ? static_cast<int>(item.GetCheck()) : 0;
        const bool selected = multiSelect && item.selected;
        if ((!check && !selected) || item.GetIdentity().IsEmpty()) continue;
        RXmlItem& row = state.AddSubItem("item");
        row.SetAttribute("id", item.GetIdentity());
        if (check) row.SetAttribute("check", check);
        if (selected) row.SetAttribute("selected", true);
        stored = true;
    }
    return stored;
}

void RListBox::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    for (RListItem& item : items) item.ClearState();  // only what is on gets stored
    Invalidate();
    SetCurrentItem(FindItemByText(state.GetAttribute("selected")), true);
    ForEachItemElement(state, [&](const RXmlItem& row) {
        const int index = FindItemByText(row.GetAttribute("id"));
        if (ShowsCheckBox(index)) SetItemCheck(index, CheckStateOf(AttributeOr(row, "check", 0)), true);
        SetItemSelected(index, AttributeOr(row, "selected", false), true);
    });
}

void RListBox::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    info.SetAttribute("controlname", RTranslate(multiSelect ? "Multi-selection listbox" : "Listbox"));
    AddUsage(info,
             "<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
             "will be checked/unchecked.");
    if (itemMovable)
        AddUsage(info,
                 "<control>Left mouse button drag</control> changes the order of items by moving selected "
                 "item(s).");
    AddUsage(info, "<control>Mouse-wheel</control> scrolls the view.");
    AddUsage(info,
             "<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> "
             "move the selection.");
    AddUsage(info, "<control>Space</control> checks or unchecks selected item(s).");
    AddUsage(info,
             "<control>Home</control> key selects the first item, <control>End</control> selects the last "
             "one.");
    if (!multiSelect) return;
    AddUsage(info, "<control>Click with Ctrl</control> switches items selection state.");
    AddUsage(info,
             "<control>Click with Shift</control> selects all items from the clicked one to the selected "
             "one.");
}
