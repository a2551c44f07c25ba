/*
 * Cuts lines to a rectangle, for whole and for floating coordinates. Both public methods refuse
 * what cannot be cut, then share the template Clip, which moves an end along the line to the edge
 * it crosses.
 */
#include <cmath>
#include <utility>

#include "gui/raster/geometry.h"

namespace {

/// Holds the product of any two distances between points.
struct WidePoint {
    // Distances between int coordinates come close to 2^32, so a product can exceed a signed
    // 64-bit number.
    __int128 x, y;
};

enum Side { Left = 1, Right = 2, Above = 4, Below = 8 };

template <class Point>
int SidesBeyond(const RRect& rect, const Point& p) {
    return (p.x < rect.left ? Left : 0) | (p.x > rect.right ? Right : 0) | (p.y < rect.top ? Above : 0) |
           (p.y > rect.bottom ? Below : 0);
}

/// One pass is enough, because the ends are ordered and the columns are settled before the rows.
template <class Point>
bool Clip(const RRect& rect, Point& a, Point& b) {
    const auto misses = [&] { return (SidesBeyond(rect, a) & SidesBeyond(rect, b)) != 0; };
    const auto moveToColumn = [&](Point& end, int x) {
        // Needs the old end.x, so y comes first. The divisor is not zero, as the ends lie on
        // different sides of the column.
        end.y += (b.y - a.y) * (x - end.x) / (b.x - a.x);
        end.x = x;
    };
    const auto moveToRow = [&](Point& end, int y) {
        end.x += (b.x - a.x) * (y - end.y) / (b.y - a.y);
        end.y = y;
    };

    if (a.x > b.x) std::swap(a, b);
    if (misses()) return false;
    if (a.x < rect.left) moveToColumn(a, rect.left);
    if (b.x > rect.right) moveToColumn(b, rect.right);
    // In a square from 0 to 9, (-10, 0) to (10, 20) passes the first test but becomes (0, 10) to
    // (9, 19), wholly below.
    if (misses()) return false;
    if (std::min(a.y, b.y) < rect.top) moveToRow(a.y < rect.top ? a : b, rect.top);
    if (std::max(a.y, b.y) > rect.bottom) moveToRow(a.y > rect.bottom ? a : b, rect.bottom);
    return true;
}

bool IsFinite(RPointF p) {
    return std::isfinite(p.x) && std::isfinite(p.y);
}

}  // namespace

bool RRect::ClipLine(RPoint& a, RPoint& b) const {
    if (IsEmpty()) return false;
    WidePoint first{a.x, a.y}, second{b.x, b.y};
    const bool visible = Clip(*this, first, second);
    // Written back even if nothing is visible, so after false the points may be swapped or moved.
    a = {int(first.x), int(first.y)};
    b = {int(second.x), int(second.y)};
    return visible;
}

bool RRect::ClipLineF(RPointF& a, RPointF& b) const {
    if (left >= right || top >= bottom || !IsFinite(a) || !IsFinite(b)) return false;
    // Enormous coordinates can overflow on the way.
    return Clip(*this, a, b) && IsFinite(a) && IsFinite(b);
}
