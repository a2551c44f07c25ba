#include "dsp/envelopes/control_points.h"

#include <gtest/gtest.h>

#include "dsp/envelopes/envelope_computer.h"

namespace {

RControlPointList Reloaded(RControlPointList& list) {
    RXmlItem item("graph");
    list.ReadWriteXML(RXmlContext::Store(item));
    RControlPointList loaded{.rangeStored = list.rangeStored};
    loaded.ReadWriteXML(RXmlContext::Load(item));
    return loaded;
}

TEST(ControlPoints, ComeBackFromXml) {
    RControlPointList list{
        .minX = -2, .maxX = 3, .minY = -5, .maxY = 0.5, .drawingMode = 1, .overrideUnitsY = 7};
    list.rangeStored = true;
    list.points = {
        {.x = -1,
         .y = 0.25,
         .flags = 0,
         .cx = 0.5,
         .c = -0.25,
         .smoothX1 = 0.125,
         .smoothX2 = 0.75,
         .type = GraphSines},
        {.x = 0, .y = 0, .c = 0.5, .smoothX1 = 0.5, .smoothX2 = 0.5, .type = GraphMode3, .smoothingType = 1},
        {.x = 1 / 3.0, .y = -5, .flags = 0x1F, .c = 0.5, .type = GraphMode2},
    };
    const RControlPointList loaded = Reloaded(list);
    EXPECT_EQ(loaded.minX, -2);
    EXPECT_EQ(loaded.maxY, 0.5);
    EXPECT_EQ(loaded.drawingMode, 1);
    EXPECT_EQ(loaded.overrideUnitsY, 7);
    ASSERT_EQ(loaded.points.Count(), 3);
    for (int i = 0; i < 3; ++i) {
        const RGraphPoint &a = list.points[i], &b = loaded.points[i];
        EXPECT_NEAR(a.x, b.x, 1e-12);
        EXPECT_EQ(std::tie(a.y, a.flags, a.cx, a.c, a.smoothX1, a.smoothX2, a.type, a.smoothingType),
                  std::tie(b.y, b.flags, b.cx, b.c, b.smoothX1, b.smoothX2, b.type, b.smoothingType))
            << i;
    }
}

TEST(ControlPoints, StoreOnlyWhatIsUnusual) {
    RXmlItem item("graph");
    RControlPointList list;
    list.AddEndPoints(0, 1);
    for (int twice = 0; twice < 2; ++twice) list.ReadWriteXML(RXmlContext::Store(item));
    EXPECT_EQ(item.GetAttributes().Count(), 0);
    ASSERT_EQ(item.GetSubItems().Count(), 2);
    EXPECT_EQ(item.GetSubItems()[0]->GetAttributes().Count(), 1);
    EXPECT_EQ(item.GetSubItems()[1]->GetAttributes().Count(), 3);
    EXPECT_EQ(item.GetSubItems()[1]->GetAttribute("Flags"), "13");
}

TEST(ControlPoints, LimitsAndRepairsWhatItReads) {
    RXmlItem item("graph");
    RXmlItem& older = item.AddSubItem("Point");
    older.SetAttribute("fixed", 1);
    older.SetAttribute("x", "nan");
    older.SetAttribute("Type", "unknown");
    item.AddSubItem("Point").SetAttribute("c", 0.5);
    RXmlItem& wild = item.AddSubItem("point");
    for (const char* key : {"x", "y", "c", "cx", "SmoothX1"}) wild.SetAttribute(key, "1e300");
    wild.SetAttribute("Type", "sineS");
    RControlPointList list;
    list.ReadWriteXML(RXmlContext::Load(item));
    ASSERT_EQ(list.points.Count(), 3);
    const RGraphPoint &first = list.points[0], &last = list.points[2];
    EXPECT_EQ(first.flags, 13);
    EXPECT_EQ(first.type, GraphMode1);
    EXPECT_EQ(list.points[1].type, GraphMode3);
    EXPECT_EQ(std::tuple(last.x, last.y, last.c, last.cx, last.smoothX1, last.smoothX2, last.type),
              std::tuple(1.0, 1.0, 1.0, 1.0, 1.0, 1.0, int(GraphSines)));
}

TEST(ControlPoints, MovesMeetingPointsApart) {
    RControlPointList list;
    list.points = {{.x = 0.2}, {.x = 0.2}, {.x = 0.2}, {.x = 5, .flags = RGraphPoint::XLocked}, {.x = 1.5}};
    list.ValidatePoints();
    ASSERT_EQ(list.points.Count(), 4);  // nothing fits behind the upper end
    EXPECT_LT(list.points[1].x, 0.2);
    EXPECT_EQ(list.points[2].x, 0.2);
    EXPECT_EQ(list.points[3].x, 1);
}

TEST(ControlPoints, TellsTheCurveThroughItsPoints) {
    RControlPointList list;
    list.AddEndPoints(0, 1);
    EXPECT_DOUBLE_EQ(ValueAt(list, 0.25), 0.25);
    list.points.Insert(1, {.x = 0.5, .y = 1});
    EXPECT_DOUBLE_EQ(ValueAt(list, 0.25), 0.5);
    EXPECT_EQ(ValueAt(list, 2), 1);
}

TEST(ControlPoints, StretchesAllButTheFirstValue) {
    RControlPointList list;
    list.points = {{.y = 0}, {.y = 0.5}, {.y = 0.25}};
    list.NormalizeY();
    EXPECT_EQ(list.points[1].y, 1);
    EXPECT_EQ(list.points[2].y, 0.5);
}

TEST(ControlPoints, DeletesSelectedPointsButNoLockedOnes) {
    RControlPointList list;
    list.AddEndPoints(0, 1);
    list.points.Insert(1, {.x = 0.5});
    list.SelectAll();
    EXPECT_EQ(list.CountSelected(), 3);
    list.DeleteSelected();
    EXPECT_EQ(list.points.Count(), 2);
    list.DeselectAll();
    EXPECT_EQ(list.CountSelected(), 0);
}

}  // namespace
