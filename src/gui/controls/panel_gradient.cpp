/*
 * Paints a caption on a vertical gradient with optional lines along the edges. Each colour comes
 * from a Shade that is resolved at every painting, so one without an explicit colour follows the
 * drawer's colours. DrawContent paints the edges first, then the gradient in the area they leave,
 * then the caption on top. A left press goes to the virtual OnPanelClick, and the black and red
 * headings merely preset the colours.
 */
#include "gui/controls/panel_gradient.h"

#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"

namespace {
constexpr RColor kWhite{255, 255, 255}, kDarkGray{64, 64, 64}, kBlack{0, 0, 0};
constexpr RColor kRed{.blue = 32, .green = 32, .red = 128}, kDarkRed{.red = 64};

RColor ColorOf(const RPanelGradient::Shade& shade, const RDrawer& drawer) {
    if (shade.explicitColor) return *shade.explicitColor;
    RColor color = drawer.GetColor(shade.color);
    // Scales each channel and holds it to a byte: with factor 1.5, 100 becomes 150, and 200
    // becomes 255 instead of wrapping round at 300. Alpha is left alone.
    for (uint8_t* channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<uint8_t>(std::clamp(*channel * shade.factor, 0.0f, 255.0f));
    return color;
}
}  // namespace

RPanelGradient::RPanelGradient(RControl* parent, const RString& name, RContentDataPtr content)
    : RStatic(parent, name, std::move(content)) {
    SetControlType(RControlType::NoBackground);
    layoutRatio = {100, 100};
}

void RPanelGradient::DrawContent(RDrawer& drawer) {
    RRect area = GetFullContentRect();
    // `side` refers into `area`, so each line drawn shrinks the area before the next call works
    // out its own. With a left line at 0, the top line begins at 1, and no corner is painted
    // twice.
    const auto drawEdge = [&](const std::optional<Shade>& edge, RRect line, int& side, int inwards) {
        if (!edge) return;
        drawer.FillRectangle(line, ColorOf(*edge, drawer));
        side += inwards;
    };
    drawEdge(leftEdge, {area.left, area.top, area.left, area.bottom}, area.left, 1);
    drawEdge(topEdge, {area.left, area.top, area.right, area.top}, area.top, 1);
    drawEdge(rightEdge, {area.right, area.top, area.right, area.bottom}, area.right, -1);
    drawEdge(bottomEdge, {area.left, area.bottom, area.right, area.bottom}, area.bottom, -1);

    RColor from = ColorOf(top, drawer), to = ColorOf(bottom, drawer);
    // The gradient is opaque whatever alpha the two colours brought along.
    from.alpha = to.alpha = 255;
    drawer.FillRectangleGradient(area, from, to, RGradientDirection::Vertical);
    RStatic::DrawContent(drawer);
}

bool RPanelGradient::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind != RSystemEvent::LeftButtonDown) return RStatic::OnSystemEvent(event);
    OnPanelClick();
    return false;  // the window may still be dragged by it
}

RStdCursor RPanelGradient::GetCursorAt(RPoint point, const RCursor*& custom) const {
    // A panel that takes the mouse can be clicked and shows the link cursor; one that lets it
    // through leaves the choice to RStatic.
    return flags.transparentToCursor ? RStatic::GetCursorAt(point, custom) : RStdCursor::Link;
}

void SetExtentCopy(RControlContent& control) {
    constexpr RPoint kBorders{5, 5};
    RContentData& content = control.EditContent();
    content.explicitTextColor = kWhite;
    content.SetExtent(kBorders);
}

RPanelGradientBlack::RPanelGradientBlack(RControl* parent, const RString& name, RContentDataPtr content)
    : RPanelGradient(parent, name, std::move(content)) {
    top.explicitColor = kDarkGray;
    bottom.explicitColor = kBlack;
    EditContent().explicitTextColor = kWhite;
}

RPanelGradientRed::RPanelGradientRed(RControl* parent, const RString& name, RContentDataPtr content)
    : RPanelGradient(parent, name, std::move(content)) {
    top.explicitColor = kRed;
    bottom.explicitColor = kDarkRed;
}
