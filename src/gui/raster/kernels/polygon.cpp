#include <algorithm>
#include <vector>

#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

struct Side {
    RPoint upper, lower;
    int direction;  // +1 if the outline runs down here, else -1

    RCoordinate ColumnAt(RCoordinate y) const {
        const __int128 width = RCoordinate(lower.x) - upper.x;
        return upper.x + RCoordinate(width * (y - upper.y) / (RCoordinate(lower.y) - upper.y));
    }
};

struct Crossing {
    RCoordinate x;
    int direction;
};

struct Span {
    RCoordinate first, last;
};

std::vector<Side> SlopedSides(std::span<const RPoint> corners) {
    std::vector<Side> sides;
    for (size_t i = 0; i < corners.size(); ++i) {
        const RPoint from = corners[i], to = corners[(i + 1) % corners.size()];
        if (from.y < to.y) sides.push_back({from, to, +1});
        if (from.y > to.y) sides.push_back({to, from, -1});
    }
    return sides;
}

/// Adds the spans of row `y` that the outline winds around, counting the sides that lead from row `gap` to
/// the next.
void AddSpans(std::vector<Span>& spans, const std::vector<Side>& sides, RCoordinate y, RCoordinate gap) {
    std::vector<Crossing> crossings;
    for (const Side& side : sides)
        if (side.upper.y <= gap && gap < side.lower.y)
            crossings.push_back({side.ColumnAt(y), side.direction});
    std::ranges::sort(crossings, {}, &Crossing::x);

    int winding = 0;
    for (const Crossing& crossing : crossings) {
        if (winding == 0) spans.push_back({crossing.x, crossing.x});
        spans.back().last = crossing.x;
        winding += crossing.direction;
    }
}

}  // namespace

void RasterFillPolygon(RBitmap& target, std::span<const RPoint> corners, RColor color, RColorOp op) {
    const std::vector<Side> sides = SlopedSides(corners);
    if (sides.empty()) return;
    const RBrush brush(target, color, op);
    const RRect& clip = brush.GetClipRect();
    const auto [highest, lowest] = std::ranges::minmax(corners, {}, &RPoint::y);

    std::vector<Span> spans;
    for (RCoordinate y = std::max(highest.y, clip.top); y <= std::min(lowest.y, clip.bottom); ++y) {
        // A row belongs to the shape above it and to the shape below it; at corners the two differ.
        spans.clear();
        AddSpans(spans, sides, y, y - 1);
        AddSpans(spans, sides, y, y);
        std::ranges::sort(spans, {}, &Span::first);

        RCoordinate unpainted = clip.left;
        for (const Span& span : spans) {
            brush.FillRow(std::max(span.first, unpainted), span.last, y);
            unpainted = std::max(unpainted, span.last + 1);
        }
    }
}
