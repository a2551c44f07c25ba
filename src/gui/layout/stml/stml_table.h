#pragma once
#include "gui/layout/stml/stml_items.h"

/// What rows and cells keep around their contents.
struct RSTMLFrame {
    int GetInset() const { return border + padding; }
    RPoint GetBothInsets() const { return {2 * GetInset(), 2 * GetInset()}; }

    uint16_t padding = 0, border = 0;
    uint8_t borderAlpha = 255;
};

class RSTMLTableCell : public RSTMLContainer {
public:
    int Layout(const RSTMLContext& context, RPoint room) const override;
    RPoint GetSizeForWidth(const RSTMLContext& context, int outerWidth) const override;
    RPoint GetMinimalSize(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
              bool inverted) const override;

    RSTMLFrame frame{.padding = 2};
    RSTMLSize width{RSTMLSize::Kind::Percent,
                    0};  ///< 0 percent: an equal share of the percentage that is left
    RObjectLayout valign = RObjectLayout::Start;
    bool autosize = false;  ///< as wide as its contents without wrapping
};

/// Cells side by side. Every row sizes its cells for itself.
class RSTMLTableRow : public RSTMLItem {
public:
    int Layout(const RSTMLContext& context, RPoint room) const override;
    RPoint GetSizeForWidth(const RSTMLContext& context, int width) const override;
    RPoint GetMinimalSize(const RSTMLContext& context) const override;
    bool IsWrapping() const override;
    void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
              bool inverted) const override;

    RSTMLTableCell& AddCell() { return *cells.emplace_back(std::make_unique<RSTMLTableCell>()); }

    std::vector<std::unique_ptr<RSTMLTableCell>> cells;
    RSTMLFrame frame;
    RSTMLSize height;
    uint16_t cellSpaces = 0;

private:
    class Columns;
};
