#include <cmath>

#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// A move shorter than this is none.
constexpr double kNoMove = 1e-50;
/// A line that advances less than this across per step counts as upright.
constexpr double kUpright = 0.001;
/// Lets a sample count that lands on the end.
constexpr double kEndTolerance = 1.2e-38f;

/// Spreads one sample over the four pixels around it.
void PlotSample(const RBrush& brush, RPointF sample) {
    const double column = std::floor(sample.x), row = std::floor(sample.y);
    const int right = int((sample.x - column) * 255), below = int((sample.y - row) * 255);
    const auto plot = [&](int dx, int dy, int share) {
        if (share >> 8) brush.Plot(RCoordinate(column) + dx, RCoordinate(row) + dy, share >> 8);
    };
    plot(1, 1, (right + 1) * below);
    plot(1, 0, (right + 1) * (255 - below));
    plot(0, 1, (256 - right) * below);
    plot(0, 0, (256 - right) * (255 - below));
}

}  // namespace

void RasterLineF(RBitmap& target, RPointF from, RPointF to, RColor color, RColorOp op) {
    const RBrush brush(target, color, op);
    // Samples up to a pixel outside still reach in, and a clip of a single row or column must not lose the
    // line.
    if (brush.GetClipRect().IsEmpty() || !brush.GetClipRect().Grown(1, 1).ClipLineF(from, to)) return;

    const double dx = to.x - from.x, dy = to.y - from.y, length = std::sqrt(dx * dx + dy * dy);
    RPointF step = length != 0 ? RPointF{dx / length, dy / length} : RPointF{1, 0};
    const bool isUpright = std::abs(step.x) < kUpright;
    if (isUpright && from.y > to.y) {
        std::swap(from, to);
        step = {-step.x, -step.y};
    }
    const auto axis = isUpright ? &RPointF::y : &RPointF::x;
    for (RPointF at = from; at.*axis <= to.*axis + kEndTolerance; at = {at.x + step.x, at.y + step.y})
        PlotSample(brush, at);
}

void RasterLineToF(RBitmap& target, RPointF to, RColor color, RColorOp op) {
    const RPointF from = target.penF;
    if (!RCombiner::Find(op)) return;
    if (std::abs(from.x - to.x) < kNoMove && std::abs(from.y - to.y) < kNoMove) return;
    RasterLineF(target, from, to, color, op);
    target.penF = to;
}
