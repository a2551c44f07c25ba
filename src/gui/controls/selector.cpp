/*
 * Paints contents in equal cells, side by side or stacked, and keeps one of them selected. The
 * index lives in `selected`, which may refer to an integer outside, and also in the value if there
 * is one. `Update` brings the two together with the value as the leader, and asks for a repaint
 * when the last painted item is no longer the selected one. Clicks and arrow keys go through
 * `SetSelected`, which writes both places.
 */
#include "gui/controls/selector.h"

#include "gui/style/style_drawer.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr uint8_t kFocusTint = 15, kHoveredTint = 30, kSelectedTint = 90;
constexpr int kBevelContrast = 40;
constexpr RPoint kCellMargins{2, 2};
}  // namespace

RSelector::RSelector(RControl* parent, const RString& name, RValueHolder value)
    : RControl(parent, name, RControlType::NoBackground) {
    SetValue(std::move(value));
}

void RSelector::SetValue(RValueHolder newValue) {
    items.clear();
    value = std::move(newValue);
    if (const RValue* choices = GetValue())
        for (int i = 0; i < choices->GetStepCount(); i++) AddItem(choices->GetContentForIndex(i));
    // Only after the items are filled in: the index is limited by their count and would be written
    // back as 0 while there are none.
    RSelector::Update();
    Refresh();
}

void RSelector::AddItem(RContentDataPtr content) {
    content.Edit().alignment = RAlignment::Center;
    items.push_back(std::move(content));
}

// Suppose 2 was selected, the value has moved to 3 and 2 is asked for again. Without the `Update`
// the comparison would find no change and the value would stay at 3.
void RSelector::SetSelected(int index, bool notify) {
    index = Limit(index);
    Update();  // the value may have moved since the last look
    // Compares the raw number, not the limited one. Without a value, a 7 among three items is thus
    // replaced by 2 when 2 is asked for, though `GetSelected` gave 2 before.
    if (index == selected.get()) return;
    selected.set(index);
    if (RValue* choices = GetValue()) choices->SetIndex(index);
    Invalidate();
    if (notify) PostNotify();
}

void RSelector::SetSelectedRef(RValueRef<int> reference, bool notify) {
    // A plain number refers to nothing outside, so it is an ordinary selection.
    if (reference.IsPlain()) return SetSelected(reference.get(), notify);
    selected = std::move(reference);
    if (!selected.IsGuarded()) selected.set(GetSelected());
    // Here the reference leads and the value follows. Left out, the next `Update` would overwrite
    // the new reference with the old index of the value.
    if (RValue* choices = GetValue()) choices->SetIndex(GetSelected());
    Invalidate();
    if (notify) PostNotify();
}

void RSelector::Update() {
    if (const RValue* choices = GetValue()) {
        const int index = Limit(choices->GetIndex());
        if (index != selected.get()) selected.set(index);
    }
    // Also notices an integer that was changed from outside, as `GetSelected` reads it afresh.
    // Before the first painting `paintedItem` is -1, which differs from any selection.
    if (GetSelected() != paintedItem) Invalidate();
}

void RSelector::Arrange() {
    Update();
    RControl::Arrange();
}

// If the integer or the value is guarded, the selection is neither stored nor restored.
bool RSelector::KeepsState() const {
    return !selected.IsGuarded() && !(GetValue() && GetValue()->IsGuarded());
}

bool RSelector::StoreState(RXmlItem& state) const {
    const bool stored = RControl::StoreState(state);
    if (!KeepsState()) return stored;
    state.SetAttribute("selected", GetSelected());
    return true;
}

void RSelector::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    // The index is limited to the items present, so these have to be added before the state is
    // loaded.
    if (int index; KeepsState() && ReadAttribute(state, "selected", index)) SetSelected(index);
}

RPoint RSelector::GetContentSize() const {
    const RStyleDrawer drawer(*this);
    RPoint cell;
    // As all cells are equal, the largest width and the largest height count, even if they stem
    // from different items. Three items in a row of at most 40 by 12 need cells of 42 by 14,
    // together 126 by 14.
    for (const RContentDataPtr& item : items) cell = Max(cell, item->GetSize(drawer));
    cell = cell + kCellMargins;
    (vertical ? cell.y : cell.x) *= GetItemCount();
    return cell;
}

RRect RSelector::GetItemRect(int index) const {
    const int count = GetItemCount();
    if (index < 0 || index >= count) return {};
    RRect cell = GetFrameRect();
    int& first = vertical ? cell.top : cell.left;
    int& last = vertical ? cell.bottom : cell.right;
    // The pixels that are left over go to the last items, one each.
    const int length = last - first + 1, share = length / count, shortItems = count - length % count;
    // A length of 11 for three items gives a share of 3 and one short item: the cells cover 0 to
    // 2, 3 to 6 and 7 to 10. Both ends belong to a cell, so the short one ends a pixel earlier.
    first += index * share + std::max(index - shortItems, 0);
    last = first + share - (index < shortItems ? 1 : 0);
    return cell;
}

int RSelector::HitTestItem(RPoint own) const {
    for (int i = 0; i < GetItemCount(); i++)
        if (GetItemRect(i).Contains(own)) return i;
    return -1;
}

void RSelector::DrawSelection(RDrawer& drawer, const RRect& cell) const {
    const RColor color = drawer.GetColor(RStdColor::Shape);
    if (!bevelled) return drawer.FillRectangle(cell, color.Faded(kSelectedTint));
    drawer.FillRectangleBevel(cell, color, kBevelContrast);
}

void RSelector::DrawContent(RDrawer& drawer) {
    const RColor color = drawer.GetColor(RStdColor::Shape);
    if (alwaysTinted || HasFocus()) drawer.FillRectangle(GetFrameRect(), color.Faded(kFocusTint));
    // Noted for `Update`, which compares it with the selection to see whether the picture is out
    // of date.
    paintedItem = GetSelected();
    for (int i = 0; i < GetItemCount(); i++) {
        const RRect cell = GetItemRect(i);
        if (i == paintedItem)
            DrawSelection(drawer, cell);
        else if (i == hoveredItem && !bevelled)
            drawer.FillRectangle(cell, color.Faded(kHoveredTint));
        // Holds for the painting of this single item and is taken back right after it.
        flags.paintedOverSelection = bevelled && i == paintedItem;
        items[i]->Paint(drawer, cell);
        flags.paintedOverSelection = false;
    }
}

void RSelector::SetHoveredItem(int index) {
    // The mouse moves far more often than the hovered item changes; only a change costs a repaint.
    if (std::exchange(hoveredItem, index) != index) Invalidate();
}

bool RSelector::OnSystemEvent(const RSystemEvent& event) {
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
        case RSystemEvent::MouseMove:
            SetHoveredItem(HitTestItem(ToOwn(event.Position())));
            // The line above has just set the hovered item to the one under the pointer; it is -1
            // beside the items, and such a click selects nothing.
            if (event.kind == RSystemEvent::LeftButtonDown && hoveredItem >= 0)
                SetSelected(hoveredItem, true);
            return true;
        case RSystemEvent::MouseLeave:
            SetHoveredItem(-1);
            return true;
        default:
            break;
    }
    // Other keys go to the base class. The release of these two is swallowed, and a step beyond
    // either end is limited to the same item, so it posts nothing.
    if (event.code != RKey::Left && event.code != RKey::Right) return RControl::OnSystemEvent(event);
    if (event.kind == RSystemEvent::KeyDown)
        SetSelected(GetSelected() + (event.code == RKey::Left ? -1 : 1), true);
    return true;
}
