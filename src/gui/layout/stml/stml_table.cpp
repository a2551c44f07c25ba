/*
 * Measures and paints table rows and their cells. A row has no stored column widths: each
 * measuring or painting works them out anew from the width it is given, so `Draw` must get the
 * width that `Layout` had. Cells take their frame off the room, let the container code handle the
 * contents, and add the frame again. Widths can be practically unlimited while measuring, which is
 * why sums and products are saturated.
 */
#include "gui/layout/stml/stml_table.h"

#include <algorithm>

#include "gui/raster/drawer.h"
#include "gui/raster/saturate.h"
#include "gui/raster/text_layout.h"

int RSTMLTableCell::Layout(const RSTMLContext& context, RPoint room) const {
    // With an inset of 3, a room of 100 leaves 94 for the contents, and the 6 are added to the
    // height they use.
    return RSTMLContainer::Layout(context, room - frame.GetBothInsets()) + 2 * frame.GetInset();
}

RPoint RSTMLTableCell::GetSizeForWidth(const RSTMLContext& context, int outerWidth) const {
    return RSTMLContainer::GetSizeForWidth(context, outerWidth - 2 * frame.GetInset()) +
           frame.GetBothInsets();
}

RPoint RSTMLTableCell::GetMinimalSize(const RSTMLContext& context) const {
    // A width in pixels or as a metric is that of the contents, so the frame comes on top of it. A
    // percentage adds no minimum.
    return Max(RSTMLContainer::GetMinimalSize(context), {width.GetPixels(context.drawer, false), 0}) +
           frame.GetBothInsets();
}

void RSTMLTableCell::Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
                          bool inverted) const {
    inverted = DrawBackground(drawer, rect, inverted, frame.border, frame.borderAlpha);
    RRect inner = rect.Grown(-frame.GetInset(), -frame.GetInset());
    roomHeight -= 2 * frame.GetInset();
    if (valign != RObjectLayout::Start) {
        const int lastRow = RSTMLContainer::Layout(context, {inner.Width(), roomHeight}) - 1;
        const int centered = (inner.bottom + inner.top) / 2 - lastRow / 2;
        // In rows 0 to 99, contents 20 high start at 80 when at the end and at 40 when centred.
        // Contents higher than the cell start at its top, so that the beginning stays visible.
        inner.top = std::max(inner.top, valign == RObjectLayout::End ? inner.bottom - lastRow : centered);
    }
    RSTMLContainer::Draw(context, drawer, inner, roomHeight, inverted);
}

/// The widths of a row's cells: first those that are fixed, then percentages of what these leave.
class RSTMLTableRow::Columns {
public:
    struct Column {
        const RSTMLTableCell& cell;
        int width = 0, percent = 0;

        /// What the percent cells must have together so that this one gets `needed`.
        int GetDemand(int needed) const {
            // Rounds up, or the cell could end up a pixel short: 10 pixels at 33 percent demand
            // 31, while 30 would yield only 9. Fixed cells demand nothing here because their width
            // is counted separately.
            return percent > 0 ? Saturated((int64_t{needed} * 100 + percent - 1) / percent) : 0;
        }
    };

    Columns(const RSTMLContext& context, const RSTMLTableRow& row, int rowWidth) {
        fixedWidth = row.cellSpaces * (static_cast<int>(row.cells.size()) - 1) + 2 * row.frame.GetInset();
        int unassigned = 100, sharing = 0;
        for (const auto& cell : row.cells) {
            Column column{*cell};
            const int insets = 2 * cell->frame.GetInset();
            if (cell->autosize)
                column.width = cell->GetSizeForWidth(context, RTextLayout::kUnlimited).x + insets;
            else if (!cell->width.IsPercent())
                column.width = cell->width.GetPixels(context.drawer, false) + insets;
            else
                column.percent = cell->width.value;
            fixedWidth += column.width;
            unassigned -= column.percent;
            sharing += IsSharing(*cell);
            columns.push_back(column);
        }
        // Needs a second pass, since the shares depend on the fixed widths and percentages of all
        // cells, including later ones.
        for (Column& column : columns) {
            if (IsSharing(column.cell)) {
                // Dividing what is left by the cells still waiting hands out the remainder as
                // well: three cells share 100 as 33, 33 and 34. Percentages beyond 100 in total
                // leave these cells nothing.
                column.percent = std::max(unassigned, 0) / sharing--;
                unassigned -= column.percent;
            }
            // In a row 300 wide with 100 fixed, a cell of 50 percent gets 100. Where the fixed
            // part exceeds the row, percent cells shrink to 0.
            const int64_t rest = std::max<int64_t>(int64_t{rowWidth} - fixedWidth, 0);
            if (column.percent > 0) column.width = Saturated(column.percent * rest / 100);
        }
    }

    auto begin() const { return columns.begin(); }
    auto end() const { return columns.end(); }
    /// Of the fixed cells, the spaces and the frame.
    int GetFixedWidth() const { return fixedWidth; }

private:
    static bool IsSharing(const RSTMLTableCell& cell) {
        // A cell with neither `autosize` nor a width of its own, if that width is 0 percent; such
        // cells split the unassigned percentage.
        return !cell.autosize && cell.width.IsPercent() && cell.width.value == 0;
    }

    std::vector<Column> columns;
    int fixedWidth;
};

int RSTMLTableRow::Layout(const RSTMLContext& context, RPoint room) const {
    const int insets = 2 * frame.GetInset();
    int highest = 0;
    for (const auto& column : Columns(context, *this, room.x))
        highest = std::max(highest, column.cell.Layout(context, {column.width, room.y - insets}));
    // Contents can push the row beyond its asked height, but never the other way round.
    return std::max(highest + insets, height.GetPartOf(room.y, context.drawer, true));
}

RPoint RSTMLTableRow::GetSizeForWidth(const RSTMLContext& context, int width) const {
    if (height.IsFixed()) return GetMinimalSize(context);
    const Columns columns(context, *this, width);
    RPoint largest;
    for (const auto& column : columns) {
        const RPoint size = column.cell.GetSizeForWidth(context, column.width);
        // The percent cells divide one common width, so the largest demand counts and not the sum:
        // cells of 50 percent that need 30 and 40 ask for 60 and 80, and 80 serves both.
        largest = Max(largest, {column.GetDemand(size.x), size.y});
    }
    return SaturatedSum(largest, columns.GetFixedWidth(), 2 * frame.GetInset());
}

RPoint RSTMLTableRow::GetMinimalSize(const RSTMLContext& context) const {
    // A row width of 0 does no harm, as only the percentages and the fixed width are used below.
    const Columns columns(context, *this, 0);
    RPoint largest;
    for (const auto& column : columns) {
        const RPoint size = column.cell.GetMinimalSize(context);
        largest = Max(largest, {column.GetDemand(size.x), size.y});
    }
    RPoint size = SaturatedSum(largest, columns.GetFixedWidth(), 2 * frame.GetInset());
    // A fixed height replaces the measured one, whereas a percentage is ignored here.
    if (height.IsFixed()) size.y = height.GetPixels(context.drawer, true);
    return size;
}

bool RSTMLTableRow::IsWrapping() const {
    return std::ranges::any_of(cells, &RSTMLItem::IsWrapping);
}

void RSTMLTableRow::Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
                         bool inverted) const {
    inverted = DrawBackground(drawer, rect, inverted, frame.border, frame.borderAlpha);
    RRect cell = rect.Grown(-frame.GetInset(), -frame.GetInset());
    for (const auto& column : Columns(context, *this, rect.Width())) {
        // The right edge is inclusive, so a column of width 0 gives an empty rectangle. Top and
        // bottom stay those of the row, which lets each cell align its contents within the full
        // height.
        cell.right = cell.left + column.width - 1;
        column.cell.Draw(context, drawer, cell, roomHeight - 2 * frame.GetInset(), inverted);
        cell.left += column.width + cellSpaces;
    }
}
