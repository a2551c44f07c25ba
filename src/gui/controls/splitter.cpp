/*
 * Divides its area into a grid whose columns and rows are separated by bars that the user can
 * drag. Both directions are handled alike by an `Axis`, which holds the sizes, the minimums and
 * the separator being dragged. The sizes serve as shares and as pixels at once: `Arrange` scales
 * them to the room there is and then places the controls, and a drag shifts pixels between two
 * neighbours before the next refresh. `SetGrid` has to come before `SetControl` and `LoadState`,
 * which only reach cells that exist.
 */
#include "gui/controls/splitter.h"

#include <numeric>

#include "core/string_format.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr double kFirstShare = 100;
// Far beyond any screen: what a file says may neither overflow nor use up the memory.
constexpr double kLargestSize = 1e6;
// In each direction.
constexpr int kMostCells = 1000;

constexpr const char* kRowKey = "row{0}";
constexpr const char* kColumnKey = "columns{0}";
}  // namespace

int RSplitter::Axis::GetStart(int index) const {
    int start = 0;
    // Each size is cut to whole pixels by itself. Sizes of 100.6 and 80.2 with separators of 4 let
    // the second cell start at 104 and the third at 188.
    for (int i = 0; i < index; i++) start += static_cast<int>(sizes[i]) + thickness;
    return start;
}

// Needs `thickness` and one minimum for each size. Sizes of 100 and 300 on a length of 204 with a
// separator of 4 become 50 and 150.
void RSplitter::Axis::DistributeSizes(int length) {
    const double available = std::max(length - (Count() - 1) * thickness, 0);
    double sum = 0;
    for (const double size : sizes) sum += std::max(size, 1.0);
    // Sizes that fill the room exactly stay as they are, so rounding does not creep in with each
    // layout. None falls below 1, which keeps every cell's share above zero.
    for (double& size : sizes) size = std::max(sum == available ? size : available * size / sum, 1.0);

    // Those below their minimum get it from the first ones that have something to spare, if that is enough.
    const auto excess = [&](int i) { return static_cast<int>(sizes[i] - minimums[i]); };
    // With 50 and 150 and minimums of 80 and 20 the deficit is 30 and the surplus 130, and the
    // result is 80 and 120. When the surplus is too small, the proportional sizes stay, and some
    // cells remain below their minimum.
    int deficit = 0, surplus = 0;
    for (int i = 0; i < Count(); i++) (excess(i) < 0 ? deficit : surplus) += std::abs(excess(i));
    if (deficit == 0 || deficit > surplus) return;
    for (int i = 0; i < Count(); i++) {
        if (excess(i) < 0) {
            sizes[i] = minimums[i];
        } else {
            const int given = std::min(excess(i), deficit);
            sizes[i] -= given;
            deficit -= given;
        }
    }
}

int RSplitter::Axis::FindSeparator(int pixel) const {
    // Separator i follows cell i, so the last cell has none.
    for (int i = 0; i + 1 < Count(); i++)
        if (pixel >= GetEnd(i) && pixel < GetEnd(i) + thickness) return i;
    return kNone;
}

void RSplitter::Axis::Grab(int separator, int pixel) {
    dragged = separator;
    // Remembers where on the separator the pointer took hold; otherwise the separator would jump
    // to the pointer with the first move.
    if (dragged != kNone) grabOffset = pixel - GetEnd(dragged);
}

// Only the two neighbours change, and their sum stays the same, so the other cells keep their
// places. Of two cells of 100 with minimums of 30 and 40, the first can grow to 160 at most. If
// there is too little room for both minimums, the first cell gets its own and the second the rest.
void RSplitter::Axis::MoveSeparator(int pixel) {
    if (dragged == kNone) return;
    const double both = sizes[dragged] + sizes[dragged + 1];
    const int wanted = pixel - grabOffset - GetStart(dragged);
    sizes[dragged] =
        std::max(minimums[dragged], std::min(wanted, static_cast<int>(both) - minimums[dragged + 1]));
    sizes[dragged + 1] = both - sizes[dragged];
}

RSplitter::RSplitter(RControl* parent, const RString& name, bool painted) : RPanel(parent, name, painted) {
    if (!painted) InitializeType(RControlType::NoBackground);
    flags.transparentToCursor = false;
    flags.growsToFitFreeChildren = false;
}

void RSplitter::SetGrid(int columnCount, int rowCount) {
    // A dragged index could lie outside the new grid, and `MoveSeparator` uses it unchecked.
    EndDrag();
    // Present sizes are kept and only new cells get the first share. After a layout that share
    // counts against pixels: beside two columns of 300 a new one of 100 is given a seventh of the
    // room, before minimums.
    columns.sizes.resize(std::clamp(columnCount, 0, kMostCells), kFirstShare);
    rows.sizes.resize(std::clamp(rowCount, 0, kMostCells), kFirstShare);
    cells.resize(rows.Count());
    for (auto& row : cells) row.resize(columns.Count());
    Refresh();
}

void RSplitter::SetControl(int column, int row, RControl* control) {
    if (column < 0 || column >= columns.Count() || row < 0 || row >= rows.Count())
        throw RException("Index out of range.");
    cells[row][column] = control;
    if (!control) return;
    // `ComputeMinimalSizes` reads the result of this measurement. A null control has left already,
    // which empties the cell but keeps the sizes.
    control->DetectMinimalSize();
    // Applies to the whole column and the whole row: of several controls in one column, the one
    // set last decides its share.
    columns.sizes[column] = control->layoutRatio.x;
    rows.sizes[row] = control->layoutRatio.y;
}

// The member pointer picks the direction for both the count and the index, so the same loop serves
// columns and rows. A cell's need is its control's minimal size plus 1: widths of 50 and 80 in one
// column make 81. An empty column or row needs 1.
std::vector<int> RSplitter::ComputeMinimalSizes(int RPoint::*direction) const {
    std::vector<int> minimums(RPoint{columns.Count(), rows.Count()}.*direction, 1);
    for (RPoint cell; cell.y < rows.Count(); cell.y++) {
        for (cell.x = 0; cell.x < columns.Count(); cell.x++) {
            const RControl* control = cells[cell.y][cell.x];
            int& minimum = minimums[cell.*direction];
            if (control) minimum = std::max(minimum, control->minimalSize.*direction + 1);
        }
    }
    return minimums;
}

RPoint RSplitter::GetSeparatorThickness() const {
    // In x the width of the upright separators between columns, in y the height of those between
    // rows.
    return {GetStyle().GetMetric(RStdMetric::VSplitterSize), GetStyle().GetMetric(RStdMetric::HSplitterSize)};
}

RPoint RSplitter::GetContentSize() const {
    RPoint total;
    for (const auto direction : {&RPoint::x, &RPoint::y}) {
        const std::vector<int> minimums = ComputeMinimalSizes(direction);
        // A grid without cells has no separators, rather than -1. Two columns that need 81 and 41
        // with a separator of 4 ask for 126.
        const int separators = std::max(static_cast<int>(minimums.size()) - 1, 0);
        total.*direction = std::accumulate(minimums.begin(), minimums.end(),
                                           separators * GetSeparatorThickness().*direction);
    }
    return total;
}

uint8_t RSplitter::GetResizableDirections() const {
    uint8_t directions = 0;
    for (const auto& row : cells) {
        for (const RControl* control : row) {
            if (!control || !control->IsVisible()) continue;
            if (control->layoutRatio.x > 0) directions |= kStretchX;
            if (control->layoutRatio.y > 0) directions |= kStretchY;
        }
    }
    return directions;
}

void RSplitter::Arrange() {
    RControl::Arrange();
    // Thickness and minimums are inputs of `DistributeSizes` and are renewed first. Both axes have
    // to be done before a control is placed, as its rectangle depends on its column and its row.
    for (const auto& [axis, direction] : {std::pair(&columns, &RPoint::x), std::pair(&rows, &RPoint::y)}) {
        axis->thickness = GetSeparatorThickness().*direction;
        axis->minimums = ComputeMinimalSizes(direction);
        axis->DistributeSizes(GetContentRect().Size().*direction);
    }
    for (int row = 0; row < rows.Count(); row++)
        for (int column = 0; column < columns.Count(); column++)
            if (RControl* control = cells[row][column])
                control->PlaceInRect({columns.GetStart(column), rows.GetStart(row),
                                      columns.GetEnd(column) - 1, rows.GetEnd(row) - 1});
}

void RSplitter::DrawContent(RDrawer& drawer) {
    const RRect& area = GetContentRect();
    for (int i = 0; i + 1 < columns.Count(); i++) {
        const RPoint corner = area.TopLeft() + RPoint{columns.GetEnd(i), 0};
        GetStyle().DrawSplitter(*this, drawer, RRect::FromSize(corner, {columns.thickness, area.Height()}),
                                true, i == columns.dragged);
    }
    for (int i = 0; i + 1 < rows.Count(); i++) {
        const RPoint corner = area.TopLeft() + RPoint{0, rows.GetEnd(i)};
        GetStyle().DrawSplitter(*this, drawer, RRect::FromSize(corner, {area.Width(), rows.thickness}), false,
                                i == rows.dragged);
    }
}

// The column separator is returned in x and the row separator in y; at a crossing both are set.
RPoint RSplitter::HitTestSeparators(RPoint point) const {
    if (!GetContentRect().Contains(point)) return {kNone, kNone};
    point = point - GetContentRect().TopLeft();
    return {columns.FindSeparator(point.x), rows.FindSeparator(point.y)};
}

void RSplitter::EndDrag() {
    columns.dragged = rows.dragged = kNone;
    // A dragged separator is painted differently, so letting go changes the picture.
    Invalidate();
}

bool RSplitter::OnSystemEvent(const RSystemEvent& event) {
    const RPoint point = ToOwn(event.Position()), inContent = point - GetContentRect().TopLeft();
    if (event.kind == RSystemEvent::LeftButtonDown) {
        const RPoint separators = HitTestSeparators(point);
        // Each axis grabs for itself, so a press on a crossing drags a column and a row together.
        // A press beside the separators sets both to `kNone` and ends an earlier drag.
        columns.Grab(separators.x, inContent.x);
        rows.Grab(separators.y, inContent.y);
        Invalidate();
    } else if (event.kind == RSystemEvent::LeftButtonUp) {
        EndDrag();
    } else if (event.kind == RSystemEvent::MouseMove && IsLeftPressed()) {
        columns.MoveSeparator(inContent.x);
        rows.MoveSeparator(inContent.y);
        if (columns.dragged != kNone || rows.dragged != kNone) Refresh();
    } else {
        return RControl::OnSystemEvent(event);
    }
    return true;
}

void RSplitter::OnCaptureLost() {
    // Without the capture the release may not be seen here, and a later move with the button
    // pressed would go on dragging.
    EndDrag();
    RControl::OnCaptureLost();
}

RStdCursor RSplitter::GetCursorAt(RPoint point, const RCursor*& custom) const {
    // During a drag the grabbed separators decide, since the pointer can run ahead of a separator
    // that has reached its limit.
    RPoint separators{columns.dragged, rows.dragged};
    if (separators == RPoint{kNone, kNone}) separators = HitTestSeparators(point);
    if (separators.x != kNone) return separators.y != kNone ? RStdCursor::Size : RStdCursor::ArrowLR;
    return separators.y != kNone ? RStdCursor::ArrowUD : RControl::GetCursorAt(point, custom);
}

void RSplitter::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(
        info, "Splitter", "Splitter is typically used to subdivide an area between multiple editors. ",
        {"<control>Drag a separator</control> to resize a row or column.",
         "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

void RSplitter::Load(const RXmlItem& element) {
    RControl::Load(element);
    if (bool background = false; ReadAttribute(element, "background", background))
        SetControlType(background ? RControlType::Control : RControlType::NoBackground);
    SetGrid(AttributeOr(element, "columns", 1), AttributeOr(element, "rows", 1));
    int cell = 0;
    for (RControl& child : GetChildren()) {
        // Children fill the grid row by row: with three columns, child 4, counted from 0, goes to
        // column 1 of row 1. Surplus children get no cell. For a grid without columns this also
        // stops before the division by zero.
        if (cell == columns.Count() * rows.Count()) break;
        SetControl(cell % columns.Count(), cell / columns.Count(), &child);
        cell++;
    }
}

bool RSplitter::StoreState(RXmlItem& state) const {
    RControl::StoreState(state);
    for (const auto& [axis, key] : {std::pair(&rows, kRowKey), std::pair(&columns, kColumnKey)})
        for (int i = 0; i < axis->Count(); i++) state.SetAttribute(RStringFormat(key) << i, axis->sizes[i]);
    return true;
}

void RSplitter::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    // Stored pixels are only shares here, so a state saved in a larger window is scaled to the
    // present one by the next `Arrange`. Missing entries keep the current size.
    for (const auto& [axis, key] : {std::pair(&rows, kRowKey), std::pair(&columns, kColumnKey)})
        for (int i = 0; i < axis->Count(); i++)
            axis->sizes[i] =
                std::clamp(AttributeOr(state, RStringFormat(key) << i, axis->sizes[i]), 0.0, kLargestSize);
}
