/*
 * Keeps the points of a drawn curve within their area and in order, works out how far corners may
 * be rounded, and serves the editor's selection and numbering. Everything works on the list in
 * place. Changing a point directly does not restore the order; `ValidatePoints` does that by
 * clamping first, then moving neighbours apart or dropping them, and sorting last if the clamped
 * points were out of order.
 */
#include "dsp/envelopes/control_points.h"

#include <atomic>
#include <cmath>

namespace {
constexpr const char* connectingHelp =
    "Fast, no curvature, provides smooth connection between neighboring segments.";

constexpr double kSmallestDistance = 1e-10;  // to which points that meet are moved apart
}  // namespace

// Indexed by `RGraphPointType`, so the rows follow its order. A type without a row would be filled
// up with false and pass for a connecting one.
const RGraphPointTypeInfo kGraphPointTypeInfos[kGraphPointTypeCount] = {
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, true, true, "Double curved shape."},
    {false, false, true, connectingHelp},
    {false, false, true, connectingHelp},
    {false, true, false, "Stairs-like image, curvature controls number of stairs."},
    {false, true, false, "Pulses, curvature controls number of pulses."},
    {false, true, false, "Saw, curvature controls number of saw teeth."},
    {false, true, false, "Triangles, curvature controls number of triangles."},
    {false, true, false, "Sines, curvature controls number of waves."},
};

// Connecting types use neither tension and always come out straight, so
// `REnvelopeComputer::Connect` tests for them first. `type` must be a valid index.
bool RGraphPoint::IsStraight() const {
    const RGraphPointTypeInfo& info = kGraphPointTypeInfos[type];
    return (!info.usesCx || std::abs(cx) < 1e-20) && (!info.usesC || std::abs(c) < 1e-20);
}

void RControlPointList::AddEndPoints(double first, double last) {
    for (const auto& [x, y] : {std::pair{minX, first}, {maxX, last}}) {
        RGraphPoint& point = points.Append({.x = x, .y = y});
        point.flags |= RGraphPoint::XLocked;
    }
}

void RControlPointList::ValidatePoints() {
    bool inOrder = true;
    double last = minX;
    for (RGraphPoint& point : points) {
        // Written so that a range that is upside down does no harm.
        point.x = std::max(minX, std::min(point.x, maxX));
        point.y = std::max(minY, std::min(point.y, maxY));
        inOrder = inOrder && point.x >= last;
        last = point.x;
    }
    for (int i = 0; i < points.Count();) {
        RGraphPoint& point = points[i];
        bool keep = true;
        // Clamping applies to locked points too, moving apart does not. The place in the list
        // counts for more than x: of two neighbours at 0.8 and 0.3 the first is pulled back to
        // just below 0.3.
        if (!(point.flags & (RGraphPoint::XLocked | RGraphPoint::Excluded))) {
            if (i > 0 && point.x <= points[i - 1].x) {
                // Still closer than the 1e-8 within which the computer sees points as meeting, so
                // the curve jumps here.
                point.x = points[i - 1].x + kSmallestDistance;
                keep = point.x <= maxX;
            }
            if (keep && i + 1 < points.Count() && points[i + 1].x <= point.x) {
                point.x = points[i + 1].x - kSmallestDistance;
                keep = point.x >= minX;
            }
        }
        if (keep)
            ++i;
        else
            points.RemoveAt(i);
    }
    if (!inOrder) SortPoints();
}

void RControlPointList::SortPoints() {
    points.Sort([](const RGraphPoint& a, const RGraphPoint& b) {
        if (a.x != b.x) return a.x < b.x ? -1 : 1;
        constexpr int fixed = RGraphPoint::XLocked | RGraphPoint::YLocked;
        // At the same x a point that is locked both ways comes first.
        return ((b.flags & fixed) == fixed) - ((a.flags & fixed) == fixed);
    });
}

// With a range of 0 to 1, the values 0.2, 0.6 and 0.4 become 0.2, 1 and 0.5. A flat list stays as
// it is, which also avoids dividing by 0.
void RControlPointList::NormalizeY() {
    if (points.Count() < 2) return;
    const auto [low, high] = std::minmax_element(points.begin(), points.end(),
                                                 [](const auto& a, const auto& b) { return a.y < b.y; });
    // Copied because the loop changes the points that `low` and `high` refer to.
    const double lowest = low->y, highest = high->y;
    if (!(lowest < highest - 1e-20)) return;
    // The first point stays: a release starts at the level where the attack has ended.
    for (int i = 1; i < points.Count(); ++i)
        points[i].y = (points[i].y - lowest + minY) * (maxY - minY) / (highest - lowest);
}

// Each side reaches at most halfway to the neighbour, so that adjoining windows do not overlap.
// For points at 0, 0.2 and 1 the middle one gets 0.1 to 0.6, or 0.1 to 0.3 when symmetric. An end
// point mirrors its only side.
RControlPointList::Window RControlPointList::GetSmoothingWindow(int index) const {
    const double x = points[index].x;
    const bool hasPrevious = index > 0, hasNext = index + 1 < points.Count();
    if (!hasPrevious && !hasNext) return {x, x};
    const double toPrevious = hasPrevious ? x - (x + points[index - 1].x) * 0.5 : 1.7e308;
    const double toNext = hasNext ? (x + points[index + 1].x) * 0.5 - x : 1.7e308;
    const double nearer = std::min(toPrevious, toNext);
    if (points[index].flags & RGraphPoint::SymmetricWindow) return {x - nearer, x + nearer};
    return {x - (hasPrevious ? toPrevious : nearer), x + (hasNext ? toNext : nearer)};
}

uint64_t RControlPointList::NumberPoints() {
    // One count for all lists, as points are copied from one to another.
    static std::atomic<uint32_t> lastNumber = 0;
    uint64_t sum = 0;
    for (RGraphPoint& point : points) {
        if (point.number == 0) point.number = ++lastNumber;
        // Squares tell apart numbers with equal sums: 1 and 4 give 17, 2 and 3 give 13. The order
        // of the points does not matter.
        sum += uint64_t{point.number} * point.number;
    }
    return sum;
}

int RControlPointList::FindPoint(uint32_t number) const {
    for (int i = 0; i < points.Count(); ++i)
        if (points[i].number == number) return i;
    return -1;
}

int RControlPointList::CountSelected() const {
    return static_cast<int>(std::count_if(points.begin(), points.end(), [](const RGraphPoint& point) {
        return point.flags & RGraphPoint::Selected;
    }));
}

void RControlPointList::SelectAll() {
    for (RGraphPoint& point : points) point.flags |= RGraphPoint::Selected;
}

void RControlPointList::DeselectAll() {
    for (RGraphPoint& point : points) point.flags &= ~RGraphPoint::Selected;
}

void RControlPointList::DeleteSelected() {
    // Runs backwards, so that a removal does not shift points that are still to be visited.
    for (int i = points.Count() - 1; i >= 0; --i)
        if ((points[i].flags & RGraphPoint::Selected) && !points[i].IsLocked()) points.RemoveAt(i);
}
