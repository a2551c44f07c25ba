#pragma once
#include <cstdint>

#include "core/array.h"
#include "xml/xml_context.h"

/// How the curve runs from a point to the next one.
enum RGraphPointType {
    GraphMode1,    // quadratic
    GraphMode2,    // fourth order
    GraphMode3,    // exponential
    GraphFree1,    // Bezier
    GraphDouble1,  // two fourth orders, an S
    GraphSmooth1,  // continues the slopes of its neighbours
    GraphSmooth2,  // follows the directions between the points
    GraphStairs,
    GraphPulses,
    GraphSaw,
    GraphTriangles,
    GraphSines,
    kGraphPointTypeCount,
};

/// One point of a curve that the user draws.
struct RGraphPoint {
    enum Flag : uint8_t {
        XLocked = 0x01,  // does not move sideways; end points carry it
        YLocked = 0x02,
        OneSmoothing = 0x04,     // `smoothX1` counts for both sides
        SymmetricWindow = 0x08,  // the corner is rounded equally far to both sides
        Selected = 0x10,
        Excluded = 0x40,  // from editing and ordering
    };

    double x = 0;
    double y = 0;
    uint8_t flags = OneSmoothing | SymmetricWindow;
    double cx = 0;        // horizontal tension of the segment that starts here, -1 to 1
    double c = 0;         // its curvature, -1 to 1; the number of repetitions for stairs, pulses and the like
    double smoothX1 = 0;  // how much of the corner's left and right window is rounded, 0 to 1
    double smoothX2 = 0;
    int type = GraphMode2;
    int smoothingType = 0;  // 0: one bend where that is possible, 1: always a cubic
    uint32_t number = 0;    // see `RControlPointList::NumberPoints`; not stored

    bool IsLocked() const { return flags & (XLocked | YLocked); }
    /// Whether no tension that the type knows bends the segment.
    bool IsStraight() const;

    void ReadWriteXML(const RXmlContext& xml);
};

/// What the editor needs to know about a point type.
struct RGraphPointTypeInfo {
    bool usesCx;
    bool usesC;
    bool handleOnCurve;  // else at the position that the two tensions give
    const char* help;

    /// Without a curvature of its own the segment takes its slopes from its neighbourhood.
    bool IsConnecting() const { return !usesCx && !usesC; }
};
extern const RGraphPointTypeInfo kGraphPointTypeInfos[kGraphPointTypeCount];

/// A curve as the user draws it: points in the order of their x, and the area that they live in.
struct RControlPointList {
    static constexpr int kMostPoints = 8192;  // far more than anybody draws; files come from strangers

    RArray<RGraphPoint> points{};
    double minX = 0, maxX = 1;
    double minY = 0, maxY = 1;

    // Only the graph editor uses these; they are stored with the curve.
    int8_t drawingMode = 0;
    int8_t snapToGridX = 0, snapToGridY = 0;
    int overrideUnitsX = 0, overrideUnitsY = 0;
    bool rangeStored = false;

    /// Appends a point at each end of the x range that only moves up and down.
    void AddEndPoints(double first, double last);
    /// Brings the points into the ranges and into strictly increasing x, and drops what finds no room.
    void ValidatePoints();
    void SortPoints();
    /// Stretches the values over the y range.
    void NormalizeY();

    struct Window {
        double left, right;
    };
    /// The stretch around a point that its corner may take when it is rounded fully.
    Window GetSmoothingWindow(int index) const;

    /// Gives new points numbers, by which editors find them again wherever they have moved. The result is
    /// another one as soon as a point has come or gone, or the curve was loaded anew.
    uint64_t NumberPoints();
    /// The index of the point with a number, or -1.
    int FindPoint(uint32_t number) const;

    int CountSelected() const;
    void SelectAll();
    void DeselectAll();
    void DeleteSelected();

    /// Loading replaces the points, limits every value and ends with `ValidatePoints`.
    void ReadWriteXML(const RXmlContext& xml);
};
