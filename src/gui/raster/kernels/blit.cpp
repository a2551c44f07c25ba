/*
 * Copies a bitmap, or paints a colour through a mask, without scaling. Both routines look up the
 * combiner for the operation, let Place cut the source to what is visible, and hand the rest to
 * the combiner in horizontal runs.
 */
#include <algorithm>

#include "gui/raster/alpha_mask.h"
#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// The part of a source that shows in the target, and the way from there to its place.
struct Placement {
    RRect area;
    RPoint shift;
};

// Works in source coordinates. With rect.left 100 and from.x 5 the shift is 95, so a clip that
// starts at 110 makes the area start at column 15.
Placement Place(const RRect& rect, const RRect& clip, RPoint from, RPoint sourceSize) {
    const RRect visible = rect.Intersection(clip);
    const RCoordinate dx = RCoordinate(rect.left) - from.x, dy = RCoordinate(rect.top) - from.y;
    const RCoordinate left = std::max<RCoordinate>(visible.left - dx, 0);
    const RCoordinate top = std::max<RCoordinate>(visible.top - dy, 0);
    const RCoordinate right = std::min<RCoordinate>(visible.right - dx, sourceSize.x - 1);
    const RCoordinate bottom = std::min<RCoordinate>(visible.bottom - dy, sourceSize.y - 1);
    // The default area is empty, so the callers' loops paint nothing. Otherwise the casts below
    // fit, as the shift is the distance between two existing pixels.
    if (left > right || top > bottom) return {};
    return {{int(left), int(top), int(right), int(bottom)}, {int(dx), int(dy)}};
}

}  // namespace

void RasterBitBlt(RBitmap& target, RRect rect, const RBitmap& source, RPoint from, uint8_t opacity,
                  RColorOp op) {
    const RCombiner* combiner = RCombiner::Find(op);
    if (!combiner) return;
    const auto [area, shift] = Place(rect, target.GetClipRect(), from, source.GetSize());
    for (int y = area.top; y <= area.bottom; ++y)
        combiner->sampled(&target.At(area.left + shift.x, y + shift.y), area.Width(),
                          &source.At(area.left, y), opacity);
}

void RasterAlphaMask(RBitmap& target, RRect rect, const RAlphaMask& mask, RPoint from, RColor color,
                     RColorOp op) {
    const RCombiner* combiner = RCombiner::Find(op);
    if (!combiner) return;
    const Placement place = Place(rect, target.GetClipRect(), from, mask.GetSize());
    const RRect& area = place.area;
    const auto paint = [&](int row, int first, int last) {
        // A span that lies beside the area comes out reversed once it is cut.
        if (first > last) return;
        combiner->covered(&target.At(first + place.shift.x, row + place.shift.y), last - first + 1, color,
                          mask.GetRow(row) + first);
    };

    if (const auto* spans = mask.GetSpans()) {
        for (const RAlphaMask::Span& span : *spans) {
            // Relies on spans being sorted by row.
            if (span.row > area.bottom) break;
            if (span.row >= area.top)
                paint(span.row, std::max(span.first, area.left), std::min(span.last, area.right));
        }
    } else {
        for (int row = area.top; row <= area.bottom; ++row) paint(row, area.left, area.right);
    }
}
