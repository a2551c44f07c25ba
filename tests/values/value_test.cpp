/*
 * Exercises the value objects that stand between a variable and a control, a text or an XML
 * attribute. A value either edits a variable of its owner, keeps a number of its own, or looks its
 * target up through a function. Gestures, positions and texts all end in that one number, which is
 * limited to the range, and the setters report whether it changed. The tests go through these ways
 * in, then through storage, number formats, descriptions and text convertors.
 */
#include <gtest/gtest.h>

#include <memory>

#include "comma_locale.h"
#include "core/atomic_value.h"
#include "values/effect_enums.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {
enum class Mode { A, B, C, D, E };
const RNameTable& modeNames = kRangeModes;

// "All" comes first, so the index of each later name equals its channel number.
RArray<RString> Channels() {
    RArray<RString> names{"All"};
    for (int i = 1; i <= 16; i++) names.Append(RString::FromInteger(i));
    return names;
}
}  // namespace

TEST(Value, EditsTheVariableOfItsOwner) {
    double depth = 1.5;
    RValuePercents value(depth, 0, 1);
    // The constructor already limits the variable, from 1.5 to 1.
    EXPECT_EQ(depth, 1);
    EXPECT_TRUE(value.SetFromText("40%"));
    EXPECT_EQ(depth, 0.4);
    // The value holds no copy, so a change made behind its back shows up in the next text.
    depth = 0.25;
    EXPECT_EQ(value.GetText(), "25.0%");
    EXPECT_EQ(value.GetContentAt(0.5), "50.0%");
    // The shown text has only three digits. Applying it literally would turn 1/3 into 0.333, so a
    // text equal to the shown one must leave the variable alone.
    depth = 1.0 / 3;
    value.SetFromText("33.3%");
    EXPECT_EQ(depth, 1.0 / 3) << "a text confirmed as it was shown";

    RAtomicValue<double> shared = 0.5;
    // A temporary value is enough, since the result lives in the shared variable.
    EXPECT_TRUE(RValuePercents(shared, 0, 1).SetFromText("20%"));
    EXPECT_EQ(shared, 0.2);

    Mode mode = Mode::C;
    RValueEnum choice(mode, modeNames);
    choice.StepBy(1);
    EXPECT_EQ(mode, Mode::D);
}

// One row for each kind: what a gesture does, and whether it reports a change.
TEST(Value, MovesWithinItsRange) {
    // Moving the parameter makes the value keep its own number. Passed as a plain variable it
    // would be bound by reference and dangle once the lambda returns.
    const auto number = [](double start, double low, double high) {
        return std::make_unique<RValueNumber<double>>(std::move(start), low, high);
    };
    const auto whole = [](int start, int low, int high) {
        return std::make_unique<RValueNumber<int>>(std::move(start), low, high);
    };
    // Positions run along the scale: halfway is 0.5 squared, or 25 of 100, and 6.25 with the
    // fourth power. Steps move the position as well: 25 lies at 0.5, and 100 steps of a thousandth
    // lead to 0.6, which is 36.
    const auto scaled = [&](double start, RScale scale) {
        auto value = number(start, 0, 100);
        value->scale = scale;
        return value;
    };
    // Equal distances are equal ratios: halfway from 20 to 20000 is 20 times the root of 1000, or
    // 632 Hz.
    const auto frequency = [](double start) {
        return std::make_unique<RValueFrequency>(std::move(start), 20, 20000);
    };
    // Typed numbers go to the nearest multiple of 0.25: 3.13 is 12.52 steps, which rounds to 13
    // and gives 3.25.
    const auto stepped = [](double start) {
        return std::make_unique<RValueStepDouble>(std::move(start), 0, 10, 0.25);
    };
    // Five names give the indices 0 to 4, so position 0.3 is 1.2 and rounds to 1.
    const auto mode = [](int start) { return std::make_unique<RValueEnum>(std::move(start), modeNames); };
    // Seventeen names give the indices 0 to 16, so position 0.5 is channel 8 and three steps up
    // from 15 stop at 16.
    const auto channel = [](int start) { return std::make_unique<RValueList>(std::move(start), Channels()); };
    // One step of a real number is a thousandth of its range, so 8 steps from 0.5 give 0.508.
    // Increment doubles with its second argument, 3 giving 8 steps, but does not pass a hundredth
    // of the range. Whole numbers move by at least 1 on a step, and 1 of 5000 moves them by 5. An
    // unknown text selects the first mode, but leaves a list as it is.
    const struct {
        const char* what;
        std::unique_ptr<RValue> value;
        bool (*change)(RValue&);
        bool changed;
        const char* text;
    } cases[] = {
        {"real step", number(0.5, 0, 1), [](RValue& v) { return v.StepBy(8); }, true, "0.5080"},
        {"real increment", number(0, 0, 1), [](RValue& v) { return v.Increment(1, 3); }, true, "0.0080"},
        {"largest increment", number(0, 0, 1), [](RValue& v) { return v.Increment(1, 5); }, true, "0.0100"},
        {"step at the end", number(1, 0, 1), [](RValue& v) { return v.StepBy(1); }, false, "1.0000"},
        {"slow whole steps", whole(5, 0, 100), [](RValue& v) { return v.StepBy(-7); }, true, "4"},
        {"fast whole steps", whole(5, 0, 100), [](RValue& v) { return v.StepBy(8); }, true, "7"},
        {"no whole step", whole(5, 0, 100), [](RValue& v) { return v.Increment(1, -1); }, false, "5"},
        {"large range", whole(0, 0, 5000), [](RValue& v) { return v.StepBy(1); }, true, "5"},
        {"whole position", whole(0, 0, 10), [](RValue& v) { return v.SetNormalized(0.26); }, true, "3"},
        {"position beyond", whole(0, 0, 10), [](RValue& v) { return v.SetNormalized(1.7); }, true, "10"},
        {"whole index", whole(10, 10, 20), [](RValue& v) { return v.SetIndex(4); }, true, "14"},
        {"square", scaled(0, RScale::Square), [](RValue& v) { return v.SetNormalized(0.5); }, true,
         "25.0000"},
        {"square step", scaled(25, RScale::Square), [](RValue& v) { return v.StepBy(100); }, true, "36.0000"},
        {"fourth power", scaled(0, RScale::FourthPower), [](RValue& v) { return v.SetNormalized(0.5); }, true,
         "6.2500"},
        {"frequency", frequency(20), [](RValue& v) { return v.SetNormalized(0.5); }, true, "632 Hz"},
        {"frequency step", frequency(20), [](RValue& v) { return v.StepBy(500); }, true, "632 Hz"},
        {"grid", stepped(0), [](RValue& v) { return v.SetFromText("3.13"); }, true, "3.2500"},
        {"grid step", stepped(3), [](RValue& v) { return v.StepBy(1); }, true, "3.2500"},
        {"mode", mode(0), [](RValue& v) { return v.SetNormalized(0.3); }, true, "Full range"},
        {"mode beyond", mode(4), [](RValue& v) { return v.StepBy(1); }, false, "Interval"},
        {"unknown mode", mode(4), [](RValue& v) { return v.SetFromText("?"); }, true, "Up and down"},
        {"channel", channel(15), [](RValue& v) { return v.StepBy(3); }, true, "16"},
        {"channel position", channel(0), [](RValue& v) { return v.SetNormalized(0.5); }, true, "8"},
        {"unknown channel", channel(3), [](RValue& v) { return v.SetFromText("?"); }, false, "3"},
        {"too high channel", channel(20), [](RValue& v) { return v.SetFromText("ALL"); }, true, "All"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.change(*c.value), c.changed) << c.what;
        EXPECT_EQ(c.value->GetText().ToUTF8(), c.text) << c.what;
        const double position = c.value->GetNormalized();
        // Going back to the position just reported must not shift the value, nor may its own text
        // count as a change.
        c.value->SetNormalized(position);
        EXPECT_EQ(c.value->GetText(), c.text) << c.what << " at position " << position;
        EXPECT_FALSE(c.value->SetFromText(c.text)) << c.what;
    }
}

TEST(Value, HasAPositionWithoutARange) {
    // With a single possible value there is no width to divide by. Lists and numbers then answer
    // 0, frequencies 1.
    EXPECT_EQ(RValueList(0, {"only"}).GetNormalized(), 0);
    EXPECT_EQ(RValueList(0, {}).GetText(), "");
    EXPECT_EQ(RValueNumber<double>(5, 5, 5).GetNormalized(), 0);
    EXPECT_EQ(RValueFrequency(50, 50, 50).GetNormalized(), 1);
}

TEST(Value, IsStoredAsAnAttribute) {
    // Held until the test ends, so saving and loading both happen while it exists, and the stored
    // numbers must still have a decimal point.
    const CommaLocale host;
    double real = 0.5;
    float small = 0.5;
    int whole = -7, mode = 1, channel = 0;
    RValueNumber<double> realValue(real, 0, 1);
    RValueNumber<float> smallValue(small, 0, 1);
    RValueNumber<int> wholeValue(whole, -10, 10);
    RValueEnum modeValue(mode, modeNames);
    RValueList channelValue(channel, Channels());
    // Loading does not apply the range: "1e3" gives 1000 although the maximum is 1. An unreadable
    // text sets real numbers to 0 and a mode to its first name, while whole numbers and lists keep
    // what was loaded before, so the order of the loads below matters.
    const struct {
        RValue& value;
        const char* stored;
        const char* other;      // another stored text
        const char* otherRead;  // and what it gives
        const char* damaged;    // what an unreadable text leaves after that
    } cases[] = {
        {realValue, "0.5", "1e3", "1000.0000", "0.0000"},
        {smallValue, "0.500000", "0.25", "0.2500", "0.0000"},
        {wholeValue, "-7", "3", "3", "3"},
        {modeValue, "Full range", "UP ONLY", "Up only", "Up and down"},
        {channelValue, "All", "12", "12", "12"},
    };
    for (const auto& c : cases) {
        RXmlItem item("settings");
        c.value.storageName = "x";
        c.value.SaveToXml(item);
        EXPECT_EQ(item.GetAttribute("x"), c.stored);
        // Taken before anything is loaded, so it is the text of the value given at construction.
        const RString text = c.value.FormatValue();
        item.SetAttribute("x", c.other);
        c.value.LoadFromXml(item);
        EXPECT_EQ(c.value.FormatValue(), c.otherRead);
        item.SetAttribute("x", "?");
        c.value.LoadFromXml(item);
        EXPECT_EQ(c.value.FormatValue(), c.damaged);
        // An item without the attribute brings the default back instead of keeping the last value.
        c.value.LoadFromXml(RXmlItem());
        EXPECT_EQ(c.value.FormatValue(), text) << "the default";
    }
}

// The text behind the number may be left out, as in "12" for "{0;.2} dB", but the text before it
// may not: "4" does not fit "Part {0}". A refused text leaves the starting value 1. A decimal
// comma is accepted even without a digit before it.
TEST(Value, ReadsItsOwnFormat) {
    const struct {
        const char *format, *text;
        bool read;
        double value;
    } cases[] = {
        {"{0;.2} dB", "12.50 dB", true, 12.5}, {"{0;.2} dB", "12", true, 12},
        {"{+0.2} dB", "+3.25 dB", true, 3.25}, {"Part {0}", "Part 4", true, 4},
        {"Part {0}", "4", false, 1},           {"{0}", "", false, 1},
        {"{+0.2} dB", "+1,5 dB", true, 1.5},   {"{0}", ",5", true, 0.5},
    };
    for (const auto& c : cases) {
        RValueNumber<double> real(1, 0, 100);
        real.format = c.format;
        EXPECT_EQ(real.SetFromText(c.text), c.read) << c.text;
        EXPECT_EQ(real.ToString().ToDouble(), c.value) << c.text;
    }
    RValueNumber<int> shift(0, -10, 10);
    shift.format = "{+0}";
    shift.SetFromText("+5");
    EXPECT_EQ(shift.GetText(), "+5");
    EXPECT_FALSE(shift.SetFromText("five"));
    // Decides which characters may be typed: no point in a whole number, a comma in a real one,
    // and a k for kHz in a frequency.
    EXPECT_FALSE(shift.GetValueType().Accept(u'.'));
    EXPECT_TRUE(RValueNumber<double>(0, 0, 1).GetValueType().Accept(u','));
    EXPECT_TRUE(RValueFrequency(20, 20, 20000).GetValueType().Accept(u'k'));
}

TEST(Value, IsDescribedByAnElement) {
    RXmlItem item("value");
    for (const auto& [name, value] : {std::pair("id", "Depth"),
                                      {"min", "0"},
                                      {"max", "10"},
                                      {"value", "3"},
                                      {"inc", "50"},
                                      {"format", "{0}x"}})
        item.SetAttribute(name, value);
    // The range given here is replaced by the 0 to 10 of the element.
    RValueNumber<int> number(0, 0, 100);
    number.ReadDescription(item);
    EXPECT_EQ(number.storageName, "Depth");
    EXPECT_EQ(number.GetText(), "3x");
    EXPECT_EQ(number.maximumStep, 50);
    // With an increment of 50 a single step from 3 passes the maximum and stops at 10.
    number.StepBy(1);
    EXPECT_EQ(number.GetText(), "10x");
    // Without a "default" attribute, "value" serves as the default too.
    number.SetDefault();
    EXPECT_EQ(number.GetText(), "3x");

    // The item keeps its other attributes. An enum reads both of these as names.
    item.SetAttribute("default", "Interval");
    item.SetAttribute("value", "Up only");
    RValueEnum mode(0, modeNames);
    mode.ReadDescription(item);
    EXPECT_EQ(mode.GetText(), "Up only");
    mode.SetDefault();
    EXPECT_EQ(mode.GetText(), "Interval");
}

TEST(Value, SpeaksThroughItsConvertor) {
    double gain = 0.5;
    RValueNumber<double> value(gain, 0, 1);
    // Works in both directions: an empty text asks for what to show, while any other text is to be
    // applied to the variable.
    value.textConvertor = [&](const RString& text) -> RString {
        if (text.IsEmpty()) return gain > 0.4 ? "loud" : "quiet";
        gain = text == "loud" ? 7 : 0;
        return {};
    };
    EXPECT_EQ(value.GetText(), "loud");
    // Formats the number itself and passes the convertor by.
    EXPECT_EQ(value.FormatValue(), "0.5000");
    EXPECT_TRUE(value.SetFromText("quiet"));
    EXPECT_EQ(value.GetText(), "quiet");
    value.SetFromText("loud");
    // The convertor wrote 7 straight into the variable, and the range 0 to 1 is applied after it
    // returns.
    EXPECT_EQ(gain, 1) << "limited after the convertor";
}

TEST(Value, FindsItsItemAnewAndKnowsWhenItIsGone) {
    struct Target {
        float depth;
    };
    std::vector<Target> targets{{0.1f}, {0.123f}};
    // The function is asked for the target again on access, and a null pointer means that there is
    // none.
    RValueStepPercents depth({[&] { return targets.size() > 1 ? &targets[1] : nullptr; }, &Target::depth}, 0,
                             1);
    EXPECT_EQ(targets[1].depth, 0.123f) << "showing it does not put it on the grid";

    // Replaces the storage of the vector, so an address remembered from before would dangle. From
    // 0.5, 25 steps of one percent give 0.75.
    targets = std::vector<Target>(50, {0.5f});
    depth.StepBy(25);
    EXPECT_EQ(targets[1].depth, 0.75f);
    EXPECT_TRUE(depth.IsPresent());

    targets = {{0.5f}};
    EXPECT_FALSE(depth.IsPresent());
    // Without a target the call must do nothing, least of all write to the entry that is left.
    depth.SetNormalized(1);
    EXPECT_EQ(targets[0].depth, 0.5f);
}
