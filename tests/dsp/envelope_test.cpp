#include "dsp/envelopes/envelope_computer.h"

#include <gtest/gtest.h>

namespace {

struct Curve {
    RControlPointList list;
    REnvelopeComputer computer;

    Curve(std::initializer_list<RGraphPoint> points) {
        list.points = points;
        computer.BuildItems(list);
    }
    double At(double x) const { return computer.ValueAt(x); }
};

TEST(Envelope, EveryKindFollowsItsFormula) {
    // From (1, 2) to (3, 6): t is the part of the way, the expected value the part of the rise.
    struct Case {
        int type;
        double c, cx, t, rise;
    };
    const Case cases[] = {
        {GraphMode1, 0, 0, 0.25, 0.25},
        {GraphMode1, 1, 0, 0.25, 0.0625},
        {GraphMode1, -1, 0, 0.25, 1 - 0.5625},
        {GraphMode2, 1, 0, 0.5, 0.0625},
        {GraphMode2, -1, 0, 0.5, 1 - 0.0625},
        {GraphMode2, -0.5, 0, 0.5, 0.5 * 0.5 + 0.5 * (1 - 0.0625)},
        {GraphMode3, 0, 0, 0.3, 0.3},
        {GraphMode3, std::log(2) / 3, 0, 0.6, 0.2},  // an ellipse: exponent 2
        {GraphFree1, 1, 0, 0.5, 0.75},
        {GraphFree1, -1, 1, 0.75, 0.25},  // control point in the corner: s = 1/2
        {GraphDouble1, 1, 0, 0.25, 0.03125},
        {GraphDouble1, 1, 0, 0.75, 1 - 0.03125},
        {GraphStairs, 0.25, 0, 0.6, 0.5},
        {GraphStairs, 0.15, 0, 0.9, 0},  // one stair is none
        {GraphPulses, 0.125, 0, 0.2, 1},
        {GraphPulses, -0.125, 0, 0.7, 1},
        {GraphSaw, 0.25, 0, 0.375, 0.5},
        {GraphSaw, -0.0625, 0, 0.25, 0.75},
        {GraphTriangles, 0.1875, 0, 1 / 3.0, 1},  // the first of two peaks
        {GraphTriangles, -0.1875, 0, 0.75, 0.75},
        {GraphSines, 0.0625, 0, 0.5, 0.5},
        {GraphSines, 0.1875, 0, 1 / 3.0, 1},
    };
    for (const Case& c : cases) {
        const Curve curve{{.x = 1, .y = 2, .cx = c.cx, .c = c.c, .type = c.type}, {.x = 3, .y = 6}};
        EXPECT_NEAR((curve.At(1 + 2 * c.t) - 2) / 4, c.rise, 1e-12) << c.type << ", curvature " << c.c;
        EXPECT_EQ(curve.At(0), 2);
        EXPECT_EQ(curve.At(3), 6);
    }
}

TEST(Envelope, ConnectsSmoothlyToItsNeighbours) {
    const auto slope = [](const Curve& curve, double x) {
        return (curve.At(x + 1e-6) - curve.At(x - 1e-6)) * 5e5;
    };
    const Curve between{
        {.x = 0, .y = 0}, {.x = 1, .y = 1, .type = GraphSmooth1}, {.x = 2, .y = 1}, {.x = 3, .y = 0}};
    EXPECT_NEAR(slope(between, 1.00001), 1, 1e-3);
    EXPECT_NEAR(slope(between, 1.99999), -1, 1e-3);
    EXPECT_NEAR(between.At(1.5), 1.25, 1e-9);

    // A jump at the end of the segment before is no direction.
    for (auto [type, middle] : {std::pair(GraphStairs, 0.5), {GraphPulses, 0.5}, {GraphSaw, 1.0}}) {
        const Curve jump{
            {.x = 0, .y = 0, .c = 0.25, .type = type}, {.x = 1, .y = 1, .type = GraphSmooth1}, {.x = 2}};
        EXPECT_NEAR(jump.At(1.5), middle, 1e-6) << type;
    }
    // Nor does an upright end send the curve far off.
    for (auto type : {GraphMode3, GraphFree1}) {
        const Curve upright{{.x = 0, .y = 0, .cx = 1, .c = 0.5, .type = type},
                            {.x = 1, .y = 1, .type = GraphSmooth1},
                            {.x = 2}};
        EXPECT_NEAR(upright.At(1.5), 0.5 + 10 / 8.0, 1e-6) << type;
    }

    // Level at the ends of the list and at a low point, the mean of both directions at a peak.
    const Curve through{{.x = 0, .y = 0, .type = GraphSmooth2},
                        {.x = 1, .y = 3, .type = GraphSmooth2},
                        {.x = 2, .y = 2, .type = GraphSmooth2},
                        {.x = 3, .y = 4}};
    EXPECT_NEAR(slope(through, 0.00001), 0, 1e-3);
    EXPECT_NEAR(slope(through, 1), 1, 1e-3);
    EXPECT_NEAR(slope(through, 2), 0, 1e-3);
}

TEST(Envelope, RoundsCorners) {
    for (int kind : {0, 1}) {
        // A roof whose corner is rounded fully: from half-way up to half-way down.
        const Curve roof{
            {.x = 0, .y = 0}, {.x = 1, .y = 1, .smoothX1 = 1, .smoothingType = kind}, {.x = 2, .y = 0}};
        EXPECT_NEAR(roof.At(0.5), 0.5, 1e-9);
        EXPECT_NEAR(roof.At(1), 0.75, 1e-9);
        EXPECT_NEAR(roof.At(1.5), 0.5, 1e-9);
    }
    // Corners far along an axis of samples lose no digits.
    const double far = 1e6, step = 3e5;
    const Curve late{
        {.x = far, .y = 0}, {.x = far + step, .y = 1, .smoothX1 = 1}, {.x = far + 2 * step, .y = 0}};
    EXPECT_NEAR(late.At(far + step * 0.75), 0.75 - 0.0625, 1e-6);
}

TEST(Envelope, KnowsFromWhereItStaysAtZero) {
    const auto zeroFrom = [](double smoothing, double last) {
        const Curve curve{
            {.x = 0, .y = 0}, {.x = 1, .y = 1}, {.x = 2, .smoothX1 = smoothing}, {.x = 3, .y = last}};
        return curve.computer.GetEndZeroX();
    };
    EXPECT_EQ(zeroFrom(0, 0), 2);
    EXPECT_EQ(zeroFrom(1, 0), 2.5);
    EXPECT_GT(zeroFrom(0, 0.5), 1e300);
}

TEST(Envelope, BlocksAgreeWithSingleValues) {
    const Curve curve{{.x = 0.1, .y = -1, .c = 0.5, .type = GraphMode3},
                      {.x = 0.3, .y = 1, .smoothX1 = 0.3},
                      {.x = 0.30001, .y = 0.5, .type = GraphSines},
                      {.x = 0.55, .y = 0, .c = -0.4, .type = GraphPulses},
                      {.x = 0.9, .y = 1}};
    std::vector<float> floats(997);
    std::vector<double> doubles(997);
    const double dx = 1 / 991.0;
    curve.computer.ComputeBlock(floats.data(), 0, dx, 997);
    curve.computer.ComputeBlockDouble(doubles.data(), 0, dx, 997);
    for (int i = 0; i < 997; ++i) {
        ASSERT_NEAR(doubles[i], curve.At(i * dx), 1e-9) << i;
        ASSERT_EQ(floats[i], float(doubles[i])) << i;
    }
}

TEST(Envelope, AStepKeepsTheSampleOnItsEdge) {
    const Curve stairs{{.x = 0, .y = 0, .c = 0.25, .type = GraphStairs}, {.x = 1, .y = 1}};
    float out[9];
    stairs.computer.ComputeBlock(out, 0, 0.125, 9);
    const float expected[] = {0, 0, 0, 0.25, 0.25, 0.5, 0.5, 0.75, 1};
    for (int i = 0; i < 9; ++i) EXPECT_EQ(out[i], expected[i]) << i;
}

TEST(Envelope, BuildsFromAnyList) {
    RControlPointList list{.minY = -1, .maxY = 2};
    REnvelopeComputer computer;
    EXPECT_EQ(computer.ValueAt(0.5), 0);
    computer.BuildItems(list);
    EXPECT_EQ(computer.ValueAt(7), 0.5);
    list.points = {{.x = 0.5, .y = 0.25}};
    computer.BuildItems(list);
    EXPECT_EQ(computer.ValueAt(-7), 0.25);
    list.points = {{.type = 12}, {.x = 1}};
    EXPECT_THROW(computer.BuildItems(list), RException);
    EXPECT_EQ(computer.ValueAt(-7), 0.25);
    // A jump before a point that follows its neighbours' directions.
    list.points = {
        {.y = 0}, {.x = 0.5, .y = 0}, {.x = 0.5 + 1e-10, .y = 1, .type = GraphSmooth2}, {.x = 1, .y = 0}};
    computer.BuildItems(list);
    EXPECT_NEAR(computer.ValueAt(0.75), 0.5, 1e-6);
}

TEST(PointTypes, BelongToTheirGroups) {
    using Computer = REnvelopeComputer;
    const std::pair<bool (*)(int), std::string> tables[] = {
        {Computer::PointTypeTable1, "xxx........."}, {Computer::PointTypeTable2, "...xxxx..xx."},
        {Computer::PointTypeTable3, "xxxxx..xxx.."}, {Computer::PointTypeTable4, "............"},
        {Computer::PointTypeTable5, "xx.x.x.x.x.."},
    };
    for (const auto& [table, marks] : tables)
        for (int type = 0; type < kGraphPointTypeCount; type++)
            EXPECT_EQ(table(type), marks[type] == 'x') << marks;
}

}  // namespace
