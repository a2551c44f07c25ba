#include "gui/controls/content_control.h"
#include "gui/controls/scroll_bar.h"
#include "gui/lists/list_box.h"
#include "gui/style/style.h"

int RListBox::GetItemHeight() const {
    if (!HasFixedHeight()) return 0;
    return std::max(itemHeightInPixels ? itemHeight : GetStyle().ScaleY(itemHeight), 1);
}

int RListBox::GetCheckColumnWidth() const {
    return GetStyle().GetMetric(RStdMetric::ListBoxItemCheckBoxSize) + 2 * kCheckIndent;
}

int RListBox::MeasureItemHeight(int index) const {
    if (!IsValidIndex(index)) return 0;
    const int width = GetFrameRect().Width() - (ShowsCheckBox(index) ? GetCheckColumnWidth() : 0);
    return MeasureContentHeight(items[index]->GetContent(), *this, width);
}

RPoint RListBox::GetContentSize() const {
    // Columns that follow from the width must not ask for more of it.
    const int columns = computeColumnCount ? 1 : columnCount;
    return {GetCheckColumnWidth() * columns, minimumVisibleRows * GetItemHeight()};
}

RRect RListBox::GetVisibleItemRect(int index) const {
    const int place = index - firstVisible;
    if (!IsValidIndex(index) || place < 0 || place >= visibleCount) return {};
    if (!HasFixedHeight()) return place < std::ssize(measuredPlaces) ? measuredPlaces[place] : RRect{};
    const RPoint cell{columnWidth, GetItemHeight()};
    const RPoint offset{place % GetRowStep() * cell.x, place / GetRowStep() * cell.y};
    return RRect::FromSize(GetFrameRect().TopLeft() + offset, cell);
}

RRect RListBox::GetCheckBoxRect(int index) const {
    const RRect row = GetVisibleItemRect(index);
    if (row.IsEmpty()) return row;
    const int side = GetStyle().GetMetric(RStdMetric::ListBoxItemCheckBoxSize);
    return RRect::FromSize({row.left + kCheckIndent, row.top + row.Height() / 2 - side / 2}, {side, side});
}

int RListBox::GetIndexAt(RPoint point) const {
    if (items.IsEmpty()) return -1;
    const RPoint inside = point - GetFrameRect().TopLeft();
    const int column = std::max(std::min(inside.x / std::max(columnWidth, 1), columnCount - 1), 0);
    const int index = HasFixedHeight() ? firstVisible + inside.y / GetItemHeight() * GetRowStep() + column
                                       : GetMeasuredIndexAt(column, point.y);
    return std::clamp(index, 0, GetCount() - 1);
}

int RListBox::GetMeasuredIndexAt(int column, int y) const {
    const RRect& view = GetFrameRect();
    if (y < view.top || y > view.bottom) {
        const int height = std::max(MeasureItemHeight(firstVisible), 1);
        return firstVisible +
               (y < view.top ? (y - view.top) / height : visibleCount + (y - view.bottom) / height);
    }
    const int left = view.left + column * columnWidth;
    const auto found = std::ranges::find_if(measuredPlaces, [&](const RRect& place) {
        return place.left > left || (place.left == left && place.bottom >= y);
    });
    return firstVisible + static_cast<int>(found - measuredPlaces.begin());
}

void RListBox::Arrange() {
    RControl::Arrange();
    Update();
}

void RListBox::SetComputeColumnCount(bool compute) {
    if (std::exchange(computeColumnCount, compute) != compute && IsLaidOut()) Update();
}

void RListBox::Update() {
    while (skipsDisabledItems && IsValidIndex(current) && !items[current]->enabled) current++;
    if (current >= 0) current = std::max(std::min(current, GetCount() - 1), 0);
    anchor = std::max(std::min(anchor, GetCount() - 1), 0);

    columnCount = std::max(columnCount, 1);
    columnWidth = std::max(columnWidth, 1);
    if (computeColumnCount)
        columnCount = std::max(GetFrameRect().Width() / columnWidth, 1);
    else
        columnWidth = std::max(GetFrameRect().Width() / columnCount, 1);
    Relayout();

    if (multiSelect && GetFirstSelected() < 0) SetItemSelected(current, true);
    Invalidate();
}

void RListBox::Relayout() {
    if (items.IsEmpty()) {
        firstVisible = visibleCount = pageCount = 0;
        measuredPlaces.clear();
        return scrollBar.SetRange(0, 0, 0, 1);
    }
    const int step = GetRowStep();
    firstVisible = std::min(firstVisible, GetCount() - 1) / step * step;
    if (HasFixedHeight()) {
        const int height = std::max(GetFrameRect().Height(), 0), rowHeight = GetItemHeight();
        pageCount = height / rowHeight * step;
        visibleCount = pageCount + (height % rowHeight ? step : 0);
    } else {
        RelayoutMeasured();
    }
    // The range ends with a whole row, or the columns would swap on the last page.
    scrollBar.SetRange(0, (GetCount() + step - 1) / step * step - 1, firstVisible, pageCount);
    firstVisible = scrollBar.GetPosition();
}

/// Only the last column may cut a row off.
std::vector<RRect> RListBox::PlaceMeasuredRows(int first) const {
    const RRect& view = GetFrameRect();
    std::vector<RRect> places;
    int index = first;
    for (int column = 0; column < columnCount && index < GetCount(); column++) {
        for (int y = view.top; index < GetCount() && y <= view.bottom; index++) {
            const RRect place = RRect::FromSize({view.left + column * columnWidth, y},
                                                {columnWidth, MeasureItemHeight(index)});
            if (place.bottom > view.bottom && column < columnCount - 1) break;
            places.push_back(place);
            y = place.bottom + 1;
        }
    }
    return places;
}

void RListBox::RelayoutMeasured() {
    const int bottom = GetFrameRect().bottom;
    const auto countWhole = [&](const std::vector<RRect>& places) {
        return static_cast<int>(std::ranges::count_if(places, [&](RRect p) { return p.bottom <= bottom; }));
    };
    measuredPlaces = PlaceMeasuredRows(firstVisible);
    // At the end of the list, earlier rows fill the room that is left.
    while (firstVisible > 0 && firstVisible + countWhole(measuredPlaces) == GetCount()) {
        std::vector<RRect> earlier = PlaceMeasuredRows(firstVisible - 1);
        if (firstVisible - 1 + countWhole(earlier) < GetCount()) break;
        measuredPlaces = std::move(earlier);
        firstVisible--;
    }
    pageCount = std::max(countWhole(measuredPlaces), 1);
    visibleCount = std::max(static_cast<int>(measuredPlaces.size()), pageCount);
}

void RListBox::SetFirstVisible(int index) {
    if (items.IsEmpty()) return;
    const int wanted = std::clamp(index, 0, GetCount() - 1) / GetRowStep() * GetRowStep();
    const int before = std::exchange(firstVisible, wanted);
    if (wanted == before) return;
    Relayout();  // which keeps the last page full
    if (firstVisible == before) return;
    Invalidate();
    OnScroll.Post({this});
}

void RListBox::EnsureVisible(int index) {
    if (items.IsEmpty()) return;
    index = std::clamp(index, 0, GetCount() - 1);
    if (pageCount == 0 || index < firstVisible) return SetFirstVisible(index);
    if (index < firstVisible + pageCount) return;
    SetFirstVisible(index - pageCount + 1);
    for (int before = -1; index >= firstVisible + pageCount && firstVisible != before;) {
        before = firstVisible;
        SetFirstVisible(firstVisible + GetRowStep());
    }
}

void RListBox::OnScrollBar(const ROnNotifyParams&) {
    SetFirstVisible(scrollBar.GetPosition());
}
