#pragma once
#include "gui/layout/layout.h"

/// Rows and columns at the top of what is left, filled row by row. A column is as wide as its widest control,
/// or shares the free width when one of its controls has a horizontal ratio.
class RLayoutGrid : public RLayout {
public:
    static constexpr int kMostColumns = 32;

    explicit RLayoutGrid(int columnCount = 1, int rowCount = 0);

    /// Into the next cell; a control that is there leaves the grid.
    void Insert(RControl& control) override;
    /// A row that loses its last control goes too.
    void RemoveControl(RControl& control) override;
    /// Goes on at the start of a new last row.
    void AppendRow();
    void AdvanceCell();
    void SkipCells(int count);
    /// For a control that was inserted; with `skip` the cells that it covers to its right stay empty.
    void SetHSpan(RControl& control, int span, bool skip = true);
    /// The cells below are the caller's to leave empty.
    static void SetVSpan(RControl& control, int span) { control.layoutData.y = span; }

    int GetColumns() const { return columns; }
    /// Controls of dropped columns leave the grid.
    void SetColumns(int count);
    int GetRowCount() const { return static_cast<int>(rows.size()); }
    /// Controls of dropped rows are no longer placed.
    void SetRowCount(int count);

    void LoadFromXml(const RXmlItem& item) override;
    void LoadControlFromXml(RControl& control, const RXmlItem& item) override;
    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;
    uint8_t GetStretchFlags() const override;

    /// Columns this far apart form a group, which shares the free width only when all of it does; 0 for none.
    int columnSpanCount = 0;
    /// Rows with a vertical ratio share the free height.
    bool verticalFill = false;

private:
    class Table;

    int columns = 1;
    std::vector<std::vector<RControl*>> rows;
    int nextRow = 0, nextColumn = 0;
};
