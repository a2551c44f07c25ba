#pragma once
#include <algorithm>

/// A place in pixels, y downwards. Sizes are points too.
struct RPoint {
    int x = 0, y = 0;

    friend bool operator==(const RPoint&, const RPoint&) = default;
    friend RPoint operator+(RPoint a, RPoint b) { return {a.x + b.x, a.y + b.y}; }
    friend RPoint operator-(RPoint a, RPoint b) { return {a.x - b.x, a.y - b.y}; }
    RPoint operator-() const { return {-x, -y}; }
};

/// The larger, or the smaller, in each direction.
inline RPoint Max(RPoint a, RPoint b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
inline RPoint Min(RPoint a, RPoint b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}

/// Whole numbers are the centres of pixels.
struct RPointF {
    double x = 0, y = 0;
};

/// All four edges belong to the rectangle.
struct RRect {
    int left = 0, top = 0, right = -1, bottom = -1;

    static RRect FromSize(RPoint corner, RPoint size) {
        return {corner.x, corner.y, corner.x + size.x - 1, corner.y + size.y - 1};
    }
    friend bool operator==(const RRect&, const RRect&) = default;

    int Width() const { return right - left + 1; }
    int Height() const { return bottom - top + 1; }
    RPoint Size() const { return {Width(), Height()}; }
    RPoint TopLeft() const { return {left, top}; }
    bool IsEmpty() const { return left > right || top > bottom; }
    bool Contains(RPoint p) const { return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }

    RRect Moved(RPoint by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    RRect Grown(int x, int y) const { return {left - x, top - y, right + x, bottom + y}; }
    RRect Intersection(const RRect& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    /// The smallest rectangle around both; an empty one does not count.
    RRect Union(const RRect& other) const {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }

    /// Cuts a line down to its part inside and puts the left end first. False if nothing is left.
    bool ClipLine(RPoint& a, RPoint& b) const;
    /// Here the edges are lines without width, so a rectangle of one row or column holds nothing.
    bool ClipLineF(RPointF& a, RPointF& b) const;
};
