/*
 * Stacks items one below the other, measures and paints such stacks, and gives items their
 * backgrounds. A size keeps its unit from parsing and turns into pixels only once a drawer is at
 * hand. Layout and painting walk the children alike, handing each one the height that those above
 * it left, so painting needs the same room that layout was given. Inversion travels down the tree
 * as a flag, which a background may flip or clear for what lies on it.
 */
#include "gui/layout/stml/stml_items.h"

#include <algorithm>

#include "gui/raster/drawer.h"
#include "gui/raster/saturate.h"
#include "gui/style/style.h"
#include "values/identifiers.h"

namespace {
// {80, 20} above {120, 15} gives {120, 35}.
RPoint Stacked(RPoint upper, RPoint lower) {
    return {std::max(upper.x, lower.x), upper.y + lower.y};
}
}  // namespace

RSTMLSize RSTMLSize::Parse(const RString& text) {
    if (text.IsEmpty()) return {};
    // Whatever does not begin with a digit is looked up as a metric, even "-5"; an unknown name
    // becomes metric 0.
    if (text[0] < u'0' || text[0] > u'9') return {Kind::Metric, kStdMetrics.Find(text, 0)};
    return {text.Find(u'%') >= 0 ? Kind::Percent : Kind::Pixels, static_cast<uint16_t>(text.ToInteger())};
}

int RSTMLSize::GetPixels(const RDrawer& drawer, bool vertical) const {
    if (kind == Kind::Percent) return 0;
    if (kind == Kind::Metric) return drawer.GetMetric(static_cast<RStdMetric>(value));
    return vertical ? drawer.ScaleY(value) : drawer.ScaleX(value);
}

int RSTMLSize::GetPartOf(int room, const RDrawer& drawer, bool vertical) const {
    // The product needs 64 bits because `room` may be huge; 50 percent of 300 gives 150.
    return IsPercent() ? Saturated(int64_t{value} * room / 100) : std::min(GetPixels(drawer, vertical), room);
}

RColor InvertBrightness(RColor color) {
    const RColor::HSV hsv = color.RGBToHSV();
    RColor inverted = RColor::HSVToRGB(hsv.hue, hsv.saturation, 255 - hsv.value);
    inverted.alpha = color.alpha;
    return inverted;
}

void FillBulge(RDrawer& drawer, const RRect& rect, RColor color) {
    if (rect.IsEmpty()) return;
    constexpr int kDepth = 16;
    const int value = std::max({color.blue, color.green, color.red});
    // Moves the brightest channel by 16 and scales the others by the same ratio, which keeps the
    // hue: 200, 100, 50 become 184, 92, 46. Black has no ratio, so its channels all become 16.
    const int shifted = value < 128 ? value + kDepth : value - kDepth;
    RColor middle = color;
    for (uint8_t* channel : {&middle.blue, &middle.green, &middle.red})
        *channel = static_cast<uint8_t>(value == 0 ? shifted : *channel * shifted / value);

    const int y = rect.top + (rect.bottom - rect.top) / 2;
    drawer.FillRectangleGradient({rect.left, rect.top, rect.right, y}, color, middle,
                                 RGradientDirection::Vertical);
    // Rectangles include their last row: rows 0 to 9 split into 0 to 4 and 5 to 9, and a single
    // row has no lower half.
    if (y < rect.bottom)
        drawer.FillRectangleGradient({rect.left, y + 1, rect.right, rect.bottom}, middle, color,
                                     RGradientDirection::Vertical);
}

bool RSTMLItem::DrawBackground(RDrawer& drawer, RRect rect, bool inverted, int border,
                               uint8_t borderAlpha) const {
    RColor ink = drawer.GetColor(RStdColor::Text);
    if (inverted) ink = ink.Inverted();
    if (invert) {
        FillBulge(drawer, rect, ink);
        return !inverted;
    }
    // `rect` is a copy that shrinks with every ring, so the fill below lands inside the border.
    for (int i = 0; i < border && !rect.IsEmpty(); i++, rect = rect.Grown(-1, -1))
        drawer.Rectangle(rect, ink.Faded(borderAlpha));
    if (fillAlpha != 0) {
        FillBulge(drawer, rect, ink.Faded(fillAlpha));
    } else if (fill.alpha != 0) {
        FillBulge(drawer, rect, inverted ? InvertBrightness(fill) : fill);
        return false;
    }
    return inverted;
}

int RSTMLContainer::Layout(const RSTMLContext& context, RPoint room) const {
    int used = 0;
    // A percentage counts from what is left: in a room of 100, two rows of 50% with little in them
    // take 50 and 25.
    for (const auto& child : children) used += child->Layout(context, {room.x, room.y - used});
    return std::min(room.y, used);
}

RPoint RSTMLContainer::GetSizeForWidth(const RSTMLContext& context, int width) const {
    RPoint size;
    for (const auto& child : children) size = Stacked(size, child->GetSizeForWidth(context, width));
    return size;
}

RPoint RSTMLContainer::GetMinimalSize(const RSTMLContext& context) const {
    RPoint size;
    for (const auto& child : children) size = Stacked(size, child->GetMinimalSize(context));
    return size;
}

bool RSTMLContainer::IsWrapping() const {
    return std::ranges::any_of(children, &RSTMLItem::IsWrapping);
}

void RSTMLContainer::Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
                          bool inverted) const {
    int used = 0;
    for (const auto& child : children) {
        const int height = child->Layout(context, {rect.Width(), roomHeight - used});
        child->Draw(context, drawer, RRect::FromSize({rect.left, rect.top + used}, {rect.Width(), height}),
                    roomHeight - used, inverted);
        used += height;
    }
}
