/*
 * Translates between pixels and the points of an envelope, and edits the point list for pen,
 * eraser and handles. Hit tests compare whole pixels, and FindGrip asks them in a fixed order to
 * choose what a drag would hold. The edits change the caller's list directly and mostly finish
 * with ValidatePoints, after which earlier indices may no longer fit. DrawAt builds on the same
 * sweep of columns as the eraser and falls back on InsertPointAt when no point is left under the
 * pen. The curve is computed once on demand and kept.
 */
#include "gui/graphs/envelope_canvas.h"

#include <cmath>

namespace {
// In pixels; a hit is nearer than this.
constexpr int kPointReach = 6, kHandleReach = 5, kLineReach = 3, kBarReach = 9;
constexpr int kPenReach = 3;  // ahead of the pointer
constexpr double kSmoothingPerNotch = 0.05;

// Only such points may be deleted, erased or drawn over; a lock on a single axis is enough to keep
// a point.
bool IsFree(const RGraphPoint& point) {
    return !(point.flags & (RGraphPoint::XLocked | RGraphPoint::YLocked | RGraphPoint::Excluded));
}

bool IsNear(RPoint a, RPoint b, int reach) {
    return std::abs(a.x - b.x) < reach && std::abs(a.y - b.y) < reach;
}

double Snap(double value, const RGraphRange& range, const RGridSnap& grid) {
    return range.At(grid.Snap(range.FractionOf(value)));
}

/// The columns that the pointer has passed, and a few in front of it.
struct Sweep {
    int first, last;

    // The previous column is left out once the pointer moves, so the point just set there
    // survives. From 90 to 100 the sweep is 91 to 103, from 100 to 90 it is 87 to 99, and at rest
    // on 100 it is 97 to 103.
    Sweep(int column, int previous)
        : first(previous < column ? previous + 1 : column - kPenReach),
          last(previous > column ? previous - 1 : column + kPenReach) {}
    bool Contains(int column) const { return column >= first && column <= last; }
};

/// Asks about each point once; tells whether one went.
template <class Test>
bool RemoveIf(RArray<RGraphPoint>& points, Test test) {
    const int before = points.Count();
    points.Resize(static_cast<int>(std::remove_if(points.begin(), points.end(), test) - points.begin()));
    return points.Count() != before;
}
}  // namespace

// --- Places ---

RPointF REnvelopeCanvas::ToSnappedValue(RPoint pixel) const {
    RPointF value = ToValue(pixel);
    if (list.snapToGridX) value.x = Snap(value.x, {list.minX, list.maxX}, x.grid);
    if (list.snapToGridY) value.y = Snap(value.y, {list.minY, list.maxY}, y.grid);
    return value;
}

RPointF REnvelopeCanvas::ToPixel(const RGraphPoint& point) const {
    return {x.mapping.ToPixel(point.x), y.mapping.ToPixel(point.y)};
}

RPoint REnvelopeCanvas::ToHitPixel(RPointF value) const {
    return {x.mapping.ToHitPixel(value.x), y.mapping.ToHitPixel(value.y)};
}

const REnvelopeComputer& REnvelopeCanvas::GetCurve() const {
    // Not rebuilt after an edit: segment hits and handles on the curve would then still answer for
    // the old points, so a new step needs a new canvas.
    if (!curve) curve.emplace().BuildItems(list);
    return *curve;
}

std::optional<RPointF> REnvelopeCanvas::GetCurvatureHandle(int index) const {
    const RGraphPoint &p = list.points[index], &q = list.points[index + 1];
    const RGraphPointTypeInfo& type = kGraphPointTypeInfos[p.type];
    if (type.IsConnecting()) return {};
    // Curvature runs from -1 at the left point to 1 at the right one: between x = 2 and x = 6, a
    // `cx` of 0.5 puts the handle at 5.
    if (!type.handleOnCurve)
        return RPointF{((1 - p.cx) * p.x + (1 + p.cx) * q.x) / 2, ((1 - p.c) * p.y + (1 + p.c) * q.y) / 2};
    // On a vertical segment one position has many values, so the handle goes halfway up instead of
    // asking the curve.
    if (std::abs(p.x - q.x) < 1e-5) return RPointF{p.x, (p.y + q.y) / 2};
    const double middle = (p.x + q.x) / 2;
    return RPointF{middle, GetCurve().ValueAt(middle)};
}

RGraphRange REnvelopeCanvas::GetSmoothingBar(int index) const {
    const RGraphPoint& point = list.points[index];
    const auto [left, right] = list.GetSmoothingWindow(index);
    const double toRight = point.flags & RGraphPoint::OneSmoothing ? point.smoothX1 : point.smoothX2;
    // The sizes are fractions of the window on each side: a point at 4 with a window from 2 and a
    // size of 0.5 has its bar start at 3.
    return {std::lerp(point.x, left, point.smoothX1), std::lerp(point.x, right, toRight)};
}

// --- What is under the pointer ---

int REnvelopeCanvas::HitPoint(RPoint pixel) const {
    for (int i = 0; i < list.points.Count(); i++)
        if (IsNear(ToHitPixel({list.points[i].x, list.points[i].y}), pixel, kPointReach)) return i;
    return -1;
}

int REnvelopeCanvas::HitCurvatureHandle(RPoint pixel) const {
    for (int i = 0; i + 1 < list.points.Count(); i++)
        if (const auto handle = GetCurvatureHandle(i))
            if (IsNear(ToHitPixel(*handle), pixel, kHandleReach)) return i;
    return -1;
}

int REnvelopeCanvas::HitSmoothingHandle(RPoint pixel) const {
    if (list.points.Count() < 2) return -1;
    for (int i = 0; i < list.points.Count(); i++) {
        const RPoint at = ToHitPixel({list.points[i].x, list.points[i].y});
        if (std::abs(at.y - pixel.y) >= kPointReach) continue;
        const auto [left, right] = GetSmoothingBar(i);
        const bool onBar = pixel.x >= x.mapping.ToHitPixel(left) && pixel.x <= x.mapping.ToHitPixel(right);
        // A bar without length can still be caught, since the pointer may also be up to 8 pixels
        // beside the point.
        if (onBar || std::abs(at.x - pixel.x) < kBarReach) return i;
    }
    return -1;
}

int REnvelopeCanvas::HitSegment(RPoint pixel) const {
    const double position = ToValue(pixel).x;
    const int next = FindPlaceFor(position);
    // Left of the first point, or at or beyond the last, there is no segment. Otherwise the
    // segment has the index of its left point.
    if (next == 0 || next == list.points.Count()) return -1;
    return std::abs(y.mapping.ToHitPixel(GetCurve().ValueAt(position)) - pixel.y) < kLineReach ? next - 1
                                                                                               : -1;
}

REnvelopeCanvas::Hit REnvelopeCanvas::FindGrip(RPoint pixel) const {
    using enum REnvelopeGrip;
    constexpr int fixed = RGraphPoint::XLocked | RGraphPoint::YLocked;
    // Points come first because handles and segments may lie under them. A point locked on both
    // axes cannot be dragged, so the search goes on to the other grips.
    if (const int i = HitPoint(pixel); i >= 0 && !IsLocked(i) && (list.points[i].flags & fixed) != fixed)
        return {IsInSelection(i) ? Selection : Point, i};
    if (const int i = HitCurvatureHandle(pixel); i >= 0 && !IsLocked(i)) return {Curvature, i};
    if (const int i = HitSmoothingHandle(pixel); i >= 0 && !IsLocked(i))
        return {pixel.x < x.mapping.ToHitPixel(list.points[i].x) ? LeftSmoothing : RightSmoothing, i};
    if (const int i = HitSegment(pixel); i >= 0 && !IsLocked(i) && !IsLocked(i + 1)) return {Segment, i};
    return {};
}

bool REnvelopeCanvas::IsInSelection(int index) const {
    // A single selected point counts as an ordinary one and is dragged as `Point`.
    return (list.points[index].flags & RGraphPoint::Selected) && list.CountSelected() > 1;
}

std::vector<int> REnvelopeCanvas::GetMarkedPointsOrAll() const {
    const bool all = list.CountSelected() == 0;
    std::vector<int> indices;
    for (int i = 0; i < list.points.Count(); i++)
        if (all || (list.points[i].flags & RGraphPoint::Selected)) indices.push_back(i);
    return indices;
}

std::vector<int> REnvelopeCanvas::GetPointsAt(RPoint pixel) const {
    // While drawing, the menu ignores what lies under the pointer. Otherwise the order is that of
    // FindGrip, but without its tests for locks.
    if (list.drawingMode) return GetMarkedPointsOrAll();
    if (const int i = HitPoint(pixel); i >= 0)
        return IsInSelection(i) ? GetMarkedPointsOrAll() : std::vector{i};
    if (const int i = HitCurvatureHandle(pixel); i >= 0) return {i};
    if (const int i = HitSmoothingHandle(pixel); i >= 0) return {i};
    if (const int i = HitSegment(pixel); i >= 0) return {i, i + 1};
    return GetMarkedPointsOrAll();
}

/// Behind all points that do not lie further right.
int REnvelopeCanvas::FindPlaceFor(double position) const {
    int index = 0;
    while (index < list.points.Count() && list.points[index].x <= position) index++;
    return index;
}

// --- Edits ---

bool REnvelopeCanvas::DeletePointAt(RPoint pixel) {
    const int index = HitPoint(pixel);
    if (list.points.Count() <= minimumPoints || index < 0 || !IsFree(list.points[index])) return false;
    list.points.RemoveAt(index);
    list.ValidatePoints();
    return true;
}

bool REnvelopeCanvas::ResetHandleAt(RPoint pixel) {
    if (const int i = HitCurvatureHandle(pixel); i >= 0 && !IsLocked(i))
        list.points[i].cx = list.points[i].c = 0;
    else if (const int j = HitSmoothingHandle(pixel); j >= 0 && !IsLocked(j))
        list.points[j].smoothX1 = list.points[j].smoothX2 = 0;
    else
        return false;
    return true;
}

bool REnvelopeCanvas::StepSmoothingAt(RPoint pixel, int steps) {
    const int hit = HitSmoothingHandle(pixel);
    if (hit < 0) return false;
    const auto stepped = [&](double size) { return RGraphRange{}.Clamp(size + steps * kSmoothingPerNotch); };
    for (const int index : IsInSelection(hit) ? GetMarkedPointsOrAll() : std::vector{hit}) {
        if (IsLocked(index)) continue;
        RGraphPoint& point = list.points[index];
        point.smoothX1 = stepped(point.smoothX1);
        // With OneSmoothing both sizes are kept equal; otherwise each side steps and stops at its
        // own limit.
        point.smoothX2 = point.flags & RGraphPoint::OneSmoothing ? point.smoothX1 : stepped(point.smoothX2);
    }
    return true;
}

bool REnvelopeCanvas::ErasePointsAt(int column, int previousColumn) {
    Sweep sweep(column, previousColumn);
    // An eraser at rest does not reach backwards: on column 100 it covers 100 to 103.
    if (column == previousColumn) sweep.first = column;
    const bool erased = RemoveIf(list.points, [&](const RGraphPoint& point) {
        return IsFree(point) && sweep.Contains(x.mapping.ToHitPixel(point.x));
    });
    list.ValidatePoints();
    return erased;
}

std::optional<uint32_t> REnvelopeCanvas::InsertPointAt(RPoint pixel, int direction) {
    RArray<RGraphPoint>& points = list.points;
    if (points.Count() >= maximumPoints) return {};
    const RPointF value = ToSnappedValue(pixel);
    RGraphPoint point{.x = RGraphRange{list.minX, list.maxX}.Clamp(value.x), .y = value.y};
    int index = FindPlaceFor(point.x);
    // Behind an end point that does not give way there is no room.
    if (index > 0 && points[index - 1].x >= list.maxX &&
        (points[index - 1].flags & (RGraphPoint::XLocked | RGraphPoint::Excluded)))
        index--;
    if (!points.IsEmpty()) {
        const RGraphPoint& neighbour = points[std::max(index - 1, 0)];
        point.type = neighbour.type;
        point.smoothingType = neighbour.smoothingType;
        // This can only clear flags that a new point starts with, so a neighbour's lock or
        // selection is not passed on unless the new point has that flag itself.
        point.flags &= neighbour.flags;
    }
    points.Insert(index, point);
    list.NumberPoints();
    // The number identifies the point across ValidatePoints, where an index might not; it is
    // looked up again below, and a point that is gone gives no result.
    const uint32_t number = points[index].number;
    list.ValidatePoints();

    index = list.FindPoint(number);
    if (index < 0) return {};
    // The limits on the index here and in the next line keep the first and the last point of the
    // list from being dropped.
    if (direction < 0 && index > 1) DropIfOnLine(index - 1, index - 2, pixel);
    if (direction > 0 && index < points.Count() - 2) DropIfOnLine(index + 1, index + 2, pixel);
    return number;
}

void REnvelopeCanvas::DropIfOnLine(int index, int otherEnd, RPoint pixel) {
    const RPointF at = ToPixel(list.points[index]), end = ToPixel(list.points[otherEnd]);
    // Height of the straight line from the far point to the pointer, at the column of the point
    // between them. From (0, 100) to (20, 60), a point at x = 10 is expected at 80 and goes if it
    // is less than half a pixel off. If both ends share a column, the result is not finite and the
    // point stays.
    const double height = end.y + (pixel.y - end.y) * (at.x - end.x) / (pixel.x - end.x);
    if (std::abs(height - at.y) < 0.5 && IsFree(list.points[index])) list.points.RemoveAt(index);
}

void REnvelopeCanvas::DrawAt(RPoint pixel, int previousColumn) {
    Sweep sweep(pixel.x, previousColumn);
    if (list.snapToGridX) {
        // With snapping, the sweep widens to the grid positions of its ends, plus a pixel on each
        // side for rounding.
        sweep.first = ToHitPixel(ToSnappedValue({sweep.first, 0})).x - 1;
        sweep.last = ToHitPixel(ToSnappedValue({sweep.last, 0})).x + 1;
    }
    const int left = x.mapping.ToPaintedPixel(list.minX), right = x.mapping.ToPaintedPixel(list.maxX);
    // A pen outside the axis still reaches the end points: with the right end at 500, a sweep of
    // 511 to 523 becomes 500 to 500.
    for (int* end : {&sweep.first, &sweep.last}) *end = std::max(left, std::min(*end, right));
    const auto isSwept = [&](const RGraphPoint& point) {
        // A rounding error must not take the points at the very ends out of reach.
        const bool atEnd = point.x == list.minX || point.x == list.maxX;
        return sweep.Contains(atEnd ? x.mapping.ToPaintedPixel(point.x) : x.mapping.ToHitPixel(point.x));
    };

    // Without snapping, free points under the pen make way for one new point. With snapping they
    // stay, and the loop below lifts them to the pen's height.
    if (!list.snapToGridX)
        RemoveIf(list.points, [&](const RGraphPoint& point) { return IsFree(point) && isSwept(point); });
    bool kept = false;
    for (RGraphPoint& point : list.points) {
        if (!isSwept(point)) continue;
        if (!(point.flags & RGraphPoint::YLocked)) point.y = ToSnappedValue(pixel).y;
        // Counts even if the height is locked, so no second point is set beside such a one.
        kept = true;
    }
    list.ValidatePoints();
    const auto end = std::unique(list.points.begin(), list.points.end(),
                                 [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y; });
    list.points.Resize(static_cast<int>(end - list.points.begin()));
    // The sign points back to where the stroke came from: moving right gives a negative direction,
    // which checks the neighbour before the new point. Straight strokes thus do not pile up
    // points.
    if (!kept) InsertPointAt(pixel, previousColumn - pixel.x);
}
