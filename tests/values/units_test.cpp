/*
 * Pins down how numbers become texts and texts become numbers again, along with the name tables
 * that turn identifiers into values. Fixed rows fix the exact wording first. A sweep over each
 * unit's range then feeds the shown text back to the reader and compares the result with the start
 * value. Further cases cover what a person may type and what cannot be read. The tests share only
 * constant units and tables, so their order does not matter.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "core/exception.h"
#include "values/effect_enums.h"
#include "values/formatters.h"
#include "values/identifiers.h"
#include "values/units.h"

// The number of decimals follows the size before rounding. So 99.99 still counts as below 100 and
// gives "100.0 Hz", while 440.4 loses its decimals. Likewise 0.3163 is -9.998 dB and becomes
// "-10.00 dB", but exactly -20 dB gets one decimal.
TEST(Units, ShowNumbersWithTheirPrecision) {
    const struct {
        const RUnit& unit;
        double value;
        const char* text;
    } cases[] = {
        {kPercentsFrom01, 0.5, "50.0%"},
        {kPercentsFrom01, 0.0099, "0.99%"},
        {kPercentsFrom01, -0.25, "-25.0%"},
        {kVolume, 0.5, "-6.02 dB"},
        {kVolume, 0.1, "-20.0 dB"},
        {kVolume, 0.3163, "-10.00 dB"},
        {kVolume, 1e-51, "silence"},
        {kFrequency, 0.000009, "0 Hz"},
        {kFrequency, 0.5, "0.5000 Hz"},
        {kFrequency, -5, "-5.00 Hz"},
        {kFrequency, 99.99, "100.0 Hz"},
        {kFrequency, 440.4, "440 Hz"},
        {kFrequency, 20000, "20.0 kHz"},
        {kFrequencyLog, 3, "1000 Hz"},
        {kMilliseconds, 0, "0 ms"},
        {kMilliseconds, 0.00005, "0.050 ms"},
        {kMilliseconds, 0.0005, "0.50 ms"},
        {kMilliseconds, 0.0099, "9.9 ms"},
        {kMilliseconds, 1.5, "1500 ms"},
        {kPan, 1e-51, "center"},
        {kPan, -0.005, "0% left"},
        {kPan, 0.29, "29% right"},
        {kNote, 60, "C5"},
        {kNote, 127, "G10"},
        {kShapeMix, 5.25, "75% Sine, 25% Harmonics"},
        {kShapeMix, 14.999, "Mess"},
        {kShapeMix, 20, "Mess"},
        {kShapeMix, -3, "Exponencial"},
        {kFilterQ, 0.8746168546108518, "0.71"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.unit.show(c.value).ToUTF8(), c.text);
    // A quarter of 360 degrees is 90.
    EXPECT_EQ(FormatDegreesFrom01(0.25), RString(u"90\u00B0 (25.0%)"));
    EXPECT_EQ(FormatDegreesFrom01(0), RString(u"0\u00B0 (0%)"));
}

// A host and the value prompt hand back what they were shown.
TEST(Units, ReadWhatTheyShow) {
    const struct {
        const char* name;
        const RUnit& unit;
        double lowest, highest;
        double shownDigits;  // how far the shown number may lie from the value, relative and absolute
        double shownStep;
    } cases[] = {
        {"percents", kPercentsFrom01, -1, 1, 0, 0.0005},
        {"degrees", kDegreesFrom01, 0, 1, 0, 0.000501},
        {"milliseconds", kMilliseconds, 0, 10, 0.05, 0.0000005},
        {"frequency", kFrequency, 0, 20000, 0.006, 0.00005},
        {"frequency log", kFrequencyLog, -2, 4.4, 0, 0.0025},
        {"volume", kVolume, 0, 4, 0.006, 0},
        {"volume root", kVolumeSqr, 0, 2, 0.003, 0},
        {"pan", kPan, -1, 1, 0, 0.01},
        {"shape", kShapeMix, 0, 15, 0, 0.005},
        {"Q", kFilterQ, 0, 1, 0, 0.0011},
    };
    // Includes both ends, as i runs from 0 to 10000.
    for (const auto& c : cases)
        for (int i = 0; i <= 10000; i++) {
            const double value = c.lowest + (c.highest - c.lowest) * i / 10000;
            const RString text = c.unit.show(value);
            const std::optional<double> read = c.unit.read(text);
            // Stops the whole test, because the comparison below dereferences the result.
            ASSERT_TRUE(read.has_value()) << c.name << " " << text.ToUTF8();
            // The relative part suits units that keep a number of digits. One decimal of a dB is
            // at most 0.05 dB off, a factor of 1.0058, hence 0.006 for the volume. At volume 0 the
            // allowance is 0, so that text must read back exactly. The last factor leaves room for
            // floating-point error at exactly half a step.
            const double allowed = std::abs(value) * c.shownDigits + c.shownStep * 1.000001;
            ASSERT_NEAR(*read, value, allowed) << c.name << " " << text.ToUTF8();
        }
    for (int note = 0; note <= 127; note++) EXPECT_EQ(kNote.read(FormatNote(note)), note);
}

TEST(Units, ReadBareNumbersAndOddTexts) {
    EXPECT_DOUBLE_EQ(*kFrequency.read("1.5 KHZ"), 1500);
    // A bare number is taken in the unit that is shown, here hertz, and 1000 is 10 to the power 3.
    // Zero and negative frequencies have no logarithm and are refused.
    EXPECT_DOUBLE_EQ(*kFrequencyLog.read("1000"), 3);
    EXPECT_FALSE(kFrequencyLog.read("0"));
    EXPECT_FALSE(kPositiveFrequency.read("0 Hz"));
    EXPECT_EQ(kFrequency.read("0 Hz"), 0);
    EXPECT_FALSE(kFrequencyLog.read("-5 Hz"));
    EXPECT_DOUBLE_EQ(*kVolume.read("0"), 1);
    EXPECT_DOUBLE_EQ(*kPan.read("-30"), -0.3);
    EXPECT_DOUBLE_EQ(*kDegreesFrom01.read("90 (13.0%)"), 0.25) << "only the degrees were edited";
    // A bare number is the value itself: shape 5 with a quarter of the next one.
    EXPECT_DOUBLE_EQ(*kShapeMix.read("5.25"), 5.25);
    EXPECT_DOUBLE_EQ(*kFilterQ.read("40"), 0);
    EXPECT_FALSE(kNote.read("x"));
    EXPECT_EQ(kNote.read("12"), 12);
    EXPECT_EQ(ReadDecimalComma("1,5 kHz"), "1.5 kHz");
    // Only a comma between digits is a decimal one; here it follows a letter and stays.
    EXPECT_EQ(ReadDecimalComma("75% Sine,25% Mess"), "75% Sine,25% Mess");
    EXPECT_EQ(ReadNumberPair("0.5,0.25"), std::pair(0.5, 0.25));
    EXPECT_EQ(ReadNumberPair("0.5;0.25"), std::pair(0.5, 0.25));
    // A missing second number reads as 0.
    EXPECT_EQ(ReadNumberPair("3"), std::pair(3.0, 0.0));
}

// Octaves count one lower here than in kNote: 440 Hz is A4, which puts note 60 at C4, where kNote
// shows C5. The cents are 1200 * log2 of the ratio, so 445 Hz is 19.6 above A4 and rounds to +20.
TEST(Formatters, NameNotesAndCurves) {
    const struct {
        double hertz;
        const char* text;
    } notes[] = {{440, "A4 (0 cents)"},  {445, "A4 (+20 cents)"},   {1000, "B5 (+21 cents)"},
                 {27.5, "A0 (0 cents)"}, {8.1758, "C-1 (0 cents)"}, {0, ""}};
    for (const auto& c : notes) EXPECT_EQ(FormatNoteWithCents(c.hertz).ToUTF8(), c.text);
    EXPECT_EQ(FormatCurveShape(0, 0.35, 0), "35%");
    // The third argument comes first in the text.
    EXPECT_EQ(FormatCurveShape(3, 0.75, 0.2), "20% x 75%");
    EXPECT_EQ(FormatCurveShape(5, 0.5, 0.5), "");
    EXPECT_EQ(FormatCurveShape(7, 0.5, 0), "16 stairs");
    EXPECT_EQ(FormatCurveShape(9, 0, 0), "1 tooth");
    EXPECT_EQ(FormatCurveShape(12, 0.5, 0.5), "");
}

TEST(Identifiers, FindNamesWithoutCase) {
    const struct {
        const RNameTable& names;
        const char* name;
        int value, count;
    } cases[] = {
        {kColorOps, "ALPHABLEND", 1, 17},
        {kAlignments, "Left,Top", 5, 11},
        {kBitmapFills, "none", 4, 5},
        {kControlTypes, "KNOB", 11, 22},
        {kStdIcons, "directoryup", 27, 53},
        {kLanguages, "nynorsk", 141, 142},
        {kCountries, "zimbabwe", 240, 241},
        {kAttackReleaseModes, "custom (Logarithmic)", 7, 8},
        {kFilterTypes, "allpass", 9, 10},
        {kHighPassSlopes, "HP 120", 10, 11},
        {kNoteControllerModes, "switch (all octaves)", 5, 6},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.names.Find(c.name, -1), c.value) << c.name;
        // The count notices entries added or lost behind the name looked up.
        EXPECT_EQ(c.names.Count(), c.count) << c.name;
    }
    EXPECT_EQ(ParseColorOp(""), 1);
    // "Left,Top" is 5 and this is 10, so the two combinations share no bit.
    EXPECT_EQ(ParseAlignment("RIGHT,bottom"), 10);
    try {
        ParseBitmapFill("Tile");
        // Reached only if nothing was thrown.
        ADD_FAILURE();
    } catch (const RException& e) {
        EXPECT_EQ(e.GetMessage(), "Invalid RBitmapFill identifier to parse (Tile).");
    }
}
