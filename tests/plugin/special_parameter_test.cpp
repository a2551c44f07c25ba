/*
 * Tests the adapters that show one larger object, such as an envelope, a curve or a signal
 * generator, to the host as a row of numbered parameters. A helper takes each index through the
 * whole circle: position to text, position into the object, and text back to a position. The tests
 * then look at the object itself to see what the change did, and at callbacks or update flags to
 * see who was told. Random draws are checked on the same adapters.
 */
#include <gtest/gtest.h>

#include "core/random.h"
#include "plugin/audio_plugin.h"
#include "plugin/effects/effect_interface.h"
#include "plugin/parameters/envelope_parameters.h"
#include "plugin/parameters/signal_generator_parameters.h"

namespace {

struct Change {
    // The place within one adapter, counted from 0, not an index in the whole plug-in.
    int index;
    double position;
    const char* text;
};

/// What a host does with a parameter, and the text that it gets back, both ways.
void Check(ParameterSpecial& parameter, std::initializer_list<Change> changes) {
    for (const Change& c : changes) {
        // The text is asked for before the change, so it has to follow from the position and not
        // from what the object holds.
        EXPECT_EQ(parameter.GetParameterValueNameFrom01(c.index, c.position), c.text);
        parameter.SetParameter(c.index, c.position, false);
        EXPECT_NEAR(parameter.GetParameter(c.index), c.position, 1e-6) << c.text;
        EXPECT_EQ(parameter.GetParameterValueName(c.index), c.text);
        // The text has few digits, so the position read from it may be off by half a percent.
        EXPECT_NEAR(parameter.ParseParameterValueName(c.index, c.text), c.position, 0.005) << c.text;
    }
}

TEST(SpecialParameter, ShowsAnAdsrEnvelope) {
    RAudioPlugin plugin;
    RADSR adsr;
    ParameterADSR parameter(adsr);
    parameter.plugin = &plugin;
    parameter.name = "Envelope";
    int changes = 0;
    parameter.callbacks.push_back([&] { changes++; });
    EXPECT_EQ(parameter.count, 11);
    EXPECT_EQ(parameter.GetParameterGroup(0), "Envelope");
    // Times follow a fourth power: 0.5 gives 0.0625 of 10 seconds, or 625 ms. Shapes run from -1
    // to 1, so 0.25 becomes 2 * 0.25 - 1 = -0.5.
    Check(parameter, {{1, 0.5, "625 ms"}, {5, 0.25, "25.0%"}, {7, 0.25, "-50.0%"}});
    EXPECT_EQ(adsr.attack, 0.625);
    EXPECT_EQ(parameter.ParseParameterValueName(1, "-5"), 0) << "no root of a negative number";
    EXPECT_EQ(adsr.attackShape, -0.5);
    // One call for each of the three positions set; asking for texts and parsing them adds none.
    EXPECT_EQ(changes, 3);
    // The last of the eleven places keeps the position it is given but changes nothing in the
    // envelope, so no callback follows.
    Check(parameter, {{10, 0.25, "0.250000"}});
    EXPECT_EQ(changes, 3) << "the reserved place means nothing";

    RRandom::Seed(3);
    adsr.delay = 0.3;
    // Even an amount of 0 gives a new attack, while the delay stays as it was. The whole draw
    // makes a single callback.
    parameter.Randomize(0);
    EXPECT_EQ(adsr.delay, 0.3);
    EXPECT_NE(adsr.attack, 0.625);
    EXPECT_EQ(changes, 4);
}

TEST(SpecialParameter, MovesThePointsOfACurve) {
    RAudioPlugin plugin;
    RControlPointList list;
    list.maxX = 10;
    for (double x : {0.0, 2.0, 5.0, 10.0}) {
        RGraphPoint point;
        point.x = x;
        list.points.Append(point);
    }
    // Locks the first point horizontally and keeps its other flags.
    list.points[0].flags |= RGraphPoint::XLocked;
    ParameterEnvelope parameter(list);
    parameter.plugin = &plugin;
    EXPECT_EQ(parameter.GetParameterName(6), "Point 2 curvature");
    // Each point takes four places in a row, so 4 to 7 belong to the second. Its position of 0.3
    // means x = 3 on an axis of 10, which lies between its neighbours at 0 and 5.
    Check(parameter, {{4, 0.3, "30.0%"}, {5, 0.25, "25.0%"}, {6, 0.25, "-50.0%"}, {7, 1, "100.0%"}});

    // 0.9 would mean x = 9, beyond the third point. The point stops just short of 5, so the points
    // stay in order and no two share one x.
    parameter.SetParameter(4, 0.9, false);
    EXPECT_NEAR(list.points[1].x, 5, 1e-9);
    EXPECT_LT(list.points[1].x, 5);
    parameter.SetParameter(0, 0.1, false);
    EXPECT_EQ(list.points[0].x, 0) << "a fixed point";
    // Index 16 would be the fifth point, and the list has four. The change is ignored, and the
    // place reads as 0 with an empty text.
    parameter.SetParameter(16, 0.5, false);
    EXPECT_EQ(parameter.GetParameter(16), 0) << "a point that is not there";
    EXPECT_EQ(parameter.GetParameterValueName(16), "");
}

TEST(SpecialParameter, ShowsASignalGenerator) {
    using Part = ParameterSignalGenerator::Part;
    const struct {
        Part part;
        int count;
        const char *group, *firstName, *lastName;
        std::initializer_list<Change> changes;
    } cases[] = {
        {Part::Main,
         4,
         "Shape",
         "Shape",
         "Smoothness",
         {{0, 0.5, "50% More harmonics, 50% Disharmonics"}, {0, 1, "Mess"}, {1, 0.25, "25.0%"}}},
        {Part::StepLevels, 32, "Shape - Step sequencer", "Value 1", "Value 32", {{31, 0.25, "-50.0%"}}},
        {Part::StepTypes, 32, "Shape - Step sequencer", "Shape 1", "Shape 32", {{0, 19 / 37.0, "Sine saw"}}},
        {Part::Transformations, 4, "Shape - Transformations", "Phase", "Halve", {{3, 0.75, "50.0%"}}},
        {Part::ShapeHarmonics,
         14,
         "Shape - Shape harmonics",
         "Level 1",
         "Phase 7",
         {{0, 0.25, "-50.0%"}, {1, 0.25, "25.0%"}}},
        {Part::Harmonics,
         138,
         "Shape",
         "Generator - Harmonicity",
         "Harmonics - Phase 64",
         {{0, 0.25, "-50.0%"}, {137, 0.5, "50.0%"}}},
    };
    RAudioPlugin plugin;
    for (const auto& c : cases) {
        RSignalGenerator generator;
        ParameterSignalGenerator parameter(generator, c.part);
        parameter.plugin = &plugin;
        // The group names begin with this name; most parts add their own title after a dash.
        parameter.name = "Shape";
        EXPECT_EQ(parameter.count, c.count);
        EXPECT_EQ(parameter.GetParameterGroup(0), c.group);
        EXPECT_EQ(parameter.GetParameterName(0), c.firstName);
        EXPECT_EQ(parameter.GetParameterName(c.count - 1), c.lastName);
        // A new generator may still have an update pending. Doing it here means that the true
        // expected below comes from the changes made in between.
        generator.UpdateIfNeeded();
        Check(parameter, c.changes);
        EXPECT_TRUE(generator.UpdateIfNeeded());
    }
}

TEST(SpecialParameter, KeepsStepTypesWithinTheirTable) {
    RAudioPlugin plugin;
    RSignalGenerator generator;
    ParameterSignalGenerator parameter(generator, ParameterSignalGenerator::StepTypes);
    parameter.plugin = &plugin;
    // There are 37 types, and a position is multiplied by 37 to find one. A position of 1 would
    // give 37, one past the end, so it is held at 36.
    parameter.SetParameter(0, 1, false);
    EXPECT_EQ(generator.settings.steps.types[0], 36);
    // A bare number is taken as the type itself and answered with the position where that type
    // begins.
    EXPECT_EQ(parameter.ParseParameterValueName(0, "19"), 19 / 37.0);
}

TEST(SpecialParameter, DrawsShapesByChance) {
    struct Effect : RPlugin {
        void ParameterChanged(int index) override { changed = index; }
        // Starts at 0, so that the -1 expected below shows that the effect was called. No position
        // was given to this parameter, and the effect is told -1.
        int changed = 0;
    } effect;
    RAudioPlugin plugin;
    RSignalGenerator generator;
    ParameterSignalGenerator parameter(generator, ParameterSignalGenerator::Main);
    parameter.plugin = &plugin;
    parameter.effect = &effect;
    const RShape before = generator.GetShape();
    generator.settings.steps.depth = 0.3;
    parameter.Randomize(0);
    EXPECT_EQ(generator.settings.shape, 5);
    EXPECT_EQ(generator.settings.steps.depth, 0.3);
    EXPECT_EQ(effect.changed, -1);
    // At 0 the shape and the step depth were kept; at full amount another shape has to appear.
    parameter.Randomize(1);
    EXPECT_NE(generator.settings.shape, 5);
    EXPECT_NE(generator.GetShape(), before);
}

}  // namespace
