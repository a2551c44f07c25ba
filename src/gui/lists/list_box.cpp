/*
 * Holds the rows, the current row, the selection and the checks, and paints the rows in view. A
 * change to the set of rows ends in `Update`, whereas a change to the state of a row only
 * repaints. The current row is an index of the list, but selection and check belong to each row;
 * with `multiSelect` the current row and the selected ones are independent. Setters change the
 * state first and post afterwards, so handlers find the new state.
 */
#include "gui/lists/list_box.h"

#include "gui/controls/scroll_bar.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/row_support.h"
#include "gui/style/style.h"

namespace {
constexpr int kContentMargin = 2;
}

RListBox::RListBox(RControl* parent, const RString& name)
    : RControl(parent, name, RControlType::ListBox),
      itemHeight(GetStyle().GetMetric(RStdMetric::DefaultListBoxItemHeight)),
      scrollBar(AddLayout<RLayoutRight>().Add<RScrollBar>("VScrollBar")) {
    flags.showsPressedState = false;
    scrollBar.OnNotify.Connect(this, &RListBox::OnScrollBar);
}

// Left to itself, `items` would be destroyed after the private members declared behind it.
// Emptying it here lets the rows go while the list box is still whole.
RListBox::~RListBox() {
    items.Clear();
}

RListItem& RListBox::AddItem(std::unique_ptr<RListItem> item) {
    RListItem& added = *items.Append(std::move(item));
    Update();
    return added;
}

// A row that is not in the list is ignored, without an update.
void RListBox::RemoveItem(const RListItem* item) {
    const int index = items.Find(item);
    if (index < 0) return;
    items.RemoveAt(index);
    Update();
}

void RListBox::Clear() {
    items.Clear();
    Update();
}

// An empty text finds nothing. With rows "gain" and "Gain", the text "Gain" gives 1, as the exact
// match wins although row 0 was noted first; "GAIN" gives 0.
int RListBox::FindItemByText(const RString& text) const {
    int alike = -1;
    for (int i = 0; i < GetCount() && !text.IsEmpty(); i++) {
        const RString identity = items[i]->GetIdentity();
        if (identity == text) return i;
        if (alike < 0 && identity.EqualsNoCase(text)) alike = i;
    }
    return alike;
}

RString RListBox::GetFocusedText() const {
    return IsValidIndex(current) ? items[current]->GetIdentity() : RString();
}

// Choosing the current row again does nothing and posts nothing. The old row is invalidated before
// the index changes, or its highlight would stay on screen. The `selected` flags of the rows are
// left alone.
void RListBox::SetCurrentItem(int index, bool post) {
    if (!IsValidIndex(index) || index == current) return;
    InvalidateItem(current);
    current = anchor = index;
    InvalidateItem(current);
    EnsureVisible(current);
    if (post) OnSelectionChange.Post({this});
}

void RListBox::ClearCurrentItem() {
    // The exchange stores -1 and hands the old index to the repaint.
    InvalidateItem(std::exchange(current, -1));
}

int RListBox::GetFirstSelected() const {
    for (int i = 0; i < GetCount(); i++)
        if (items[i]->selected) return i;
    return -1;
}

void RListBox::SetItemSelected(int index, bool selected, bool post) {
    if (!multiSelect || !IsValidIndex(index) || items[index]->selected == selected) return;
    items[index]->selected = selected;
    InvalidateItem(index);
    if (post) OnSelectionChange.Post({this});
}

// Includes disabled rows, and posts a single event, even if no row changed.
void RListBox::SelectAll(bool selected, bool post) {
    if (!multiSelect) return;
    for (RListItem& item : items) item.selected = selected;
    Invalidate();
    if (post) OnSelectionChange.Post({this});
}

void RListBox::SetItemCheck(int index, RCheckState state, bool post) {
    if (!IsValidIndex(index) || items[index]->GetCheck() == state) return;
    items[index]->SetCheck(state);
    InvalidateItem(index);
    if (post) OnItemCheck.Post({this, GetItem(index)});
}

// Each row that changes posts its own event. Disabled rows keep their check, and without
// `multiSelect` the loop ends at once.
void RListBox::SetCheckOfSelected(RCheckState state, bool post) {
    for (int i = 0; multiSelect && i < GetCount(); i++)
        if (items[i]->selected && items[i]->enabled) SetItemCheck(i, state, post);
}

// On a selected row of a multiple selection, this row's check decides for all selected ones: they
// take its opposite rather than each flipping its own, so a mixed selection becomes uniform. This
// holds even if the row itself is disabled and keeps its check.
void RListBox::ToggleCheck(int index, bool post) {
    const RListItem* item = GetItem(index);
    if (!item) return;
    if (multiSelect && item->selected)
        SetCheckOfSelected(Toggled(item->GetCheck()), post);
    else if (item->enabled)
        SetItemCheck(index, Toggled(item->GetCheck()), post);
}

bool RListBox::ShowsCheckBox(int index) const {
    return itemChecks && IsValidIndex(index) && items[index]->hasCheckBox;
}

void RListBox::DrawContent(RDrawer& drawer) {
    for (int i = firstVisible; i < std::min(firstVisible + visibleCount, GetCount()); i++) {
        const RRect rect = GetVisibleItemRect(i);
        // A row can reach beyond the frame, so it is clipped to it; when nothing is left to paint,
        // the row is skipped.
        const RClipScope clip(drawer, rect.Intersection(GetFrameRect()));
        if (!drawer.GetClipRect().IsEmpty()) PaintItem(drawer, rect, i);
    }
}

void RListBox::PaintItem(RDrawer& drawer, const RRect& rect, int index) {
    const RListItem& item = *items[index];
    const RRowStateScope state(drawer, GetDrawState(), item.enabled);
    const bool isCurrent = index == current;
    GetStyle().DrawItemSelection(*this, drawer, rect, item.enabled, multiSelect ? item.selected : isCurrent,
                                 isCurrent);
    RRect rest = rect;
    if (ShowsCheckBox(index)) {
        const RRect box = GetCheckBoxRect(index);
        GetStyle().DrawCheckIcon(*this, drawer, ShownCheck(item.GetCheck()), box);
        // With the box ending at 18 the rest starts at 22, and `PaintItemContent` moves the
        // content on to 24 by its margin.
        rest.left = box.right + kCheckIndent;
    }
    PaintItemContent(drawer, rest, index);
}

void RListBox::PaintItemContent(RDrawer& drawer, const RRect& rect, int index) {
    items[index]->GetContent()->Paint(drawer, rect.Grown(-kContentMargin, 0));
}
