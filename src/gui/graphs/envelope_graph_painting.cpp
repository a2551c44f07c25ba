/*
 * Draws an envelope graph into its editor: the fill, the curve, the points with their smoothing
 * bars, the curvature handles and, during a drag, a text about what is held. Paint works on one
 * copy of the point list, so the canvas, the curve and the points all show the same state. The
 * painter samples the curve once for each pixel column, and the fill and the curve both read these
 * samples. Layers drawn later cover earlier ones, so the order of the calls in Paint matters.
 */
#include "core/string_format.h"
#include "gui/graphs/envelope_graph.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"
#include "values/formatters.h"

namespace {
constexpr uint8_t kLineOpacity = 200, kFillOpacity = 100;
constexpr RColor kSelectedColor{.green = 255}, kLockedColor{.red = 255};
constexpr int kShortestBar = 8, kBarEndHeight = 5;  // to either side of the point
constexpr int kPointRadius = 2, kHandleRadius = 3;

int Brightness(RColor color) {
    return std::max({color.blue, color.green, color.red});
}

// Takes 128 off the brightest part and scales the others by the same ratio, which keeps the hue.
// Parts of 200, 100 and 50 give before = 200 and after = 72, so they become 72, 36 and 18. A color
// no brighter than 128 turns black. The lower limit of 1 keeps black from dividing by zero.
RColor Darkened(RColor color) {
    const int before = std::max(Brightness(color), 1), after = std::max(before - 128, 0);
    for (uint8_t* part : {&color.blue, &color.green, &color.red})
        *part = static_cast<uint8_t>(*part * after / before);
    return color;
}

// Hue and saturation stay, while a brightness of 200 becomes 55. The alpha is copied by hand
// because the conversion from HSV is not given one.
RColor WithOppositeBrightness(RColor color) {
    const RColor::HSV hsv = color.RGBToHSV();
    RColor result = RColor::HSVToRGB(hsv.hue, hsv.saturation, static_cast<uint8_t>(255 - Brightness(color)));
    result.alpha = color.alpha;
    return result;
}

// Paints one pass. It holds references to the canvas, its mappings and its points, so it must not
// outlive any of them.
class Painter {
public:
    Painter(const REnvelopeCanvas& canvas, const RRect& plot, RDrawer& drawer, RColor color)
        : canvas(canvas),
          points(canvas.list.points),
          x(canvas.x.mapping),
          y(canvas.y.mapping),
          plot(plot),
          drawer(drawer),
          line(color.Faded(kLineOpacity)),
          fill(color.Faded(kFillOpacity)),
          samples(plot.Width()) {
        const double first = x.ToValue(plot.left);
        // The step in x from one column to the next. Without a positive step all columns share the
        // value at the left edge.
        if (x.inverseScale > 0)
            canvas.GetCurve().ComputeBlockDouble(samples.data(), first, x.inverseScale, plot.Width());
        else
            std::ranges::fill(samples, canvas.GetCurve().ValueAt(first));
    }

    void PaintFill(double base) {
        const RClipScope clip(drawer, plot);
        const RGraphRange range{canvas.list.minY, canvas.list.maxY};
        const int baseRow = y.ToPaintedPixel(base);
        const RColor dark = Darkened(fill);
        // The right edge counts as a column too, so the last index into the samples is plot.right
        // - plot.left.
        for (int column = plot.left; column <= plot.right; column++) {
            // Values outside the list's range are painted at its limit. The curve itself is not
            // clamped this way.
            const int row = y.ToPaintedPixel(range.Clamp(samples[column - plot.left]));
            // The curve may run above or below the base, so the two rows are sorted first.
            drawer.FillRectangleGradient({column, std::min(row, baseRow), column, std::max(row, baseRow)},
                                         fill, dark, RGradientDirection::Vertical);
        }
    }

    // Draws each segment by itself, from sample to sample. With `throughPoints` the ends take the
    // exact height of the points, since a sample belongs to a whole column and can miss a sharp
    // peak. Two points in the same column are then joined by a vertical line.
    void PaintCurve(bool throughPoints) {
        const auto sampleAt = [&](int column) {
            return RPointF{static_cast<double>(column), y.ToPixel(samples[column - plot.left])};
        };
        for (int i = 0; i + 1 < points.Count(); i++) {
            const int from = x.ToPaintedPixel(points[i].x), to = x.ToPaintedPixel(points[i + 1].x);
            // Only the part inside the plot is drawn. With a plot from 10 to 100, a segment from
            // -20 to 50 runs from 10 to 50, and one from 120 to 150 is skipped.
            const int first = std::max(from, plot.left), last = std::min(to, plot.right);
            if (first > last) continue;
            RPointF start = sampleAt(first);
            // If the segment was cut at the plot's edge, its point lies elsewhere and the sample
            // has to stay.
            if (throughPoints && first == from) start.y = y.ToPixel(points[i].y);
            drawer.MoveToF(start);
            for (int column = first + 1; column <= last; column++) drawer.LineToF(sampleAt(column), line);
            if (throughPoints && last == to) drawer.LineToF(canvas.ToPixel(points[i + 1]), line);
        }
    }

    void PaintPoints(const std::optional<REnvelopeDrag>& drag) {
        for (int i = 0; i < points.Count(); i++) {
            const RGraphPoint& point = points[i];
            const RPoint at{x.ToPaintedPixel(point.x), y.ToPaintedPixel(point.y)};
            // The bar goes first, so that the point lies on top of it. A single point has no
            // neighbor to be smoothed towards and gets no bar.
            if (points.Count() > 1) PaintBar(canvas.GetSmoothingBar(i), at);
            // Points enclosed by the current drag already look selected, before their flag says
            // so. The color for selected points wins over the one for excluded points.
            const bool selected = (point.flags & RGraphPoint::Selected) || (drag && drag->Encloses(point));
            const RColor plain = point.flags & RGraphPoint::Excluded ? kLockedColor : line;
            drawer.FillCircle(at, kPointRadius, selected ? kSelectedColor : plain);
        }
    }

    // A handle belongs to the segment that starts at point i, so the last point has none. The disc
    // has the opposite brightness of its ring, which keeps the two apart.
    void PaintHandles() {
        const RColor inside = WithOppositeBrightness(line);
        for (int i = 0; i + 1 < points.Count(); i++) {
            const std::optional<RPointF> handle = canvas.GetCurvatureHandle(i);
            if (!handle) continue;
            drawer.FillCircle(canvas.ToHitPixel(*handle), kHandleRadius, inside);
            drawer.Circle(canvas.ToHitPixel(*handle), kHandleRadius, line);
        }
    }

private:
    // The bar reaches at least kShortestBar pixels to either side of the point, so it stays
    // visible when there is little smoothing. For a point at 100 and a range from 97 to 130 it
    // runs from 92 to 130.
    void PaintBar(const RGraphRange& bar, RPoint at) {
        const int left = std::min(x.ToPaintedPixel(bar.minimum), at.x - kShortestBar);
        const int right = std::max(x.ToPaintedPixel(bar.maximum), at.x + kShortestBar);
        drawer.FillRectangle({left, at.y - 1, right, at.y + 1}, line);
        for (const int end : {left, right})
            drawer.FillRectangle({end - 1, at.y - kBarEndHeight, end + 1, at.y + kBarEndHeight}, line);
    }

    const REnvelopeCanvas& canvas;
    const RArray<RGraphPoint>& points;
    const RGraphMapping &x, &y;
    const RRect plot;
    RDrawer& drawer;
    const RColor line, fill;
    std::vector<double> samples;  // one for each column of the plot
};
}  // namespace

void REnvelopeGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    RControlPointList list = CopyList();
    // The painter needs at least one point and one column to sample.
    if (list.points.IsEmpty() || editor.GetPlotRect().IsEmpty()) return;
    const REnvelopeCanvas canvas = MakeCanvas(editor, list);
    Painter painter(canvas, editor.GetPlotRect(), drawer, GetColor(drawer));
    if (HasFlag(GraphEmphasis)) painter.PaintFill(fillBase);
    {
        const RClipScope clip(drawer, editor.GetPlotFrameRect());
        painter.PaintCurve(HasFlag(GraphEditable));
    }
    if (!HasFlag(GraphEditable) || list.drawingMode) return;
    {
        // The block ends this clip before the handles get a different one.
        const RClipScope clip(drawer, editor.GetOverlayRect());
        painter.PaintPoints(drag);
    }
    const RClipScope clip(drawer, editor.GetPlotFrameRect());
    painter.PaintHandles();
    if (drag) ShowDrag(editor, drawer, canvas);
}

// May be called only while there is a drag. The dragged item is looked up in the copied list, and
// if it is not found there, nothing is shown. A rectangle is the exception, as it belongs to no
// point.
void REnvelopeGraph::ShowDrag(RGraphEditor& editor, RDrawer& drawer, const REnvelopeCanvas& canvas) const {
    const int index = drag->GetIndex(canvas.list);
    if (index < 0 && drag->GetGrip() != REnvelopeGrip::Rectangle) return;
    const RArray<RGraphPoint>& points = canvas.list.points;
    const auto textOf = [&](const RGraphPoint& point) {
        return pointText ? pointText({point.x, point.y}) : editor.FormatPoint({point.x, point.y});
    };
    RString text;
    switch (drag->GetGrip()) {
        case REnvelopeGrip::Rectangle:
            DrawShadedRectangle(drawer, canvas.ToHitPixel(drag->anchor), canvas.ToHitPixel(drag->corner),
                                RStdColor::Green);
            text = RStringFormat("{0}, {1}\n{2}, {3}")
                   << editor.FormatX(drag->anchor.x) << editor.FormatY(drag->anchor.y)
                   << editor.FormatX(drag->corner.x) << editor.FormatY(drag->corner.y);
            break;
        case REnvelopeGrip::Point:
        case REnvelopeGrip::Selection:
            text = textOf(points[index]);
            break;
        case REnvelopeGrip::Curvature:
            text = FormatCurveShape(points[index].type, points[index].c, points[index].cx);
            break;
        case REnvelopeGrip::Segment:
            // The index is that of the segment's left point, so a next point must exist.
            text = RStringFormat("A = {0}\nB = {1}") << textOf(points[index]) << textOf(points[index + 1]);
            break;
        case REnvelopeGrip::LeftSmoothing:
            text = FormatPercentsFrom01(points[index].smoothX1);
            break;
        case REnvelopeGrip::RightSmoothing:
            text = FormatPercentsFrom01(points[index].smoothX2);
            break;
    }
    // An empty text leaves the editor's hover text alone.
    if (!text.IsEmpty()) editor.SetHoverText(text);
}
