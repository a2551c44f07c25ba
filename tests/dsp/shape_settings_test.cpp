/*
 * Stores shape settings as XML, loads them into a fresh object and compares the two, then loads
 * older, extreme and damaged items. The mode decides which keys are written and read, so both
 * modes are tried. Small values travel as attributes and sub-items, while whole tables are packed
 * as compressed hexadecimal text whose size in bytes matters.
 */
#include "dsp/shapes/shape_settings.h"

#include <gtest/gtest.h>

#include <cmath>

#include "dsp/shapes/signal_generator.h"
#include "xml/xml_binary.h"

namespace {

TEST(ShapeSettings, ComeBackFromXml) {
    RShapeSettings a;
    a.shape = 7.5;
    a.smoothness = 0.25;
    a.envelopeDepth = 0.125;
    a.envelope.points[1].y = 0.5;
    a.steps.count = 5;
    a.steps.depth = 0.75;
    a.steps.baseLowest = false;
    // The last of the five steps in use, with a value that must come back as exactly the same
    // float.
    a.steps.levels[4] = 0.333333f;
    a.steps.types[3] = 36;
    a.custom.inUse = true;
    a.custom.depth = 0.5;
    a.custom.shape[8191] = -1 / 3.f;
    a.operations = {0.1, -0.2, 0.3, -0.4, {0, 0.5}, {0, 0, 0.25}, true, false};
    a.transform.points.Last().y = 0.5;
    RXmlItem item("shape");
    // Storing into an item that is already filled must replace its contents; appended envelope
    // points would break the count of 4 checked below.
    for (int twice = 0; twice < 2; ++twice) a.Store(item);

    RShapeSettings b;
    b.Load(item);
    EXPECT_EQ(std::tuple(b.mode, b.shape, b.smoothness, b.envelopeDepth), std::tuple(0, 7.5, 0.25, 0.125));
    ASSERT_EQ(b.envelope.points.Count(), 4);
    EXPECT_EQ(b.envelope.points[1].y, 0.5);
    EXPECT_EQ(std::tuple(b.steps.count, b.steps.depth, b.steps.baseLowest, b.steps.levels, b.steps.types),
              std::tuple(a.steps.count, a.steps.depth, a.steps.baseLowest, a.steps.levels, a.steps.types));
    EXPECT_EQ(std::tuple(b.custom.inUse, b.custom.depth, b.custom.shape),
              std::tuple(true, 0.5, a.custom.shape));
    EXPECT_EQ(std::tuple(b.operations.phase, b.operations.skew, b.operations.fullSkew, b.operations.halve),
              std::tuple(0.1, -0.2, 0.3, -0.4));
    EXPECT_EQ(std::tuple(b.operations.harmonics, b.operations.harmonicPhases, b.operations.transformEnable,
                         b.operations.amplitudeTransformEnable),
              std::tuple(a.operations.harmonics, a.operations.harmonicPhases, true, false));
    EXPECT_EQ(b.transform.points.Last().y, 0.5);

    // The other mode stores other keys and leaves these settings alone.
    a.mode = RShapeSettings::Harmonics;
    // One less than the four magnitudes set next, so the fourth is not kept and reads back as
    // zero.
    a.harmonics.count = 3;
    a.harmonics.magnitudes = {0.1f, 0.2f, 0.3f, 0.4f};
    a.harmonics.phases[2] = 0.75f;
    a.harmonics.slope = -0.125;
    // Too large for a signed 64-bit integer and too long for the 53 bits of a double, so a detour
    // through either would change it.
    a.harmonics.seed = 0xFEDCBA9876543210;
    a.harmonics.sampleFilePath = "C:\\\\Loop.wav";
    a.harmonics.clean = 0.5;
    a.Store(item);
    // The sub-items of the normal mode, stored in the same item before, have to be gone.
    EXPECT_EQ(item.GetSubItems().Count(), 1);
    b.Load(item);
    EXPECT_EQ(b.mode, RShapeSettings::Harmonics);
    // Still the value from the first load, as loading harmonics does not reset the normal
    // settings.
    EXPECT_EQ(b.shape, 7.5);
    EXPECT_EQ(std::tuple(b.harmonics.count, b.harmonics.slope, b.harmonics.seed, b.harmonics.sampleFilePath,
                         b.harmonics.clean, b.harmonics.phases[2]),
              std::tuple(3, -0.125, a.harmonics.seed, a.harmonics.sampleFilePath, 0.5, 0.75f));
    EXPECT_EQ(b.harmonics.magnitudes, (RHarmonics::Levels{0.1f, 0.2f, 0.3f}));
}

TEST(ShapeSettings, ReadTheOlderLists) {
    RXmlItem item("shape");
    item.SetAttribute("Mode", "harmonics");
    RXmlItem& harmonics = item.AddSubItem("Harmonics");
    harmonics.SetAttribute("Count", 2);
    harmonics.SetAttribute("X0", 0.5);
    // A list entry may be an attribute of the list, like X0, or a sub-item with a value, like Y1.
    // X gives magnitudes and Y phases, with indices counted from 0.
    harmonics.AddSubItem("Y1").SetAttribute("value", 0.25);
    RShapeSettings settings;
    settings.Load(item);
    EXPECT_EQ(settings.harmonics.magnitudes[0], 0.5f);
    EXPECT_EQ(settings.harmonics.phases[1], 0.25f);
}

TEST(ShapeSettings, SurviveAnyFile) {
    const std::vector<float> wild(8192, NAN);
    // Beyond the range of a float, beyond 32 bits, negative, not a number and empty: each one goes
    // into every numeric key below.
    for (const char* value : {"1e300", "-1e300", "99999999999999", "-5", "nan", ""}) {
        for (const char* mode : {"Normal", "Harmonics"}) {
            RXmlItem item("shape");
            item.SetAttribute("Mode", mode);
            for (const char* key : {"value", "Smoothness", "EnvelopeDepth"}) item.SetAttribute(key, value);
            RXmlItem& steps = item.AddSubItem("Step");
            for (const char* key : {"StepItemCount", "StepDepth", "Item0", "Types0"})
                steps.SetAttribute(key, value);
            RXmlItem& operations = item.AddSubItem("Operations");
            for (const char* key : {"Phase", "Skew", "FullSkew", "Halve", "Harmonic2", "HarmonicPhase2"})
                operations.SetAttribute(key, value);
            RXmlItem& custom = item.AddSubItem("CustomSample");
            // A valid depth, so that the table of NaN takes part in the shape instead of being
            // mixed in at nothing.
            custom.SetAttribute("Depth", 0.5);
            // 32768 bytes are the 8192 floats of a whole table.
            BinaryToCompressedHexString(custom, wild.data(), 32768, true);
            RXmlItem& harmonics = item.AddSubItem("Harmonics");
            harmonics.SetAttribute("Count", value);
            for (const char* key : {"Magnitudes", "Phases"})
                BinaryToCompressedHexString(harmonics.AddSubItem(key), wild.data(), 1024, true);
            RSignalGenerator generator;
            // The shape is checked as Load leaves it, with no Update in between.
            generator.Load(item);
            for (float sample : generator.GetShape())
                ASSERT_TRUE(std::isfinite(sample)) << mode << ' ' << value;
        }
    }
}

TEST(ShapeSettings, ADamagedSampleChangesNoTable) {
    RShapeSettings settings;
    settings.custom.shape.fill(0.5f);
    RXmlItem item("shape");
    // 400 bytes are 100 floats where the table takes 8192, and Load answers such a size with an
    // exception.
    BinaryToCompressedHexString(item.AddSubItem("CustomSample"), settings.custom.shape.data(), 400, true);
    EXPECT_THROW(settings.Load(item), RException);
    EXPECT_EQ(settings.custom.shape[0], 0.5f);
}

}  // namespace
