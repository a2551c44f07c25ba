/*
 * Makes a small picture of a stored envelope preset. CreatePreview accepts only presets whose
 * range equals that of the graph, reads the preset into a temporary list and lets DrawPreview plot
 * its curve into a new bitmap. The graph's own points play no part in it.
 */
#include <cmath>

#include "gui/controls/control.h"
#include "gui/graphs/envelope_graph.h"
#include "gui/raster/bitmap.h"
#include "gui/style/style_drawer.h"

namespace {
constexpr int kPreviewSize = 48;
constexpr uint8_t kBorderOpacity = 32;

// The comparison is exact. A missing attribute is replaced by the text of the bound itself.
bool HasBound(const RXmlItem& preset, const char* key, double bound) {
    const RString* text = preset.FindAttribute(key);
    return (text ? *text : RString::FromDouble(bound, 6)).ToDouble() == bound;
}
}  // namespace

std::optional<RContentDataPtr> REnvelopeGraph::CreatePreview(const RXmlItem& preset,
                                                             const RControl& control) const {
    const auto [x, y] = GetRange();
    if (!HasBound(preset, "minx", x.minimum) || !HasBound(preset, "maxx", x.maximum) ||
        !HasBound(preset, "miny", y.minimum) || !HasBound(preset, "maxy", y.maximum))
        return {};
    RControlPointList list{.minX = x.minimum, .maxX = x.maximum, .minY = y.minimum, .maxY = y.maximum};
    // Loading works on an item it may change, and the preset is const.
    RXmlItem source = preset;
    list.ReadWriteXML(RXmlContext::Load(source));

    const auto picture = std::make_shared<RBitmap>();
    RStyleDrawer drawer(control, picture.get());
    picture->CreateDIB(drawer.ScaleX(kPreviewSize), drawer.ScaleY(kPreviewSize));
    const RColor blue = control.GetColor(RStdColor::Blue);
    drawer.FillRectangle(drawer.GetRect(), blue.Faded(0), RColorOp::Copy);
    drawer.Rectangle(drawer.GetRect(), blue.Faded(kBorderOpacity), RColorOp::Copy);
    DrawPreview(list, drawer, RColorOp::Overlay);

    RContentDataPtr content = RContent::CreateReference(picture.get());
    // The reference is made from a bare pointer, so the content also carries the shared one, which
    // keeps the bitmap alive.
    content.Edit().attachment = picture;
    return content;
}

void REnvelopeGraph::DrawPreview(const RControlPointList& list, RDrawer& drawer, RColorOp op) {
    // Leaves one pixel free on each side, where CreatePreview has its border.
    const int width = drawer.GetWidth() - 2, height = drawer.GetHeight() - 2;
    if (width <= 0 || height <= 0 || list.points.IsEmpty() || !(list.maxX > list.minX)) return;
    REnvelopeComputer curve;
    curve.BuildItems(list);
    std::vector<double> values(width);
    // One step for each column: 46 columns over a range of 0 to 1 are 1/46 apart, and the last
    // sample lies one step before maxX.
    curve.ComputeBlockDouble(values.data(), list.minX, (list.maxX - list.minX) / width, width);

    const RColor color = drawer.GetColor(RStdColor::Shape);
    const RGraphMapping rows({list.minY, list.maxY}, height, 0);
    drawer.MoveToF({1, rows.ToPixel(values[0])});
    for (int i = 0; i < width; i++) drawer.LineToF({i + 1.0, rows.ToPixel(values[i])}, color, op);
}
