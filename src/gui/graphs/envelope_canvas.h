#pragma once
#include <optional>
#include <vector>

#include "dsp/envelopes/envelope_computer.h"
#include "gui/graphs/graph_mapping.h"
#include "gui/graphs/grid_snap.h"
#include "gui/raster/geometry.h"

/// What the left button takes hold of.
enum class REnvelopeGrip { Rectangle, Point, Selection, Curvature, Segment, LeftSmoothing, RightSmoothing };

/// A curve as it lies in a plot: what is at a pixel, and what pen and eraser do there. It is made for one
/// step, by whoever holds the list's lock, and knows no window. Hit tests give an index, or -1.
class REnvelopeCanvas {
public:
    struct Axis {
        RGraphMapping mapping;
        RGridSnap grid{};
    };
    struct Hit {
        REnvelopeGrip grip = REnvelopeGrip::Rectangle;
        int index = -1;
    };

    REnvelopeCanvas(RControlPointList& list, Axis x, Axis y) : list(list), x(std::move(x)), y(std::move(y)) {}

    RPointF ToValue(RPoint pixel) const { return {x.mapping.ToValue(pixel.x), y.mapping.ToValue(pixel.y)}; }
    /// On the grid of each axis on which the list wants that.
    RPointF ToSnappedValue(RPoint pixel) const;
    RPointF ToPixel(const RGraphPoint& point) const;
    RPoint ToHitPixel(RPointF value) const;
    /// As the points were when it was first asked for.
    const REnvelopeComputer& GetCurve() const;
    /// None for a segment that cannot be bent.
    std::optional<RPointF> GetCurvatureHandle(int index) const;
    /// From one end of a point's smoothing bar to the other.
    RGraphRange GetSmoothingBar(int index) const;

    int HitPoint(RPoint pixel) const;
    int HitCurvatureHandle(RPoint pixel) const;
    int HitSmoothingHandle(RPoint pixel) const;
    int HitSegment(RPoint pixel) const;
    /// The first of these four that may be changed; else the rectangle that selects.
    Hit FindGrip(RPoint pixel) const;

    /// The indices of the selected points, or of all when none is.
    std::vector<int> GetMarkedPointsOrAll() const;
    /// Those that a menu at the pixel is about.
    std::vector<int> GetPointsAt(RPoint pixel) const;

    bool DeletePointAt(RPoint pixel);
    /// Takes the curvature or the smoothing at the pixel back.
    bool ResetHandleAt(RPoint pixel);
    /// False beside the smoothing bars.
    bool StepSmoothingAt(RPoint pixel, int steps);
    /// Tells whether a point went.
    bool ErasePointsAt(int column, int previousColumn);
    /// Gives the number of the new point, or none when there is no room. The neighbour before it (negative
    /// `direction`) or behind it (positive) goes if it lies on a straight line.
    std::optional<uint32_t> InsertPointAt(RPoint pixel, int direction = 0);
    void DrawAt(RPoint pixel, int previousColumn);

    RControlPointList& list;
    const Axis x, y;
    int minimumPoints = 0, maximumPoints = RControlPointList::kMostPoints;

private:
    bool IsLocked(int index) const { return list.points[index].flags & RGraphPoint::Excluded; }
    bool IsInSelection(int index) const;
    int FindPlaceFor(double position) const;
    void DropIfOnLine(int index, int otherEnd, RPoint pixel);

    mutable std::optional<REnvelopeComputer> curve;
};
