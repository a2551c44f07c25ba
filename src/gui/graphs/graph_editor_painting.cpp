/*
 * Paints a graph editor from back to front: the axes with labels and grid, the graphs in two
 * layers, then a hover label and the zoom rectangle. An AxisPainter is made for each edge and
 * either asks the axis's renderer for a layout or spreads labels and lines evenly. The lines of a
 * layout are also recorded in gridX and gridY, which PaintAxes empties first. Graphs may call
 * SetHoverText while they paint, so DrawContent clears the text before them and reads it after
 * them.
 */
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_layout.h"

namespace {
constexpr uint8_t kLabelOpacity = 200, kMajorOpacity = 36, kMinorOpacity = 12;
constexpr uint8_t kLabelBoxOpacity = 100, kShadeOpacity = 50;
/// In a view this narrow a renderer has too few labels.
constexpr double kNarrowestRenderedView = 0.1;
constexpr int kLabelDistance = 4, kHalfLabelHeight = 10, kHoverDistance = 20, kBoxPadding = 2;

uint8_t BrightnessOf(RColor color) {
    // The weights add up to 65535, so with 8-bit parts a grey of 128 gives 127 and white gives
    // 254.
    return static_cast<uint8_t>((color.red * 19595 + color.green * 38469 + color.blue * 7471) >> 16);
}

/// A label's box is translucent, and only a light text on a dark one can be read over any ground.
RColor OrLightShape(RColor color, const RDrawer& drawer) {
    if (color.alpha != 0) return color;
    const RColor shape = drawer.GetColor(RStdColor::Shape);
    return BrightnessOf(shape) < 128 ? shape.Inverted() : shape;
}
}  // namespace

/// Paints the labels and the grid of one axis.
class RGraphEditor::AxisPainter {
public:
    enum Edge { Bottom, Left, Right };

    // Keeps references into the editor, so a painter must not outlive it. The right edge has its
    // own range in axisY2 but shares the vertical view with the left one.
    AxisPainter(RGraphEditor& editor, RDrawer& drawer, Edge edge)
        : editor(editor),
          drawer(drawer),
          edge(edge),
          axis(edge == Bottom ? editor.axisX : (edge == Left ? editor.axisY : editor.axisY2)),
          view(edge == Bottom ? editor.view.x : editor.view.y),
          plot(editor.plotRect),
          shape(drawer.GetColor(RStdColor::Shape)) {}

    void Paint() {
        const RAxisRenderer* renderer = axis.overridingRenderer ? axis.overridingRenderer : axis.renderer;
        if (renderer && view.Span() > kNarrowestRenderedView) return PaintWith(*renderer);
        if (axis.showsLabels) PaintEvenLabels();
        // The right axis shares its height with the left one; a grid from both would paint the
        // translucent lines twice.
        if (edge != Right) PaintEvenGrid();
    }

private:
    bool IsVertical() const { return edge != Bottom; }
    int GetLength() const { return IsVertical() ? plot.Height() : plot.Width(); }
    int GetSpacing(bool vertical) const {
        // At least 1, because the callers divide by it. Both vertical edges take the spacing of
        // axisY, so their even labels stand at the same heights.
        return std::max(editor.ScaleForLabels((vertical ? editor.axisY : editor.axisX).labelSpacing), 1);
    }
    /// Of the border behind one of some equal parts of the plot.
    int PixelOf(int part, int parts) const {
        // Multiplying before dividing keeps rounding errors from adding up: 3 parts of 100 pixels
        // end at 33, 66 and 100. The product is 64 bits wide so that it cannot overflow.
        const int distance = static_cast<int>(int64_t{part} * GetLength() / parts);
        return IsVertical() ? plot.bottom - distance : plot.left + distance;
    }
    RRect GetStrip() const {
        const RRect& client = editor.GetFrameRect();
        if (edge == Bottom) return {plot.left, plot.bottom + 1, plot.right, client.bottom};
        if (edge == Left) return {client.left, plot.top, plot.left - kLabelDistance, plot.bottom};
        return {plot.right + kLabelDistance, plot.top, client.right, plot.bottom};
    }
    void DrawGridLine(int pixel, uint8_t opacity) {
        const RRect line = IsVertical() ? RRect{plot.left, pixel, plot.right, pixel}
                                        : RRect{pixel, plot.top, pixel, plot.bottom};
        drawer.FillRectangle(line, shape.Faded(opacity));
    }

    void PaintEvenLabels() {
        using enum RTextFlags;
        // Covers the visible part alone: a range of 0 to 100 in a view of 0.2 to 0.6 gives 20 to
        // 60, and with four parts the labels between the ends read 30, 40 and 50.
        const RGraphRange values = axis.range.Part(view);
        const auto draw = [&](double value, const RRect& rect, RTextFlags place) {
            const RString text = edge == Edge::Bottom ? editor.FormatX(value)
                                 : edge == Edge::Left ? editor.FormatY(value)
                                                      : editor.FormatY2(value);
            drawer.AlignedTextOut(drawer.GetFont(RStdFont::Small), rect, text, place | SingleLine,
                                  shape.Faded(kLabelOpacity));
        };
        const RRect strip = GetStrip();
        const RTextFlags toPlot = edge == Edge::Left ? RTextFlags::Right : RTextFlags::Left;
        // The end labels are aligned inward, since centred ones would reach past the plot.
        draw(values.minimum, strip, IsVertical() ? RTextFlags::Bottom | toPlot : Middle | RTextFlags::Left);
        draw(values.maximum, strip, IsVertical() ? Top | toPlot : Middle | RTextFlags::Right);

        const int spacing = GetSpacing(IsVertical()), parts = GetLength() / spacing;
        const int halfHeight = editor.ScaleForLabels(kHalfLabelHeight);
        for (int i = 1; i < parts; i++) {
            const int at = PixelOf(i, parts);
            const double value = i * values.Span() / parts + values.minimum;
            if (IsVertical())
                draw(value, {strip.left, at - halfHeight, strip.right, at + halfHeight}, Middle | toPlot);
            else
                draw(value, {at - spacing, strip.top, at + spacing, strip.bottom}, Middle | Center);
        }
    }

    /// The axis with the wider spacing gets more lines, so that the cells are about square.
    void PaintEvenGrid() {
        // With 400 pixels, a spacing of 100 here and 50 on the other axis, and 2 subdivisions,
        // there are 4 * 2 * 2 = 16 parts of 25 pixels, and every second line is a major one. With
        // 0 subdivisions there are no parts, so the loop never takes a remainder by 0.
        const int spacing = GetSpacing(IsVertical());
        const int parts =
            GetLength() / spacing * std::max(spacing / GetSpacing(!IsVertical()), 1) * axis.subdivisions;
        for (int i = 1; i < parts; i++)
            DrawGridLine(PixelOf(i, parts), i % axis.subdivisions == 0 ? kMajorOpacity : kMinorOpacity);
    }

    void PaintWith(const RAxisRenderer& renderer) {
        const RRect strip = GetStrip();
        RAxisLayout layout = renderer.Layout(drawer, strip, IsVertical(), RAxisSettings{}.gap, view);
        // Cuts off what the layout places beyond the plot and its strip. The right axis leaves the
        // plot out because it draws no grid.
        const RClipScope clip(drawer, edge == Right ? RRect{plot.right, plot.top, strip.right, plot.bottom}
                                                    : plot.Union(strip));
        if (IsVertical() || axis.showsLabels)
            for (RAxisLayout::Label& label : layout.visible) {
                RContentData& text = label.text.Edit();
                text.explicitTextColor = shape.Faded(kLabelOpacity);
                text.font = RStdFont::Small;
                if (IsVertical()) text.alignment = edge == Left ? RAlignment::Right : RAlignment::Left;
                text.Paint(drawer, label.rect);
            }
        if (edge != Right) PaintGridOf(layout);
    }

    void PaintGridOf(const RAxisLayout& layout) {
        const auto draw = [&](double pixel, double value, uint8_t opacity) {
            DrawGridLine(TruncateToPixel(pixel), opacity);
            (IsVertical() ? editor.gridY : editor.gridX).Add(value);
        };
        const auto& labels = layout.visible;
        // The first and the last label get no major line. The test uses i + 1 because size() - 1
        // would wrap round for an empty list.
        for (size_t i = 1; i + 1 < labels.size(); i++) draw(labels[i].pixel, labels[i].value, kMajorOpacity);
        for (const RAxisLayout::Line& line : layout.extraLines) draw(line.pixel, line.value, kMinorOpacity);
        if (layout.extraGrid) return;

        const int parts = axis.subdivisions;
        for (size_t i = 1; i < labels.size(); i++) {
            const RAxisLayout::Line &from = labels[i - 1], &to = labels[i];
            // Where pixels fall as values rise, the length is negative. From 10.6 to 50.9 the
            // start is 10 and the length 40, so 4 parts put lines at 20, 30 and 40, with values
            // spaced evenly in the same way.
            const int start = TruncateToPixel(from.pixel), length = TruncateToPixel(to.pixel - start);
            for (int part = 1; part < parts; part++)
                draw(part * length / parts + start, part * (to.value - from.value) / parts + from.value,
                     kMinorOpacity);
        }
    }

    RGraphEditor& editor;
    RDrawer& drawer;
    const Edge edge;
    const Axis& axis;
    const RGraphRange& view;
    const RRect& plot;
    const RColor shape;
};

void RGraphEditor::DrawContent(RDrawer& drawer) {
    if (plotRect.IsEmpty()) return;
    PaintAxes(drawer);
    // Without this the text of an earlier pass would stay after the graph that set it has stopped
    // doing so.
    hoverText = {};
    PaintGraphs(drawer, false);
    PaintGraphs(drawer, true);

    if (!hoverText.IsEmpty()) {
        DrawHoverLabel(drawer, hoverText, hoverColor);
    } else if (showsMousePosition && IsHovered() && plotRect.Contains(GetMousePositionInControl())) {
        const RPointF at = GetFractionsAt(GetMousePositionInControl());
        DrawHoverLabel(drawer, FormatPoint({axisX.range.At(at.x), axisY.range.At(at.y)}),
                       drawer.GetColor(RStdColor::Shape));
    }
    if (gesture == Gesture::ZoomRectangle) {
        const auto pixel = [&](RPointF at) {
            return RPoint{MapX().ToPaintedPixel(at.x), MapY().ToPaintedPixel(at.y)};
        };
        DrawShadedRectangle(drawer, pixel(zoomAnchor), pixel(zoomCorner), RStdColor::Blue);
    }
}

void RGraphEditor::PaintAxes(RDrawer& drawer) {
    const RColor color = drawer.GetColor(RStdColor::Shape).Faded(kLabelOpacity);
    const auto [left, top, right, bottom] = plotRect;
    if (showsAxisLines && axisX.showsLabels) drawer.FillRectangle({left, bottom, right, bottom}, color);
    if (showsAxisLines && (axisY.showsLabels || axisY2.showsLabels))
        drawer.FillRectangle({left, top, left, bottom}, color);

    gridX.Clear();
    gridY.Clear();
    const RLocker lock(dataLock);
    for (const auto edge : {AxisPainter::Bottom, AxisPainter::Left, AxisPainter::Right})
        AxisPainter(*this, drawer, edge).Paint();
}

void RGraphEditor::PaintGraphs(RDrawer& drawer, bool foreground) {
    // Runs from the last graph to the first, so within a layer the one at index 0 ends up on top,
    // and a hover text it sets replaces those set before. Null entries are skipped.
    for (size_t i = graphs.size(); i-- > 0;)
        if (RGraph* graph = graphs[i]; graph && graph->HasFlag(GraphVisible) &&
                                       !graph->HasFlag(GraphOwnOverlay) &&
                                       graph->HasFlag(GraphForeground) == foreground)
            graph->Paint(*this, drawer);
}

void RGraphEditor::SetHoverText(const RString& text, RColor color) {
    hoverText = text;
    hoverColor = color;
}

/// To the right of the mouse, or where the plot ends to the left of it.
void RGraphEditor::DrawHoverLabel(RDrawer& drawer, const RString& text, RColor color) const {
    const RPoint mouse = GetMousePositionInControl();
    const RPoint box = MeasureTextSize(GetFont(), text) + RPoint{2 * kBoxPadding, 2 * kBoxPadding};
    RRect rect = RRect::FromSize(
        {std::max(plotRect.left, mouse.x) + kHoverDistance, std::max(mouse.y - box.y / 2, plotRect.top + 1)},
        box);
    if (rect.bottom >= plotRect.bottom) {
        rect.bottom = plotRect.bottom - 1;
        rect.top = std::max(rect.bottom - box.y - 1, plotRect.top + 1);
    }
    if (rect.right >= plotRect.right) {
        // In a plot from 0 to 300 with the mouse at 250, a box 60 wide would start at 270 and pass
        // the edge, so it goes from 169 to 230 instead.
        rect.right = std::min(plotRect.right, mouse.x) - kHoverDistance;
        rect.left = rect.right - box.x - 1;
    }

    color = OrLightShape(color, drawer);
    // Light text gets a dark box and the reverse: yellow (255, 255, 0) inverts to blue, whose
    // brightness is 29. An alpha of 0 has to be replaced before this, as the box takes over the
    // alpha.
    const uint8_t grey = BrightnessOf(color.Inverted());
    DrawLabelBox(drawer, text, color, {grey, grey, grey, color.alpha}, GetFont(), rect);
}

void RGraphEditor::DrawLabelBox(RDrawer& drawer, const RString& text, RColor textColor, RColor boxColor,
                                const RFont& font, const RRect& rect) {
    drawer.Rectangle(rect, boxColor);
    drawer.FillRectangle(rect.Grown(-1, -1), boxColor.Faded(kLabelBoxOpacity));
    drawer.AlignedTextOut(font, rect.Grown(-kBoxPadding, -kBoxPadding), text, RTextFlags::Left,
                          OrLightShape(textColor, drawer));
}

void DrawShadedRectangle(RDrawer& drawer, RPoint a, RPoint b, RStdColor colorIndex) {
    // The corners may come in any order, as a drag can go in any direction.
    const RPoint from = Min(a, b), to = Max(a, b);
    const RRect rect{from.x, from.y, to.x, to.y};
    RColor color = drawer.GetColor(colorIndex);
    drawer.FillRectangle(rect, color.Faded(kShadeOpacity));
    color.alpha = 255;
    drawer.Rectangle(rect, color);
}
