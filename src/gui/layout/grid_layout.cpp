/*
 * Places controls in rows and columns. The grid itself keeps pointers, with null for an empty
 * cell, and a cursor for the next insertion; for each arrangement or measurement a temporary Table
 * works out the track sizes. Tracks without a ratio take the size of their contents and the others
 * share what remains. Rows are measured before columns, because a plastic control's width follows
 * from its row's height; rows of plastic controls alone are measured again later, from the column
 * widths.
 */
#include "gui/layout/grid_layout.h"

#include <algorithm>
#include <span>

#include "xml/xml_attributes.h"

namespace {
/// What a column gets that holds nothing but may grow.
constexpr int kFullRatio = 100;

/// A row or a column.
struct Track {
    // A ratio of 0 makes the track fixed at its size; a larger one gives it a share of the free
    // space.
    int size = 0, ratio = 0;
    bool allPlastic = true;  // a row whose height follows from the columns
};

int SumSizes(std::span<const Track> tracks) {
    int sum = 0;
    for (const Track& track : tracks) sum += track.size;
    return sum;
}

int SumRatios(std::span<const Track> tracks) {
    int sum = 0;
    for (const Track& track : tracks) sum += track.ratio;
    return sum;
}

int SumFixedSizes(std::span<const Track> tracks) {
    int sum = 0;
    for (const Track& track : tracks) sum += track.ratio == 0 ? track.size : 0;
    return sum;
}

int GetExtent(std::span<const Track> tracks, int spacing) {
    // Sizes 10, 20 and 30 with spacing 5 give 70. No tracks give -spacing, which Arrange relies on
    // for the first column.
    return SumSizes(tracks) + (static_cast<int>(tracks.size()) - 1) * spacing;
}

/// Makes room for a control that spans these columns: in those with a ratio, or else in all alike.
void Widen(std::span<Track> spanned, int need) {
    int reached = 0;
    for (const Track& column : spanned) {
        reached += column.size;
        if (column.ratio != 0) break;
    }
    if (reached >= need) return;

    if (const int ratios = SumRatios(spanned)) {
        // Fixed columns keep their size and the others split the remainder: a need of 100 over a
        // fixed 40 and ratios 1 and 2 gives 20 and 40.
        need -= SumFixedSizes(spanned);
        for (Track& column : spanned)
            if (column.ratio != 0)
                column.size = std::max(column.size, RatioShare(need, column.ratio, ratios));
    } else {
        // What doesn't divide evenly goes to the first column: a need of 50 over three columns of
        // 10 gives 18, 16 and 16.
        const int extra = need - reached, count = static_cast<int>(spanned.size());
        for (Track& column : spanned) column.size += extra / count;
        spanned.front().size += extra % count;
    }
}

int GetWidthWithBorders(const RControl& control) {
    return control.GetWidth() + 2 * control.layoutBorder.x;
}
}  // namespace

/// The sizes of rows and columns while one arrangement or measurement works them out.
class RLayoutGrid::Table {
public:
    explicit Table(const RLayoutGrid& grid);

    RRect Arrange(const RRect& area);
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf);

private:
    struct Cell {
        RControl& control;
        Track &row, &column;
        std::span<Track> rows, columns;  // that it spans

        bool SetsRowHeight() const { return control.IsVisible() && rows.size() == 1; }
        int GetPlasticWidth() const { return control.ComputePlasticExtent(true, row.size); }
    };

    template <class HeightOf>
    void MeasureRows(HeightOf heightOf);
    void ShareHeight(int height);
    void MeasureCurrentColumns();
    void ApplyColumnGroups();
    void ShareWidth(int width);
    void MeasurePlasticRows();

    const RLayoutGrid& grid;
    const int spacing;
    // The cells hold references and spans into these vectors, so their length must not change
    // after construction.
    std::vector<Track> rows, columns;
    std::vector<Cell> cells;  // column by column
};

RLayoutGrid::Table::Table(const RLayoutGrid& grid)
    : grid(grid), spacing(grid.GetSpacing()), rows(grid.rows.size()), columns(grid.columns) {
    const auto spanned = [](std::vector<Track>& tracks, size_t first, int span) {
        // A span below 1 counts as 1, and one past the edge is cut: from column 2 of 4, a span of
        // 5 covers 2.
        return std::span(tracks).subspan(first, std::min<size_t>(std::max(span, 1), tracks.size() - first));
    };
    for (size_t c = 0; c < columns.size(); c++)
        for (size_t r = 0; r < rows.size(); r++)
            if (RControl* control = grid.rows[r][c])
                cells.push_back({*control, rows[r], columns[c], spanned(rows, r, control->layoutData.y),
                                 spanned(columns, c, control->layoutData.x)});
}

template <class HeightOf>
void RLayoutGrid::Table::MeasureRows(HeightOf heightOf) {
    for (const Cell& cell : cells) {
        if (!cell.SetsRowHeight()) continue;
        // One visible ordinary control within this row is enough to make the row ordinary; a row
        // with nothing in it stays plastic and so has no say in the column widths.
        cell.row.allPlastic &= cell.control.flags.plastic;
        cell.row.size = std::max(cell.row.size, heightOf(cell.control));
        cell.row.ratio = std::max(cell.row.ratio, cell.control.layoutRatio.y);
    }
}

void RLayoutGrid::Table::ShareHeight(int height) {
    // Adds one spacing because the loop takes one off per row in use, though n rows have n - 1
    // gaps. With height 100, spacing 5, a fixed row of 20 and ratios 1 and 4, 70 is free and gives
    // 14 and 56.
    int free = height - SumFixedSizes(rows) + spacing, ratios = SumRatios(rows);
    for (const Track& row : rows)
        if (row.ratio != 0 || row.size > 0) free -= spacing;
    for (Track& row : rows) {
        if (row.ratio == 0) continue;
        row.size = RatioShare(free, row.ratio, ratios);
        // Taking each share off as it is given leaves rounding differences to the rows that
        // follow.
        free -= row.size;
        ratios -= row.ratio;
    }
}

void RLayoutGrid::Table::MeasureCurrentColumns() {
    std::vector<bool> startsSpan(columns.size());
    for (const Cell& cell : cells) {
        if (cell.row.allPlastic) continue;
        Track& column = cell.column;
        if (cell.columns.size() > 1)
            startsSpan[&column - columns.data()] = true;
        else if (cell.control.flags.plastic)
            column.size = std::max(column.size, cell.GetPlasticWidth());
        else if (cell.control.layoutRatio.x == 0)
            column.size = std::max(column.size, GetWidthWithBorders(cell.control));
        else
            column.ratio = std::max(column.ratio, cell.control.layoutRatio.x);
    }
    for (size_t c = 0; c < columns.size(); c++) {
        const bool unclaimed = columns[c].size == 0 && columns[c].ratio == 0;
        // Of several empty columns after a sized one, the first may grow: 40, 0, 0 gives a ratio
        // to the second column, but to the third only if a span starts there.
        if (unclaimed && (startsSpan[c] || (c > 0 && columns[c - 1].size > 0))) columns[c].ratio = kFullRatio;
    }
    // Spans come after single cells, as Widen adds just what the columns still lack.
    for (const Cell& cell : cells)
        if (cell.columns.size() > 1 && cell.control.layoutRatio.x == 0)
            Widen(cell.columns,
                  cell.control.flags.plastic ? cell.GetPlasticWidth() : GetWidthWithBorders(cell.control));
}

void RLayoutGrid::Table::ApplyColumnGroups() {
    const int step = grid.columnSpanCount, count = grid.columns;
    if (step >= count) return;
    for (int first = 0; first < step; first++) {
        int widest = 0;
        bool anyFixed = false;
        // Columns that lie step apart form a group: with a step of 2, column 0 goes with column 2.
        // One fixed member makes those with a ratio fixed too, at the group's widest size.
        for (int c = first; c < count; c += step) {
            widest = std::max(widest, columns[c].size);
            anyFixed |= columns[c].ratio == 0;
        }
        for (int c = first; anyFixed && c < count; c += step)
            if (columns[c].ratio != 0) columns[c] = {.size = widest};
    }
}

void RLayoutGrid::Table::ShareWidth(int width) {
    int free = width - (grid.columns - 1) * spacing - SumFixedSizes(columns), ratios = SumRatios(columns);
    for (Track& column : columns) {
        if (column.ratio == 0) continue;
        // A column widened by a span may exceed its share, and the later ones get less: of 200
        // with equal ratios, a first column of 120 leaves 80.
        column.size = std::max(column.size, RatioShare(free, column.ratio, ratios));
        free -= column.size;
        ratios -= column.ratio;
    }
}

void RLayoutGrid::Table::MeasurePlasticRows() {
    // MeasureRows has stored other heights here; without the reset a row could not become lower
    // than those.
    for (Track& row : rows)
        if (row.allPlastic) row.size = 0;
    for (const Cell& cell : cells)
        if (cell.row.allPlastic && cell.SetsRowHeight())
            cell.row.size = std::max(
                cell.row.size, cell.control.ComputePlasticExtent(false, GetExtent(cell.columns, spacing)));
}

RRect RLayoutGrid::Table::Arrange(const RRect& area) {
    MeasureRows([](const RControl& control) { return control.GetHeight() + 2 * control.layoutBorder.y; });
    if (grid.verticalFill) ShareHeight(area.Height());
    MeasureCurrentColumns();
    ApplyColumnGroups();
    ShareWidth(area.Width());
    MeasurePlasticRows();

    RRect rest = area;
    std::vector<int> tops;
    for (const Track& row : rows) {
        tops.push_back(rest.top);
        if (row.size > 0) rest.top += row.size + spacing;
    }
    for (const Cell& cell : cells) {
        if (cell.row.size < 1) continue;
        // For the first column the extent is -spacing, so the two cancel out; after columns of 30
        // and 40 with spacing 5 the offset is 80.
        const int left = area.left + GetExtent({columns.data(), &cell.column}, spacing) + spacing;
        cell.control.PlaceInRect(
            RRect::FromSize({left, tops[&cell.row - rows.data()]},
                            {GetExtent(cell.columns, spacing), GetExtent(cell.rows, spacing)}));
    }
    return rest;
}

void RLayoutGrid::Table::ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) {
    MeasureRows([sizeOf](const RControl& control) { return sizeOf(control).y; });
    const auto counts = [](const Cell& cell) { return cell.control.IsVisible() && !cell.row.allPlastic; };
    if (std::none_of(cells.begin(), cells.end(), counts)) return;

    for (const Cell& cell : cells) {
        if (!counts(cell) || cell.columns.size() > 1) continue;
        const bool plastic = cell.control.flags.plastic;
        cell.column.size =
            std::max(cell.column.size, plastic ? cell.GetPlasticWidth() : sizeOf(cell.control).x);
        if (!plastic) cell.column.ratio = std::max(cell.column.ratio, cell.control.layoutRatio.x);
    }
    for (const Cell& cell : cells)
        if (counts(cell) && cell.columns.size() > 1) Widen(cell.columns, sizeOf(cell.control).x);

    // Columns with a ratio keep their proportions, at the smallest total that fits each of them.
    const int ratios = SumRatios(columns);
    // Ratios 1 and 3 with sizes 30 and 60 ask for totals of 120 and 80; 120 wins and gives 30 and
    // 90.
    int shared = 0;
    for (const Track& column : columns)
        shared = std::max(shared, RatioShare(column.size, ratios, column.ratio));
    for (Track& column : columns)
        if (column.ratio != 0) column.size = RatioShare(shared, column.ratio, ratios);
    MeasurePlasticRows();
    ApplyColumnGroups();

    int height = 0;
    for (const Track& row : rows)
        if (row.size > 0) height += row.size + spacing;
    height = std::max(height, spacing);
    const int restHeight = needs.rest.y - height;
    needs.strips.y += height;
    needs.rest = Max({needs.rest.x, restHeight}, {GetExtent(columns, spacing), 0});
    // With 50 left, a height of 53 and spacing 5, restHeight is -3 and the gap 3; a larger
    // shortfall is cut to 5.
    needs.gapTop = std::max(0, std::min(-restHeight, spacing));
    needs.gapLeft = needs.gapRight = 0;
}

RLayoutGrid::RLayoutGrid(int columnCount, int rowCount) {
    SetColumns(columnCount);
    SetRowCount(rowCount);
}

void RLayoutGrid::Insert(RControl& control) {
    AddControl(control);
    if (nextRow == GetRowCount()) AppendRow();
    if (RControl* replaced = std::exchange(rows[nextRow][nextColumn], &control))
        RLayout::RemoveControl(*replaced);
    control.layoutData = {1, 1};
    AdvanceCell();
}

void RLayoutGrid::RemoveControl(RControl& control) {
    RLayout::RemoveControl(control);
    for (int r = 0; r < GetRowCount(); r++) {
        const auto cell = std::ranges::find(rows[r], &control);
        if (cell == rows[r].end()) continue;
        *cell = nullptr;
        if (std::ranges::count(rows[r], nullptr) < columns) return;
        // The cursor follows the erased row: it returns to column 0 if it was in that row, and
        // goes up by one if it was below.
        rows.erase(rows.begin() + r);
        if (r == nextRow) nextColumn = 0;
        if (r < nextRow) nextRow--;
        return;
    }
}

void RLayoutGrid::AppendRow() {
    nextRow = GetRowCount();
    nextColumn = 0;
    rows.emplace_back(columns);
}

void RLayoutGrid::AdvanceCell() {
    if (nextRow == GetRowCount()) AppendRow();
    if (++nextColumn < columns) return;
    // May leave the cursor one row past the last; that row is created when it is needed, by Insert
    // or by the next step.
    nextRow++;
    nextColumn = 0;
}

void RLayoutGrid::SkipCells(int count) {
    for (int i = 0; i < count; i++) AdvanceCell();
}

void RLayoutGrid::SetHSpan(RControl& control, int span, bool skip) {
    control.layoutData.x = span;
    if (skip) SkipCells(span - 1);
}

void RLayoutGrid::SetColumns(int count) {
    count = std::clamp(count, 1, kMostColumns);
    std::vector<RControl*> dropped;
    for (const std::vector<RControl*>& row : rows)
        for (int c = count; c < columns; c++)
            if (row[c]) dropped.push_back(row[c]);
    // Collected first, because RemoveControl can erase a row, which would upset a loop over the
    // rows. It must also still see the old number of columns, by which it recognises an empty row.
    for (RControl* control : dropped) RemoveControl(*control);

    columns = count;
    for (std::vector<RControl*>& row : rows) row.resize(columns);
    if (nextColumn >= columns) AdvanceCell();
}

void RLayoutGrid::SetRowCount(int count) {
    rows.resize(std::max(count, 0), std::vector<RControl*>(columns));
    if (nextRow >= GetRowCount()) {
        nextRow = GetRowCount();
        nextColumn = 0;
    }
    // A negative count first empties the rows, so they and the cursor agree when this throws.
    if (count < 0) throw RException("Index out of range.");
}

void RLayoutGrid::LoadFromXml(const RXmlItem& item) {
    RLayout::LoadFromXml(item);
    SetColumns(AttributeOr(item, "columns", columns));
    SetRowCount(AttributeOr(item, "rows", GetRowCount()));
    ReadAttribute(item, "verticalfill", verticalFill);
    ReadAttribute(item, "columnspancount", columnSpanCount);
}

void RLayoutGrid::LoadControlFromXml(RControl& control, const RXmlItem& item) {
    SetHSpan(control, AttributeOr<int16_t>(item, "hspan", 1));
    SetVSpan(control, AttributeOr<int16_t>(item, "vspan", 1));
}

RRect RLayoutGrid::Arrange(const RRect& area) {
    return Table(*this).Arrange(area);
}

void RLayoutGrid::ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const {
    Table(*this).ComputeSize(needs, sizeOf);
}

uint8_t RLayoutGrid::GetStretchFlags() const {
    uint8_t directions = 0;
    for (const std::vector<RControl*>& row : rows)
        for (const RControl* control : row)
            if (control) directions |= GetStretchOf(*control);
    // Without verticalFill the height isn't shared out among the rows, so wishes to grow downwards
    // are dropped.
    return directions & (verticalFill ? kStretchBoth : kStretchX);
}
