#include <cstdlib>

#include "gui/raster/drawing_enums.h"
#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// Calls `plot(point, coverage)` for the pixels of a line that lie in `clip`. Each step along the longer axis
/// shares its coverage between the nearest pixel and the neighbour towards which the true line leans.
template <class Plot>
void WalkLine(const RRect& clip, RPoint from, RPoint to, Plot plot) {
    if (!clip.ClipLine(from, to)) return;
    const auto visit = [&](RPoint point, int coverage) {
        if (clip.Contains(point)) plot(point, uint8_t(coverage));
    };
    RCoordinate major = to.x - from.x, minor = std::abs(to.y - from.y);
    RPoint along{1, 0}, across{0, to.y < from.y ? -1 : 1};
    if (major <= minor) {
        std::swap(major, minor);
        std::swap(along, across);
    }

    RPoint point = from;
    RCoordinate lean = 0;  // of the true line from the pixel's centre; `major` is a whole pixel
    for (RCoordinate step = 0; step < major; ++step) {
        const int share = std::abs(lean) * 256 / major;
        visit(point, 255 - share);
        if (share > 0) visit(lean > 0 ? point + across : point - across, share);
        lean += minor;
        if (2 * lean >= major) {
            lean -= major;
            point = point + across;
        }
        point = point + along;
    }
    visit(point, 255);
}

}  // namespace

void RasterLine(RBitmap& target, RPoint from, RPoint to, RColor color, RColorOp op) {
    const RBrush brush(target, color, op);
    WalkLine(brush.GetClipRect(), from, to,
             [&](RPoint point, uint8_t coverage) { brush.Plot(point.x, point.y, coverage); });
}

void RasterLineTo(RBitmap& target, RPoint to, RColor color, RColorOp op) {
    if (!RCombiner::Find(op) || to == target.pen) return;
    RasterLine(target, target.pen, to, color, op);
    target.pen = to;
}

void RasterPolyLine(RBitmap& target, std::span<const RPoint> points, RColor color, RColorOp op) {
    if (!RCombiner::Find(op) || points.empty()) return;
    target.pen = points.front();
    for (const RPoint point : points) RasterLineTo(target, point, color, op);
}

void RasterLineTwoColor(RBitmap& target, RPoint from, RPoint to, RColor even, RColor odd) {
    const RBrush brushes[] = {{target, even, RColorOp::Alphablend}, {target, odd, RColorOp::Alphablend}};
    WalkLine(target.GetClipRect(), from, to,
             [&](RPoint point, uint8_t) { brushes[(point.x + point.y) % 2].Plot(point.x, point.y); });
}

void RBitmap::DrawAntialiasedLine(RPoint from, RPoint to, RColor color) {
    RasterLine(*this, from, to, color, RColorOp::Copy);
}
