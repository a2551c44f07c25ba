#include "dsp/envelopes/envelope_computer.h"

#include "core/exception.h"

using namespace envelope;

namespace {

constexpr double kCoincident = 1e-8;  // points this close have no curve between them

Position At(const RGraphPoint& point) {
    return {point.x, point.y};
}
bool Meet(const RGraphPoint& a, const RGraphPoint& b) {
    return std::abs(a.x - b.x) <= kCoincident;
}

template <class Shape, class Out>
void RenderShape(const Shape& shape, Out* out, double x, double dx, int count) {
    for (int i = 0; i < count; ++i, x += dx) out[i] = static_cast<Out>(shape.At(x));
}

/// A sample exactly on the edge of a step still belongs to the old one.
template <class Out>
void RenderShape(const Steps& steps, Out* out, double x, double dx, int count) {
    while (count > 0) {
        const int index = steps.IndexAt(x);
        const double reach = ((index + 1) * steps.width + steps.x0 - x) / dx;
        const int run = static_cast<int>(std::clamp(reach, 0.0, count - 1.0)) + 1;
        std::fill_n(out, run, static_cast<Out>(steps.Level(index)));
        out += run;
        count -= run;
        x += run * dx;
    }
}

/// The slope of a curve that follows the directions between the points: level at both ends of the list and
/// wherever a point is not above its lower neighbour.
double SlopeThrough(const RGraphPoint& before, const RGraphPoint& at, const RGraphPoint& after) {
    if (Meet(before, at) || Meet(at, after) || at.y - 1e-20 <= std::min(before.y, after.y)) return 0;
    return ((at.y - before.y) / (at.x - before.x) + (after.y - at.y) / (after.x - at.x)) * 0.5;
}

/// How a smooth segment goes on from the segment between two points. An end of that one can be upright, or
/// nearly; in such a direction the curve would leave the picture by millions.
double LimitDirection(double slope, const RGraphPoint& p, const RGraphPoint& q) {
    if (p.type != GraphMode3 && p.type != GraphFree1) return slope;
    const double width = q.x - p.x, steepest = 10 * std::abs(q.y - p.y);
    return std::abs(slope) * width <= steepest ? slope : std::copysign(steepest / width, slope);
}

}  // namespace

double REnvelopeComputer::Item::At(double x) const {
    return std::visit([x](const auto& s) { return s.At(x); }, shape);
}

double REnvelopeComputer::Item::Slope(double x, double from, double to) const {
    return std::visit(
        [=](const auto& s) {
            if constexpr (requires { s.Slope(x); })
                return s.Slope(x);
            else
                return (s.At(to) - s.At(from)) * 1e10;
        },
        shape);
}

int REnvelopeComputer::Find(double x) const {
    const auto found = std::upper_bound(items.begin(), items.end() - 1, x,
                                        [](double at, const Item& item) { return at < item.end; });
    return static_cast<int>(found - items.begin());
}

template <class Out>
void REnvelopeComputer::Render(Out* out, double x, double dx, int count) const {
    const int last = static_cast<int>(items.size()) - 1;
    for (int i = Find(x); count > 0; ++i) {
        const Item& item = items[i];
        int span = count;
        if (i < last)
            span = static_cast<int>(std::clamp(std::ceil((item.end - x) * (1 / dx)), 0.0, count * 1.0));
        std::visit([&](const auto& shape) { RenderShape(shape, out, x, dx, span); }, item.shape);
        out += span;
        count -= span;
        // Adding up steps may fall short of the end by a rounding error.
        x = std::max(x + span * dx, item.end);
    }
}

void REnvelopeComputer::ComputeBlock(float* out, double x, double dx, int count) const {
    Render(out, x, dx, count);
}
void REnvelopeComputer::ComputeBlockDouble(double* out, double x, double dx, int count) const {
    Render(out, x, dx, count);
}

void REnvelopeComputer::Reserve(int points) {
    // Room for a rounded corner at every point.
    for (Items* memory : {&items, &spare}) memory->reserve(2 * points + 1);
}

void REnvelopeComputer::BuildItems(const RControlPointList& list) {
    const auto& points = list.points;
    Reserve(points.Count());
    spare.clear();
    if (points.IsEmpty()) {
        spare.push_back({kEndless, MakeConstant((list.minY + list.maxY) / 2)});
        endZeroX = kEndless;
    } else {
        spare.push_back({points[0].x, MakeConstant(points[0].y)});
        for (int i = 1; i < points.Count(); ++i)
            spare.push_back({points[i].x, Connect(points[i - 1], points[i])});
        spare.push_back({kEndless, MakeConstant(points[points.Count() - 1].y)});
        ResolveConnections(list, spare);
        endZeroX = RoundCorners(list, spare);
    }
    std::swap(items, spare);
}

/// Connecting types become a level piece until their neighbours are known.
Shape REnvelopeComputer::Connect(const RGraphPoint& p, const RGraphPoint& q) {
    if (p.type < 0 || p.type >= kGraphPointTypeCount) throw RException("Invalid control point type.");
    const Position from = At(p), to = At(q);
    if (Meet(p, q)) return MakeConstant(p.y);
    switch (p.type) {
        case GraphStairs:
            if (RepetitionCount(p.c) < 2) return MakeConstant(p.y);
            return Steps::Stairs(from, to, p.c);
        case GraphPulses:
            return Steps::Pulses(from, to, p.c);
        case GraphSaw:
            return Repeated<Wave::Saw>(from, to, p.c);
        case GraphTriangles:
            return Repeated<Wave::Triangles>(from, to, p.c);
        case GraphSines:
            return Repeated<Wave::Sines>(from, to, p.c);
    }
    if (kGraphPointTypeInfos[p.type].IsConnecting() || std::abs(p.y - q.y) < 1e-20) return MakeConstant(p.y);
    if (p.IsStraight()) return MakeLinear(from, to);
    switch (p.type) {
        case GraphMode1:
            return MakeQuadratic(from, to, p.c);
        case GraphMode2:
            return MakeFourthOrder(from, to, p.c);
        case GraphMode3:
            return Exponential(from, to, p.c);
        case GraphDouble1:
            return Double(from, to, p.c);
    }
    return MakeBezier(from, {(q.x - p.x) * (p.cx + 1) * 0.5, (q.y - p.y) * (p.c + 1) * 0.5}, to);
}

void REnvelopeComputer::ResolveConnections(const RControlPointList& list, Items& items) {
    const auto& points = list.points;
    const int last = points.Count() - 1;
    for (int i = 1; i <= last; ++i) {
        const RGraphPoint &p = points[i - 1], &q = points[i];
        if (!kGraphPointTypeInfos[p.type].IsConnecting() || Meet(p, q)) continue;
        double start, end;
        if (p.type == GraphSmooth1) {
            start = LimitDirection(items[i - 1].SlopeLeft(p.x), points[std::max(i - 2, 0)], p);
            end = LimitDirection(items[i + 1].SlopeRight(q.x), q, points[std::min(i + 1, last)]);
        } else {
            start = SlopeThrough(points[std::max(i - 2, 0)], p, q);
            end = SlopeThrough(p, q, points[std::min(i + 1, last)]);
        }
        items[i].shape = Cubic(At(p), start, At(q), end);
    }
}

/// From the last point to the first: a corner that is put in never moves the items of the points to come, and
/// item i is the one that arrives at point i.
double REnvelopeComputer::RoundCorners(const RControlPointList& list, Items& items) {
    const auto& points = list.points;
    double zeroFrom = kEndless;
    bool isZero = true;
    const auto pass = [&](Position position) {
        isZero = isZero && std::abs(position.y) < 1e-50;
        if (isZero) zeroFrom = position.x;
    };
    for (int i = points.Count() - 1; i >= 0; --i) {
        const bool alone = (i == 0 || !Meet(points[i - 1], points[i])) &&
                           (i + 1 == points.Count() || !Meet(points[i], points[i + 1]));
        if (!alone) continue;
        pass(At(points[i]));
        if (std::max(std::abs(points[i].smoothX1), std::abs(points[i].smoothX2)) >= 1e-5)
            pass(RoundCorner(list, i, items));
    }
    return zeroFrom;
}

Position REnvelopeComputer::RoundCorner(const RControlPointList& list, int index, Items& items) {
    const RGraphPoint& point = list.points[index];
    Item &arriving = items[index], &leaving = items[index + 1];
    const auto [left, right] = list.GetSmoothingWindow(index);
    const double toLeft = point.smoothX1;
    const double toRight = point.flags & RGraphPoint::OneSmoothing ? point.smoothX1 : point.smoothX2;

    const double xa = (1 - toLeft) * point.x + toLeft * left;
    const double xb = (1 - toRight) * point.x + toRight * right;
    const Position a{xa, arriving.At(xa)}, b{xb, leaving.At(xb)};
    if (std::abs(a.y - b.y) < 1e-50 && std::abs(a.y - point.y) < 1e-50) return At(point);

    const double sa = arriving.SlopeLeft(xa), sb = leaving.SlopeRight(xb);
    Shape corner = Cubic(a, sa, b, sb);
    if (point.smoothingType == 0 && std::abs(sa - sb) >= 1e-50) {
        // One bend will do when the tangents cross between the ends.
        const double t = ((a.y - b.y) - (xa - xb) * sb) / (sb - sa);
        if (t >= 1e-10 && t <= xb - xa - 1e-10) corner = MakeBezier(a, {t, sa * t}, b);
    }
    arriving.end = xa;
    items.insert(items.begin() + index + 1, {xb, corner});
    return b;
}

double ValueAt(const RControlPointList& list, double x) {
    REnvelopeComputer computer;
    computer.BuildItems(list);
    return computer.ValueAt(x);
}
