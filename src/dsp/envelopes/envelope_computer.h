#pragma once
#include <vector>

#include "dsp/envelopes/control_points.h"
#include "dsp/envelopes/envelope_segments.h"

/// The curve through a list of control points. It is built once and then only read, from any number of places
/// at a time.
class REnvelopeComputer {
public:
    /// Takes the memory for lists of so many points, so that building them on the audio thread needs no more.
    void Reserve(int points);
    /// Builds the curve aside: an exception leaves the old one.
    void BuildItems(const RControlPointList& list);

    /// Before the first point and after the last one the curve keeps their values.
    double ValueAt(double x) const { return items[Find(x)].At(x); }
    /// Writes the curve at x, x + dx and so on.
    void ComputeBlock(float* out, double x, double dx, int count) const;
    void ComputeBlockDouble(double* out, double x, double dx, int count) const;

    /// From where on the curve stays at 0; beyond all x when it ends elsewhere.
    double GetEndZeroX() const { return endZeroX; }

    // Whether a type of points belongs to one of five groups (point_type_tables.cpp).
    static bool PointTypeTable1(int type);
    static bool PointTypeTable2(int type);
    static bool PointTypeTable3(int type);
    static bool PointTypeTable4(int type);
    static bool PointTypeTable5(int type);

private:
    static constexpr double kEndless = 1.7e308;

    struct Item {
        double end;  // where the next item takes over
        envelope::Shape shape;

        double At(double x) const;
        double SlopeLeft(double x) const { return Slope(x, x - 1e-10, x); }
        double SlopeRight(double x) const { return Slope(x, x, x + 1e-10); }
        /// Where the formula has none it is measured between two places next to x.
        double Slope(double x, double from, double to) const;
    };
    using Items = std::vector<Item>;

    int Find(double x) const;
    template <class Out>
    void Render(Out* out, double x, double dx, int count) const;

    static envelope::Shape Connect(const RGraphPoint& p, const RGraphPoint& q);
    static void ResolveConnections(const RControlPointList& list, Items& items);
    /// Returns the x from which the curve stays at 0.
    static double RoundCorners(const RControlPointList& list, Items& items);
    /// Returns where the corner ends.
    static envelope::Position RoundCorner(const RControlPointList& list, int index, Items& items);

    Items items{{kEndless, envelope::MakeConstant(0)}};
    Items spare;  // keeps the memory of the curve before the last
    double endZeroX = kEndless;
};

/// The curve's value, from the points as they are now. Whoever asks often keeps an `REnvelopeComputer`.
double ValueAt(const RControlPointList& list, double x);
