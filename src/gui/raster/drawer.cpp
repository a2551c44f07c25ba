/*
 * Forwards painting to a parent drawer with coordinates shifted by `origin`, and builds composite
 * operations out of simpler ones. Calls climb the chain of parents, each window adding its own
 * origin, until a drawer that overrides the operation handles it. Tiling, aligned pictures,
 * gradient strips and bevels are worked out in this drawer's own coordinates and painted through
 * virtual calls that do the shifting; shifting in the composite as well would move the picture
 * twice. Clip rectangle, pens and draw state live further up, so windows with the same parent
 * share them.
 */
#include "gui/raster/drawer.h"

#include "core/exception.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/saturate.h"

namespace {

/// Cuts `first` to `last` into pieces of `length`, and calls `paint(from, to)` for those that show.
template <class Paint>
void ForEachTile(int first, int last, int64_t length, int firstShown, int lastShown, Paint&& paint) {
    // Whole pieces in front of the shown range are skipped by division, so a huge `dest` costs no
    // more than its visible part. With `first` 0, `length` 10 and `firstShown` 25, two pieces are
    // skipped and painting starts at 20, not 25, which keeps the pattern in step. `length` must be
    // above 0; callers return early on an empty area.
    const int64_t hidden = std::max<int64_t>(int64_t{firstShown} - first, 0) / length;
    // The 64-bit counter cannot wrap when `last` is near the int limit. The final piece is cut at
    // `last`, but pieces are not cut at the shown edge; the painting call clips them.
    for (int64_t from = first + hidden * length; from <= std::min(last, lastShown); from += length)
        paint(static_cast<int>(from), static_cast<int>(std::min<int64_t>(from + length - 1, last)));
}

/// One less than the number of pixels.
int64_t Extent(int first, int last) {
    // Both ends are inclusive, so 0 to 9 gives 9, and callers that need a pixel count add 1.
    // Widening first keeps ends of opposite sign from overflowing.
    return int64_t{last} - first;
}

// Saturating keeps a far-off coordinate at the int limit, where plain addition could wrap it round
// to the other side.
RPoint Moved(RPoint point, RPoint by) {
    return SaturatedSum(point, by.x, by.y);
}
RRect Moved(const RRect& rect, RPoint by) {
    return SaturatedSum(rect, by.x, by.y);
}
RPointF Moved(RPointF point, RPoint by) {
    return {point.x + by.x, point.y + by.y};
}
// Works on a copy because the caller's points are read-only. The temporary lasts until the
// parent's call returns, so the span made from it stays valid that long.
std::vector<RPoint> Moved(std::span<const RPoint> points, RPoint by) {
    std::vector<RPoint> moved(points.size());
    std::ranges::transform(points, moved.begin(), [by](RPoint point) { return Moved(point, by); });
    return moved;
}

/// Where a picture of `extent` begins and ends between `first` and `last`.
std::pair<int, int> Align(int first, int last, int64_t extent, bool fill, bool atFirst, bool atLast) {
    // Filling wins over both edges, and the first edge wins over the last. Otherwise the spare
    // room is halved, rounding down: an extent of 5 between 0 and 10 leaves 5 spare and lands on 2
    // to 7. `AlignedBitBlt` shrinks the extent beforehand, so nothing sticks out.
    if (fill) return {first, last};
    const int64_t spare = Extent(first, last) - extent;
    const int64_t from = first + (atFirst ? 0 : atLast ? spare : spare / 2);
    return {from, from + extent};
}

}  // namespace

// A drawer made with the protected default constructor has no parent, so whatever it does not
// override ends in this exception. `RDrawerToRBitmap` overrides the painting operations, which
// leaves the questions about style.
RDrawer& RDrawer::Parent() const {
    if (!parent) throw RException("The drawer has no style.");
    return *parent;
}

int RDrawer::GetWidth() const {
    // A side of 0 is worked out at each call, so it follows the parent when that changes size. At
    // origin 30 in a parent 100 wide, the result is 70.
    return size.x != 0 ? size.x : Parent().GetWidth() - origin.x;
}
int RDrawer::GetHeight() const {
    return size.y != 0 ? size.y : Parent().GetHeight() - origin.y;
}
RRect RDrawer::GetClipRect() const {
    // The inverse of the shift in `SetClipRect`. The origin is widened before negation because the
    // lowest int has no positive counterpart.
    return SaturatedSum(Parent().GetClipRect(), -int64_t{origin.x}, -int64_t{origin.y});
}
void RDrawer::SetClipRect(const RRect& rect) {
    // Replaces the parent's clip rectangle without intersecting it, so it can also widen it, and
    // the change outlasts this window. `RClipScope` narrows it and puts the old one back.
    Parent().SetClipRect(Moved(rect, origin));
}

const RBitmap* RDrawer::GetIcon(RStdIcon icon) const {
    return Parent().GetIcon(icon);
}
const RBitmap* RDrawer::GetBitmap(RStdBitmap bitmap) const {
    return Parent().GetBitmap(bitmap);
}
const RFont& RDrawer::GetFont(RStdFont font) const {
    return Parent().GetFont(font);
}
RColor RDrawer::GetColor(RStdColor color) const {
    return Parent().GetColor(color);
}
int RDrawer::GetMetric(RStdMetric metric) const {
    return Parent().GetMetric(metric);
}
uint8_t RDrawer::GetOpacity() const {
    return Parent().GetOpacity();
}
int RDrawer::ScaleX(int value) const {
    return Parent().ScaleX(value);
}
int RDrawer::ScaleY(int value) const {
    return Parent().ScaleY(value);
}
uint8_t RDrawer::GetDrawState() const {
    return Parent().GetDrawState();
}
void RDrawer::SetDrawState(uint8_t state) {
    // Nothing is kept in the window: the state lands in the drawer above that overrides this, and
    // other windows on that drawer see it too.
    Parent().SetDrawState(state);
}

void RDrawer::PatBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity,
                     RColorOp op) {
    // An empty area would give a tile length of 0 or less, which `ForEachTile` cannot divide by or
    // advance with.
    if (source.IsEmpty() || area.IsEmpty()) return;
    const RRect clip = GetClipRect();
    const int64_t width = Extent(area.left, area.right) + 1, height = Extent(area.top, area.bottom) + 1;
    ForEachTile(dest.top, dest.bottom, height, clip.top, clip.bottom, [&](int top, int bottom) {
        ForEachTile(dest.left, dest.right, width, clip.left, clip.right, [&](int left, int right) {
            // Each tile starts at the same source corner. A tile cut short at the right or bottom
            // edge of `dest` just shows less of the area, unscaled.
            BitBlt({left, top, right, bottom}, source, area.TopLeft(), opacity, op);
        });
    });
}

void RDrawer::StretchBltH(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity,
                          RColorOp op) {
    if (source.IsEmpty() || area.IsEmpty()) return;
    const RRect clip = GetClipRect();
    const int64_t height = Extent(area.top, area.bottom) + 1;
    ForEachTile(dest.top, dest.bottom, height, clip.top, clip.bottom, [&](int top, int bottom) {
        // The source rows are cut to the height of the tile, so nothing is scaled along y. With 8
        // source rows and a `dest` of 20, the tiles are 8, 8 and 4 rows high, and the last takes
        // only the first 4 source rows.
        const RRect rows{area.left, area.top, area.right, static_cast<int>(area.top + Extent(top, bottom))};
        StretchBlt({dest.left, top, dest.right, bottom}, source, rows, opacity, op);
    });
}

void RDrawer::StretchBltV(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity,
                          RColorOp op) {
    if (source.IsEmpty() || area.IsEmpty()) return;
    const RRect clip = GetClipRect();
    const int64_t width = Extent(area.left, area.right) + 1;
    ForEachTile(dest.left, dest.right, width, clip.left, clip.right, [&](int left, int right) {
        // Same rule along x: a narrower last tile takes fewer source columns, so its width is not
        // squeezed.
        const RRect columns{area.left, area.top, static_cast<int>(area.left + Extent(left, right)),
                            area.bottom};
        StretchBlt({left, dest.top, right, dest.bottom}, source, columns, opacity, op);
    });
}

void RDrawer::AlignedBitBlt(const RRect& dest, const RBitmap& source, const RRect& area, RImageFlags flags,
                            uint8_t opacity, RColorOp op) {
    // Limiting the source extents to the int range keeps the products below within 64 bits, even
    // for a room that spans the whole int range.
    const int64_t sourceX = Saturated(Extent(area.left, area.right)),
                  sourceY = Saturated(Extent(area.top, area.bottom));
    const int64_t roomX = Extent(dest.left, dest.right), roomY = Extent(dest.top, dest.bottom);
    if (sourceX <= 0 || sourceY <= 0 || roomX <= 0 || roomY <= 0) return;

    int64_t x = sourceX, y = sourceY;
    if (sourceX > roomX || sourceY > roomY) {
        // Compares the two scales by cross-multiplying, which avoids rounding. A source extent of
        // 200 by 100 in a room of 100 by 100 gives 20000 against 10000, so the width limits: `x`
        // becomes 100 and `y` 50.
        const bool heightLimits = roomY * sourceX < roomX * sourceY;
        x = heightLimits ? roomY * sourceX / sourceY : roomX;
        y = heightLimits ? roomY : roomX * sourceY / sourceX;
    }
    const auto has = [flags](RImageFlags flag) { return HasFlag(flags, flag); };
    using enum RImageFlags;
    const auto [left, right] = Align(dest.left, dest.right, x, has(FillWidth), has(Left), has(Right));
    const auto [top, bottom] = Align(dest.top, dest.bottom, y, has(FillHeight), has(Top), has(Bottom));
    // Tested after alignment because the fill flags may have changed either side. An unchanged
    // size is copied pixel for pixel instead of being scaled.
    if (Extent(left, right) == sourceX && Extent(top, bottom) == sourceY)
        BitBlt({left, top, right, bottom}, source, area.TopLeft(), opacity, op);
    else
        StretchBlt({left, top, right, bottom}, source, area, opacity, op);
}

void RDrawer::FillWithBitmap(const RRect& dest, const RBitmap& source, const RRect& area, RBitmapFill fill,
                             uint8_t opacity, RColorOp op) {
    // Comes before the switch, so an empty source paints nothing and an invalid `fill` goes
    // unnoticed with it.
    if (source.IsEmpty()) return;
    switch (fill) {
        case RBitmapFill::Stretch:
            return StretchBlt(dest, source, area, opacity, op);
        case RBitmapFill::HPattern:
            // The names cross: the pattern is named for the direction that repeats, the stretch
            // for the direction that stretches.
            return StretchBltV(dest, source, area, opacity, op);
        case RBitmapFill::VPattern:
            return StretchBltH(dest, source, area, opacity, op);
        case RBitmapFill::Pattern:
            return PatBlt(dest, source, area, opacity, op);
    }
    throw RException("Invalid bitmap layout flags specified for processing.");
}

void RDrawer::FillGradientStrips(const RRect& rect, RColor start, RColor end, RGradientDirection direction,
                                 RColorOp op) {
    // Limits the loops to visible strips. The colours below still come from the whole `rect`, so
    // repainting a part gives the same colours as painting it all.
    const RRect shown = rect.Intersection(GetClipRect());
    if (shown.IsEmpty()) return;
    const auto colorAt = [&](int place, int first, int last) {
        // Runs from 0 at the first strip to 255 at the last; place 5 of 0 to 10 gives 127. The
        // lower bound of 1 avoids dividing by zero for a single strip, which gets the start
        // colour.
        const int64_t weight = Extent(first, place) * 255 / std::max<int64_t>(Extent(first, last), 1);
        const auto mix = [&](uint8_t RColor::*channel) {
            return static_cast<uint8_t>((end.*channel * weight + start.*channel * (255 - weight)) >> 8);
        };
        return RColor{mix(&RColor::blue), mix(&RColor::green), mix(&RColor::red), mix(&RColor::alpha)};
    };
    if (direction == RGradientDirection::Horizontal)
        for (int x = shown.left; x <= shown.right; x++)
            FillRectangle({x, rect.top, x, rect.bottom}, colorAt(x, rect.left, rect.right), op);
    else
        for (int y = shown.top; y <= shown.bottom; y++)
            FillRectangle({rect.left, y, rect.right, y}, colorAt(y, rect.top, rect.bottom), op);
}

// The rest is only moved and passed on.

void RDrawer::BitBlt(const RRect& dest, const RBitmap& source, RPoint from, uint8_t opacity, RColorOp op) {
    Parent().BitBlt(Moved(dest, origin), source, from, opacity, op);
}
void RDrawer::AlphaMask(const RRect& dest, const RAlphaMask& mask, RPoint from, RColor color, RColorOp op) {
    Parent().AlphaMask(Moved(dest, origin), mask, from, color, op);
}
void RDrawer::StretchBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity,
                         RColorOp op) {
    Parent().StretchBlt(Moved(dest, origin), source, area, opacity, op);
}
void RDrawer::AlignedTextOut(const RFont& font, const RRect& rect, const RString& text, RTextFlags flags,
                             RColor color, RColorOp op) {
    Parent().AlignedTextOut(font, Moved(rect, origin), text, flags, color, op);
}
void RDrawer::MoveTo(RPoint point) {
    // Sets the parent's pen, so painting lines through another window on the same parent between
    // this and `LineTo` changes where the line starts.
    Parent().MoveTo(Moved(point, origin));
}
void RDrawer::LineTo(RPoint point, RColor color, RColorOp op) {
    Parent().LineTo(Moved(point, origin), color, op);
}
void RDrawer::MoveToF(RPointF point) {
    Parent().MoveToF(Moved(point, origin));
}
void RDrawer::LineToF(RPointF point, RColor color, RColorOp op) {
    Parent().LineToF(Moved(point, origin), color, op);
}
void RDrawer::Rectangle(const RRect& rect, RColor color, RColorOp op) {
    Parent().Rectangle(Moved(rect, origin), color, op);
}
void RDrawer::FillRectangle(const RRect& rect, RColor color, RColorOp op) {
    Parent().FillRectangle(Moved(rect, origin), color, op);
}
void RDrawer::FillRectangleGradient(const RRect& rect, RColor start, RColor end, RGradientDirection direction,
                                    RColorOp op) {
    Parent().FillRectangleGradient(Moved(rect, origin), start, end, direction, op);
}
void RDrawer::RoundRectangle(const RRect& rect, int radius, RColor color, RColorOp op) {
    Parent().RoundRectangle(Moved(rect, origin), radius, color, op);
}
void RDrawer::FillRoundRectangle(const RRect& rect, int radius, RColor color, RColorOp op) {
    Parent().FillRoundRectangle(Moved(rect, origin), radius, color, op);
}
void RDrawer::Circle(RPoint center, int radius, RColor color, RColorOp op) {
    Parent().Circle(Moved(center, origin), radius, color, op);
}
void RDrawer::FillCircle(RPoint center, int radius, RColor color, RColorOp op) {
    Parent().FillCircle(Moved(center, origin), radius, color, op);
}
void RDrawer::PolyLine(std::span<const RPoint> points, RColor color, RColorOp op) {
    Parent().PolyLine(Moved(points, origin), color, op);
}
void RDrawer::FillPolygon(std::span<const RPoint> points, RColor color, RColorOp op) {
    Parent().FillPolygon(Moved(points, origin), color, op);
}
RColor RDrawer::GetPixel(RPoint point) const {
    return Parent().GetPixel(Moved(point, origin));
}
void RDrawer::SetPixel(RPoint point, RColor color) {
    Parent().SetPixel(Moved(point, origin), color);
}

void RDrawer::FillRectangleBevel(const RRect& rect, RColor color, int contrast, RColorOp op) {
    // The brightest channel decides whether the colour counts as light or dark. A contrast of 0 to
    // 128 keeps `changed` within a byte.
    const int value = std::max({color.red, color.green, color.blue});
    const uint8_t changed = static_cast<uint8_t>(value > 127 ? value - contrast : value + contrast);
    RColor middle = color;
    // Scaling the channels by one ratio keeps the hue: red 200, green 100, blue 50 with contrast
    // 40 become 160, 80 and 40. Black has no ratio to scale by, so it turns into a grey of
    // `changed`. Alpha stays as it was.
    for (uint8_t* part : {&middle.red, &middle.green, &middle.blue})
        *part = value == 0 ? changed : static_cast<uint8_t>(*part * changed / value);

    RRect upper = rect, lower = rect;
    upper.bottom = (rect.top + rect.bottom) / 2;
    // The halves share no row, which would otherwise be blended twice. Rows 0 to 9 split into 0 to
    // 4 and 5 to 9; a single row leaves the lower half empty.
    lower.top = upper.bottom + 1;
    FillRectangleGradient(upper, color, middle, RGradientDirection::Vertical, op);
    FillRectangleGradient(lower, middle, color, RGradientDirection::Vertical, op);
}
