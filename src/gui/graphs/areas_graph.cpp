/*
 * Paints frequency areas as labelled rectangles, with frequency across the plot and rows stacked
 * from the top or the bottom. A first pass finds the range of rows in use, and a second turns each
 * shown area into pixels and draws it. The lock is held throughout, so the areas cannot change
 * between the passes.
 */
#include "gui/graphs/areas_graph.h"

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"

namespace {
/// Far lighter than a dark colour, far darker than a light one.
RColor FrameColorOf(RColor fill, uint8_t alpha) {
    constexpr int kContrast = 180;
    const auto [hue, saturation, value] = fill.RGBToHSV();
    // A value of 40 becomes 220 and 200 becomes 20; 100 would give 280 and is cut to 255.
    const int changed = std::clamp(value < 128 ? value + kContrast : value - kContrast, 0, 255);
    RColor frame = RColor::HSVToRGB(hue, saturation, static_cast<uint8_t>(changed));
    frame.alpha = alpha;
    return frame;
}
}  // namespace

void RAreasGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    const RLocker locker(lock);
    // Starts inside out, so that the first shown area sets both ends. With none shown the span
    // stays negative and painting stops below.
    RGraphRange used{INFINITY, -INFINITY};
    for (const Area& area : areas)
        if (area.IsShown())
            used = {std::min<double>(used.minimum, area.row),
                    std::max(used.maximum, static_cast<double>(area.row) + area.rowSpan)};
    if (!(used.Span() > 0)) return;

    const RRect& plot = editor.GetPlotRect();
    const RClipScope clip(drawer, plot);
    const RGraphMapping mapping = editor.MapX(kAudibleLogFrequencies);
    const auto alpha = static_cast<uint8_t>(RGraphRange{0, 255}.Clamp(areaOpacity * 255));
    const double height = fitRows ? (plot.bottom - plot.top) / used.Span() : drawer.ScaleY(rowHeight);
    // Areas that meet at a row get the same rounded edge, so rounding opens no gap between them.
    const auto edgeOf = [&](double row) {
        return fromTop ? plot.top - RoundToPixel(row * -height) : plot.bottom - RoundToPixel(row * height);
    };

    for (const Area& area : areas) {
        if (!area.IsShown()) continue;
        // Mirrors the row within the used range: with rows 2 to 6 in use, an area at row 2 with a
        // span of 1 moves to row 5.
        double row = reversed ? used.maximum - area.row - area.rowSpan + used.minimum : area.row;
        if (fitRows) row -= used.minimum;
        const RPoint a{mapping.ToHitPixel(area.start), edgeOf(row)};
        const RPoint b{mapping.ToHitPixel(area.end), edgeOf(row + area.rowSpan)};
        const RRect rect{Min(a, b).x, Min(a, b).y, Max(a, b).x, Max(a, b).y};
        drawer.FillRectangle(rect, area.color.Faded(alpha));
        drawer.Rectangle(rect, FrameColorOf(area.color, alpha));
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Small), rect.Grown(-1, -1), area.text,
                              RTextFlags::Center | RTextFlags::Middle, drawer.GetColor(RStdColor::Text));
    }
}
