/*
 * Turns the pixels of a mouse drag into edits of a curve's control points. The constructor fixes
 * the grip and, except for a rectangle, the number of the point. Each Move looks the index up
 * again from that number, hands the step to the routine for the grip, then looks once more to tell
 * whether the point outlived it. A rectangle only gets a new corner from Move, and Finish turns it
 * into a selection. No index or reference is kept between steps, so the list may change meanwhile.
 */
#include "gui/graphs/envelope_drag.h"

#include "platform/keys.h"

namespace {
constexpr double kFineStep = 0.0001;  // of the range, for each pixel
constexpr double kCurvaturePerPixel = 0.005;

/// A division by nothing gives an end of the range.
double Limit(double value, double lowest, double highest) {
    // A comparison with NaN is false, so 0 / 0 comes out as lowest. Plus infinity gives highest
    // and minus infinity lowest.
    return value > lowest ? std::min(value, highest) : lowest;
}
}  // namespace

REnvelopeDrag::REnvelopeDrag(REnvelopeCanvas& canvas, RPoint pixel, uint8_t keys) {
    const REnvelopeCanvas::Hit hit = canvas.FindGrip(pixel);
    grip = hit.grip;
    if (grip == REnvelopeGrip::Rectangle) {
        anchor = corner = canvas.ToValue(pixel);
        if (!(keys & RModifier::Shift)) canvas.list.DeselectAll();
    } else {
        // Numbers have to be given out before one is read, as the number is all that later steps
        // have to find the point by.
        canvas.list.NumberPoints();
        number = canvas.list.points[hit.index].number;
    }
}

int REnvelopeDrag::GetIndex(const RControlPointList& list) const {
    if (grip == REnvelopeGrip::Rectangle) return -1;
    const int index = list.FindPoint(number);
    const bool needsNext = grip == REnvelopeGrip::Curvature || grip == REnvelopeGrip::Segment;
    // Curvature and segment drags also use the point at index + 1, so the last point counts as
    // gone for them. Bend and MoveSegment rely on this and do not check again.
    return needsNext && index + 1 == list.points.Count() ? -1 : index;
}

bool REnvelopeDrag::Encloses(const RGraphPoint& point) const {
    // The rectangle may be drawn in any direction, so anchor.x may be 0.8 and corner.x 0.2. Points
    // on the edge count as inside.
    const auto between = [](double value, double a, double b) {
        return value >= std::min(a, b) && value <= std::max(a, b);
    };
    return grip == REnvelopeGrip::Rectangle && between(point.x, anchor.x, corner.x) &&
           between(point.y, anchor.y, corner.y);
}

bool REnvelopeDrag::Move(REnvelopeCanvas& canvas, RPoint from, RPoint to, uint8_t keys) {
    const int index = GetIndex(canvas.list);
    if (grip != REnvelopeGrip::Rectangle && index < 0) return false;
    // Pixel rows grow downwards, so y is turned round: from row 100 to row 90 is a distance of
    // +10.
    const Step step{to, {to.x - from.x, from.y - to.y}, keys};
    switch (grip) {
        case REnvelopeGrip::Rectangle:
            corner = canvas.ToValue(to);
            return true;
        case REnvelopeGrip::Point:
        case REnvelopeGrip::Selection:
            MovePoints(canvas, index, step);
            break;
        case REnvelopeGrip::Curvature:
            Bend(canvas, index, step);
            break;
        case REnvelopeGrip::Segment:
            MoveSegment(canvas, index, step);
            break;
        case REnvelopeGrip::LeftSmoothing:
        case REnvelopeGrip::RightSmoothing:
            Smooth(canvas, index, step);
            break;
    }
    return GetIndex(canvas.list) >= 0;
}

void REnvelopeDrag::Finish(RControlPointList& list, uint8_t keys) const {
    if (grip != REnvelopeGrip::Rectangle) return;
    // Shift is looked at again here. If it was held at the press but not at the release, the older
    // selection is dropped after all.
    if (!(keys & RModifier::Shift)) list.DeselectAll();
    for (RGraphPoint& point : list.points)
        if (Encloses(point)) point.flags |= RGraphPoint::Selected;
}

void REnvelopeDrag::MovePoints(REnvelopeCanvas& canvas, int index, const Step& step) const {
    RControlPointList& list = canvas.list;
    RGraphPoint& held = list.points[index];
    const auto moveAlong = [&](double RGraphPoint::*axis, int lock, RGraphRange range, double pointer,
                               int distance) {
        const int stays = lock | RGraphPoint::Excluded;
        // A lock on the held point stops this axis for the whole selection, as the others follow
        // its shift. A lock on another point holds back just that one.
        if (held.flags & stays) return;
        const bool fine = step.keys & RModifier::Shift;
        // With Shift the step is relative: 50 pixels over a range of 0 to 1 give 50 * 0.0001 * 1 =
        // 0.005. Without it the point goes straight to the snapped pointer.
        const double target = range.Clamp(fine ? held.*axis + distance * kFineStep * range.Span() : pointer);
        const double shift = target - held.*axis;
        if (grip == REnvelopeGrip::Selection)
            for (RGraphPoint& point : list.points)
                if ((point.flags & RGraphPoint::Selected) && !(point.flags & stays)) point.*axis += shift;
        // Set last, since the shift is measured from the old value. If the held point is selected,
        // the loop has moved it already, and this puts it on the exact target.
        held.*axis = target;
    };
    const RPointF pointer = canvas.ToSnappedValue(step.to);
    moveAlong(&RGraphPoint::x, RGraphPoint::XLocked, {list.minX, list.maxX}, pointer.x, step.distance.x);
    moveAlong(&RGraphPoint::y, RGraphPoint::YLocked, {list.minY, list.maxY}, pointer.y, step.distance.y);
    list.ValidatePoints();
}

void REnvelopeDrag::Bend(REnvelopeCanvas& canvas, int index, const Step& step) {
    RGraphPoint& p = canvas.list.points[index];
    const RGraphPoint& q = canvas.list.points[index + 1];
    const RGraphPointTypeInfo& type = kGraphPointTypeInfos[p.type];
    const RPointF pointer = canvas.ToValue(step.to);
    // Maps the way from p to q onto -1 to 1. With p.x = 0.2, q.x = 0.6 and the pointer at 0.3 this
    // is 2 * 0.1 / 0.4 - 1 = -0.5. Limit takes care of two points at the same x.
    if (type.usesCx) p.cx = Limit(2 * (pointer.x - p.x) / (q.x - p.x) - 1, -1, 1);
    if (!type.usesC) return;
    // The sign follows the slope. Dragging up by 40 pixels changes c by -0.2 where the segment
    // rises and by +0.2 where it does not.
    const double turned = p.c + step.distance.y * (p.y < q.y ? -kCurvaturePerPixel : kCurvaturePerPixel);
    p.c = Limit(type.handleOnCurve ? turned : 2 * (pointer.y - p.y) / (q.y - p.y) - 1, -1, 1);
}

void REnvelopeDrag::MoveSegment(REnvelopeCanvas& canvas, int index, const Step& step) {
    RControlPointList& list = canvas.list;
    const RPointF pointer = canvas.ToSnappedValue(step.to);
    const double shift = step.keys & RModifier::Ctrl ? step.distance.y * kFineStep * (list.maxY - list.minY)
                                                     : pointer.y - canvas.GetCurve().ValueAt(pointer.x);
    for (RGraphPoint* point : {&list.points[index], &list.points[index + 1]})
        if (!(point->flags & (RGraphPoint::YLocked | RGraphPoint::Excluded))) point->y += shift;
    list.ValidatePoints();
}

void REnvelopeDrag::Smooth(REnvelopeCanvas& canvas, int index, const Step& step) const {
    RGraphPoint& point = canvas.list.points[index];
    const auto [left, right] = canvas.list.GetSmoothingWindow(index);
    const bool onLeft = grip == REnvelopeGrip::LeftSmoothing, both = point.flags & RGraphPoint::OneSmoothing;
    // The size is a share of the window on the dragged side. For a point at 0.5, a left end at 0.3
    // and the pointer at 0.4 it is -0.1 / -0.2 = 0.5; both signs turn on the left, so the share
    // stays positive. A pointer on the wrong side gives 0.
    const double size =
        Limit((canvas.ToValue(step.to).x - point.x) / ((onLeft ? left : right) - point.x), 0, 1);
    if (onLeft || both) point.smoothX1 = size;
    if (!onLeft || both) point.smoothX2 = size;
}
