/*
 * Draws a small square picture of a segment type by plotting an example that runs from the bottom
 * left to the top right. Two types are drawn from fixed corner points; the others are built as a
 * Shape and evaluated once per pixel column. Both ways go through one line helper that continues
 * from the drawer's pen, so the pen has to be set first and the points must come in drawing order.
 * Some types also get a dot on top of the line.
 */
#include "gui/graphs/segment_icons.h"

#include "dsp/envelopes/envelope_segments.h"
#include "gui/raster/bitmap_drawer.h"

namespace {
using namespace envelope;

constexpr int kIconSize = 48, kMargin = 3, kInside = kIconSize - 2 * kMargin;
constexpr int kDotRadius = 2;

constexpr Position kStairs[] = {{0.25, 0},    {0.25, 0.33}, {0.5, 0.33}, {0.5, 0.66},
                                {0.75, 0.66}, {0.75, 1},    {1, 1}};
constexpr Position kPulses[] = {{0, 1},    {0.25, 1}, {0.25, 0}, {0.5, 0}, {0.5, 1},
                                {0.75, 1}, {0.75, 0}, {1, 0},    {1, 1}};

// Flips the vertical axis, as pixel rows count downwards: {0, 0} becomes (3, 45) and {1, 1}
// becomes (45, 3).
RPointF ToPixel(Position at) {
    return {kMargin + kInside * at.x, kMargin + kInside * (1 - at.y)};
}

Shape MakeExample(RGraphPointType type) {
    constexpr Position from{0, 0}, to{1, 1};
    constexpr double threeTimes = 0.2;  // the curvature that stands for three repetitions
    switch (type) {
        case GraphMode1:
            return MakeQuadratic(from, to, 1);
        case GraphMode2:
            return MakeFourthOrder(from, to, 1);
        case GraphMode3:
            return Exponential(from, to, 0.9);
        case GraphFree1:
            return MakeBezier(from, {1, 0.6}, to);
        case GraphDouble1:
            return Double(from, to, 0.9);
        case GraphSaw:
            return Repeated<Wave::Saw>(from, to, threeTimes);
        case GraphTriangles:
            return Repeated<Wave::Triangles>(from, to, threeTimes);
        case GraphSines:
            return Repeated<Wave::Sines>(from, to, threeTimes);
        default:
            return Cubic(from, 2, to, 3);
    }
}
}  // namespace

RBitmap DrawSegmentIcon(RGraphPointType type, RColor color) {
    RBitmap icon(kIconSize, kIconSize);
    RDrawerToRBitmap drawer(icon);
    const auto lineTo = [&](Position at) { drawer.LineToF(ToPixel(at), color, RColorOp::Overlay); };
    drawer.MoveToF(ToPixel({0, 0}));
    if (type == GraphStairs || type == GraphPulses) {
        // The arrays differ in length and so in type; the span gives both branches a common one.
        std::ranges::for_each(type == GraphStairs ? kStairs : std::span<const Position>(kPulses), lineTo);
        return icon;
    }

    const Shape example = MakeExample(type);
    const auto at = [&](double x) {
        return Position{x, std::visit([x](const auto& shape) { return shape.At(x); }, example)};
    };
    // Starts at 1 because the pen is already at 0, and ends at 41/42, which is pixel 44 across.
    for (int i = 1; i < kInside; i++) lineTo(at(static_cast<double>(i) / kInside));
    if (type == GraphMode3) lineTo({1, 1});

    const RGraphPointTypeInfo& info = kGraphPointTypeInfos[type];
    if (type == GraphFree1 || (info.handleOnCurve && !info.IsConnecting())) {
        const RPointF dot = type == GraphFree1 ? RPointF{45, 37} : ToPixel(at(0.5));
        drawer.FillCircle({static_cast<int>(dot.x), static_cast<int>(dot.y)}, kDotRadius, color,
                          RColorOp::Overlay);
    }
    return icon;
}
