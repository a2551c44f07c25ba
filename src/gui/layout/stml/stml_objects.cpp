/*
 * Places objects in their cells and paints them. The shared `Draw` settles size and position, then
 * hands a rectangle that is never empty to the `DrawObject` of the kind at hand. Only the line
 * heeds inversion; rectangles, indicators and images keep their own colours.
 */
#include "gui/layout/stml/stml_objects.h"

#include "gui/layout/stml/stml.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/drawer.h"

namespace {
int Place(RObjectLayout layout, int first, int last, int length) {
    // `last` belongs to the cell: in 10 to 19, a length of 4 placed at the end starts at 16. What
    // does not fit starts at `first`, so it never begins before the cell.
    if (length > last - first || layout == RObjectLayout::Start) return first;
    return layout == RObjectLayout::End ? last - length + 1 : (first - length + last) / 2;
}
}  // namespace

int RSTMLObject::Layout(const RSTMLContext& context, RPoint) const {
    // A percentage counts as 0 here, since it refers to the cell, which is known only when
    // painting.
    return std::max(GetSize(context).y, height.GetPixels(context.drawer, true));
}

void RSTMLObject::Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& cell, int,
                       bool inverted) const {
    const RPoint asked{width.GetPartOf(cell.Width(), drawer, false),
                       height.GetPartOf(cell.Height(), drawer, true)};
    // The asked size can only enlarge the object, and the cell has the last word, so `Min` must
    // come after `Max`.
    const RPoint size = Min(Max(GetSize(context), asked), cell.Size());
    const RPoint corner{Place(align, cell.left, cell.right, size.x),
                        Place(valign, cell.top, cell.bottom, size.y)};
    const RRect rect = RRect::FromSize(corner, size);
    if (!rect.IsEmpty()) DrawObject(context, drawer, rect, inverted);
}

void RSTMLLine::DrawObject(const RSTMLContext&, RDrawer& drawer, const RRect& rect, bool inverted) const {
    const RColor ink = drawer.GetColor(color).Faded(alpha);
    const int top = (rect.top + rect.bottom - size) / 2;
    // Only `hspace` is taken off here; `vspace` is already part of the height from `GetSize`. A
    // cell of 0 to 99 with the default of 6 gives a bar from 6 to 93.
    const RRect bar{rect.left + hspace, top, rect.right - hspace, top + size - 1};
    if (ink.alpha != 0 && !bar.IsEmpty()) drawer.FillRectangle(bar, inverted ? ink.Inverted() : ink);
}

void RSTMLRectangle::DrawObject(const RSTMLContext&, RDrawer& drawer, const RRect& rect, bool) const {
    RRect inner = rect;
    if (borderColor.alpha != 0) {
        drawer.Rectangle(rect, borderColor);
        // The fill stays inside the border, so a translucent one does not tint it.
        inner = rect.Grown(-1, -1);
    }
    if (color.alpha != 0 && !inner.IsEmpty()) drawer.FillRectangle(inner, color);
}

void RSTMLIndicator::DrawObject(const RSTMLContext&, RDrawer& drawer, const RRect& rect, bool) const {
    const auto position = [&](double v) {
        constexpr double kFarAway = 1e6;
        // Maps `min` to the left edge and `max` to the right one: in 10 to 110, 0.25 of a range
        // from 0 to 1 lands on 35. The check below comes before the cast because converting a
        // double that int cannot hold is undefined.
        const double x = rect.left + (v - min) * (rect.right - rect.left) / (max - min);
        // A range without extent has no positions.
        return std::abs(x) < kFarAway ? static_cast<int>(x) : rect.left;
    };
    const int start = position(middle), end = position(std::max(min, std::min(value, max)));
    // `middle` may lie on either side of the value, hence the sorting of the two ends.
    if (color.alpha != 0)
        FillBulge(drawer, {std::min(start, end), rect.top + 1, std::max(start, end), rect.bottom - 1}, color);

    const RRect frame = rect.Grown(-1, -1);
    if (borderColor.alpha == 0 || frame.IsEmpty()) return;
    drawer.Rectangle(frame, borderColor);
    // Painted last, so that the mark at `middle` stays visible on top of the bar.
    drawer.FillRectangle({start - 1, frame.top + 1, start + 1, frame.bottom - 1}, borderColor);
}

const RBitmap* RSTMLImage::FindBitmap(const RSTMLContext& context) const {
    if (const auto* icon = std::get_if<RStdIcon>(&source)) return context.drawer.GetIcon(*icon);
    if (const auto* bitmap = std::get_if<RStdBitmap>(&source)) return context.drawer.GetBitmap(*bitmap);
    return context.document.GetImage(std::get<uint32_t>(source));
}

RPoint RSTMLImage::GetSize(const RSTMLContext& context) const {
    const RBitmap* bitmap = FindBitmap(context);
    return bitmap ? bitmap->GetSize() : RPoint{};
}

void RSTMLImage::DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, bool) const {
    // The bitmap is stretched to the rectangle, so a small cell shrinks the image instead of
    // cutting it.
    if (const RBitmap* bitmap = FindBitmap(context))
        drawer.StretchBlt(rect, *bitmap, bitmap->GetRect(), drawer.GetOpacity());
}
