#pragma once
#include "gui/controls/panel.h"

/// A grid of cells, one control in each, with separators that the user drags.
class RSplitter : public RPanel {
public:
    explicit RSplitter(RControl* parent, const RString& name = {}, bool painted = false);

    void SetGrid(int columnCount, int rowCount);
    /// Puts a child, or nothing, into a cell. Its layout ratio becomes the share of that column and row.
    void SetControl(int column, int row, RControl* control);

    void Arrange() override;
    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override;
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    void OnCaptureLost() override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;
    void Describe(RXmlItem& info) const override;
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

private:
    static constexpr int kNone = -1;

    /// The columns, or the rows. Pixels are counted from the corner of the content rectangle.
    struct Axis {
        std::vector<double> sizes;  // shares until the first arrangement, then pixels
        std::vector<int> minimums;
        int thickness = 0;  // of a separator
        int dragged = kNone, grabOffset = 0;

        int Count() const { return static_cast<int>(sizes.size()); }
        int GetStart(int index) const;
        /// The first pixel behind a cell, where its separator begins.
        int GetEnd(int index) const { return GetStart(index) + static_cast<int>(sizes[index]); }
        void DistributeSizes(int length);
        int FindSeparator(int pixel) const;
        void Grab(int separator, int pixel);
        void MoveSeparator(int pixel);
    };

    std::vector<int> ComputeMinimalSizes(int RPoint::*direction) const;
    RPoint GetSeparatorThickness() const;
    RPoint HitTestSeparators(RPoint point) const;
    void EndDrag();

    Axis columns, rows;
    std::vector<std::vector<RWeakPtr<RControl>>> cells;  // by row, then column
};
