/*
 * Draws circles and round rectangles, as outlines or filled, with softened curves. Both shapes
 * come down to Corners: DrawArcs paints the outline of the quarters, and FillRoundRow fills one
 * row of them, its ends faded by DiscCoverage. The entry points limit the radius before they call
 * these helpers, which square it as an int. In a round rectangle the straight parts are painted
 * first, and the arcs or curved rows complete them.
 */
#include <cmath>

#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// Its square still fits an int.
constexpr int kMaxRadius = 46340;

/// The centres of four quarter circles. In a circle they are one.
struct Corners {
    RCoordinate left, top, right, bottom;
    int radius;
};

// The radius gives way to half the shorter side, so that opposite centres don't cross. A rectangle
// from 0, 0 to 9, 5 with a wanted radius of 8 has room for 2, which puts the centres at 2 and 7
// across, 2 and 3 down.
Corners CornersOf(const RRect& rect, int wantedRadius) {
    const RCoordinate room =
        std::min(RCoordinate(rect.right) - rect.left, RCoordinate(rect.bottom) - rect.top) / 2;
    const int radius = std::min<RCoordinate>(std::clamp(wantedRadius, 0, kMaxRadius), room);
    return {rect.left + radius, rect.top + radius, rect.right - radius, rect.bottom - radius, radius};
}

bool MayShow(const RRect& clip, RPoint centre, RCoordinate radius) {
    return centre.x - radius <= clip.right && centre.x + radius >= clip.left &&
           centre.y - radius <= clip.bottom && centre.y + radius >= clip.top;
}

/// Walks an eighth of the circle and mirrors it. In each column the two pixels around the curve share one
/// coverage.
void DrawArcs(const RBrush& brush, const Corners& corners) {
    const int radius = corners.radius;
    // The loop starts at column 1 and leaves these points out. The matching ones at corners.left
    // and corners.top come with the straight edges of a round rectangle.
    brush.Plot(corners.right, corners.bottom + radius);
    brush.Plot(corners.right, corners.top - radius);
    brush.Plot(corners.right + radius, corners.bottom);
    brush.Plot(corners.left - radius, corners.bottom);

    const auto plotInCorners = [&](int dx, int dy, uint8_t coverage) {
        for (const RCoordinate x : {corners.right + dx, corners.left - dx})
            for (const RCoordinate y : {corners.bottom + dy, corners.top - dy}) brush.Plot(x, y, coverage);
    };
    const auto plotInEighths = [&](int column, int row, uint8_t coverage) {
        plotInCorners(column, row, coverage);
        // On the diagonal the mirrored pixels would be the same ones again.
        if (row > column) plotInCorners(row, column, coverage);
    };
    for (int column = 1; column <= radius; ++column) {
        const float height = std::sqrt(float(radius * radius - column * column));
        // With radius 5, column 1 has a height of 4.9: row 5 gets 229 and row 4 the other 26.
        const int outer = int(height + 1);
        const int coverage = int(255 - 255 * (outer - height));
        plotInEighths(column, outer, coverage);
        if (outer > column && coverage < 255) plotInEighths(column, outer - 1, 255 - coverage);
        // Beyond the diagonal the mirrored half has painted already; radius 5 ends at column 4.
        if (outer <= column + 1) break;
    }
}

/// Full within the radius, fading out over the next pixel.
uint8_t DiscCoverage(int radius, RCoordinate dx, RCoordinate dy) {
    // With radius 5, a pixel 4 across and 4 down is 5.66 away and gets 0.34 of 255, which is 87.
    const float inside = radius - std::sqrt(float(dx * dx + dy * dy)) + 1;
    return uint8_t(std::clamp(inside, 0.0f, 1.0f) * 255);
}

/// Columns `first` to `last` of row `y`, which lies `dy` from the centres. Only the two ends fade, unless
/// `fadesAll`.
void FillRoundRow(const RBrush& brush, const Corners& corners, RCoordinate first, RCoordinate last,
                  RCoordinate y, int dy, bool fadesAll) {
    if (first > last) return;
    const auto plot = [&](RCoordinate x) {
        const RCoordinate dx = x - std::clamp(x, corners.left, corners.right);
        brush.Plot(x, y, DiscCoverage(corners.radius, dx, dy));
    };
    if (fadesAll) {
        for (RCoordinate x = first; x <= std::min(last, corners.left - 1); ++x) plot(x);
        brush.FillRow(std::max(first, corners.left), std::min(last, corners.right - 1), y);
        for (RCoordinate x = std::max(first, corners.right); x <= last; ++x) plot(x);
    } else {
        plot(first);
        brush.FillRow(first + 1, last - 1, y);
        // A single pixel must not be blended twice.
        if (last > first) plot(last);
    }
}

}  // namespace

void RasterCircle(RBitmap& target, RPoint centre, int radius, RColor color, RColorOp op) {
    const RBrush brush(target, color, op);
    radius = std::clamp(radius, -kMaxRadius, kMaxRadius);
    if (MayShow(brush.GetClipRect(), centre, radius))
        DrawArcs(brush, {centre.x, centre.y, centre.x, centre.y, std::abs(radius)});
}

void RasterFillCircle(RBitmap& target, RPoint centre, int radius, RColor color, RColorOp op) {
    const RBrush brush(target, color, op);
    const RRect& clip = brush.GetClipRect();
    radius = std::min(radius, kMaxRadius);
    if (radius < 1 || !MayShow(clip, centre, radius)) return;

    const RCoordinate x = centre.x, y = centre.y;
    // MayShow has found the clip within reach, so both bounds lie between -radius and radius and
    // fit an int.
    const int firstRow = std::max<RCoordinate>(-radius, clip.top - y);
    const int lastRow = std::min<RCoordinate>(radius, clip.bottom - y);
    for (int dy = firstRow; dy <= lastRow; ++dy) {
        // The row is widest at its edge nearer to the centre. Radius 5 and dy 3 give 2.5, a root
        // of 4.33 and a reach of 4.
        const double nearEdge = std::abs(dy) - 0.5;
        const int reach = int(std::sqrt(float(radius * radius - nearEdge * nearEdge)) + 0.5f);
        const bool isOuterRow = dy == lastRow || (dy == firstRow && dy < 0);
        FillRoundRow(brush, {x, y, x, y, radius}, std::max<RCoordinate>(x - reach, clip.left),
                     std::min<RCoordinate>(x + reach, clip.right), y + dy, dy, isOuterRow);
    }
}

void RasterRoundRectangle(RBitmap& target, RRect rect, int radius, RColor color, RColorOp op) {
    if (rect.IsEmpty()) return;
    const RBrush brush(target, color, op);
    const Corners corners = CornersOf(rect, radius);
    // The last pixel of each edge comes with the arcs.
    for (const int y : {rect.top, rect.bottom}) brush.FillRow(corners.left, corners.right - 1, y);
    for (const int x : {rect.left, rect.right}) brush.FillColumn(x, corners.top, corners.bottom - 1);
    DrawArcs(brush, corners);
}

void RasterFillRoundRectangle(RBitmap& target, RRect rect, int radius, RColor color, RColorOp op) {
    if (rect.IsEmpty()) return;
    const Corners corners = CornersOf(rect, radius);
    radius = corners.radius;
    // With radius 0 the loop below would take the root of -0.25.
    if (radius == 0) return RasterFillRect(target, rect, color, op);

    const RBrush brush(target, color, op);
    const RRect& clip = brush.GetClipRect();
    // Stops above corners.bottom, which the loop paints as dy 0.
    brush.Fill(rect.left, corners.top, rect.right, corners.bottom - 1);
    for (int dy = -radius; dy <= radius; ++dy) {
        const RCoordinate y = (dy < 0 ? corners.top : corners.bottom) + dy;
        if (y < clip.top || y > clip.bottom) continue;
        const float nearEdge = std::abs(dy) - 0.5f;
        // Almost rounds up, to take in pixels the curve barely touches, yet stays within the
        // radius: radius 5 and dy 5 give a root of 2.18 and a reach of 3.
        const int reach = int(std::sqrt(float(radius * radius) - nearEdge * nearEdge) + 0.99f);
        FillRoundRow(brush, corners, corners.left - reach, corners.right + reach, y, dy,
                     std::abs(dy) == radius);
    }
}
