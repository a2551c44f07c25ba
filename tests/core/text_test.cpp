/*
 * Tests the text layer: strings, number conversion, formatting and scanning, along with colors,
 * character filters and the array and list containers. Most tests are tables or short calls that
 * pin down edge cases such as positions out of range, damaged UTF-8 or numbers that do not fit.
 * Formatting and scanning use the same numbered fields in braces.
 */
#include <gtest/gtest.h>

#include <cfloat>

#include "comma_locale.h"
#include "core/array.h"
#include "core/char_filter.h"
#include "core/color.h"
#include "core/string_scan.h"

TEST(String, CopiesShareUntilOneChanges) {
    RString first = RString::FromNarrow("text"), second = first;
    second += "!";
    EXPECT_EQ(first, "text");
    EXPECT_EQ(second, "text!");
    // Appending a string to itself has to read the old text while the target grows.
    second += second;
    EXPECT_EQ(second, "text!text!");
    // A byte above 127 in a narrow literal is taken as Latin-1, so 0xE9 becomes U+00E9.
    EXPECT_EQ(RString("\xE9")[0], u'\u00E9');
}

TEST(String, EditsAtTheEdges) {
    RString text = "abcd";
    // Mid cuts a length that is too long, but a start outside the text gives an empty string.
    // Delete likewise cuts the length and ignores a negative start.
    EXPECT_EQ(text.Mid(2, 100), "cd");
    EXPECT_EQ(text.Mid(-1, 1), "");
    EXPECT_EQ(text.Mid(5, 1), "");
    text.Delete(1, 100);
    text.Delete(-1, 1);
    EXPECT_EQ(text, "a");
    RString replaced = "aXa";
    // The result counts the replaced characters. Inserted text is not searched again, or replacing
    // a by "aa" would never end.
    EXPECT_EQ(replaced.ReplaceChar(u'a', "aa"), 2);
    EXPECT_EQ(replaced, "aaXaa");
    RString padded = " \t two words\r\n";
    padded.Trim();
    EXPECT_EQ(padded, "two words");
}

TEST(String, ComparesWithoutCaseAndAccents) {
    EXPECT_EQ(RString(u"R\u00E9sum\u00E9").CompareNoCase("resume"), 0);
    EXPECT_EQ(RString("\xC9").CompareNoCase(u"\u00E9"), 0);
    EXPECT_LT(RString("abc").CompareNoCase("ABD"), 0);
    EXPECT_GT(RString("abc").CompareNoCase("ab"), 0);
    // Only three characters are compared, so the differing X and y do not matter.
    EXPECT_EQ(RString::CompareNoCase("abcX", 0, "ABCy", 0, 3), 0);
    // The accent is ignored but case is not: 'e' is 101 and 'E' is 69, which leaves 32.
    EXPECT_EQ(RString(u"\u00E9").CompareNoAccent("E"), 32);
}

TEST(String, Splits) {
    const auto pieces = [](const RString& text, auto separator) {
        RArray<RString> out;
        text.Split(separator, out);
        RString joined;
        for (const RString& piece : out) joined += "[" + piece + "]";
        return joined;
    };
    // A character as separator skips empty pieces at the front, while a string as separator keeps
    // them and matches without regard to case. Both keep empty pieces in the middle and drop the
    // one after a final separator.
    EXPECT_EQ(pieces(",,a,,b,", u','), "[a][][b]");
    EXPECT_EQ(pieces(",,,", u','), "");
    EXPECT_EQ(pieces("x AND y", RString("and")), "[x ][ y]");
    EXPECT_EQ(pieces("-a--b-", RString("-")), "[][a][][b]");
}

TEST(String, ScoresMatchingWords) {
    // The same words in another order count as a full match.
    EXPECT_EQ(RString::GetWordMatchScore("Band 2 Gain", "Gain Band 2"), INT_MAX);
    EXPECT_EQ(RString::GetWordMatchScore("Filter Cutoff", "filter cutoff resonance"), 5);
}

TEST(String, RoundTripsUTF8AndToleratesDamage) {
    const RString text = RString::FromUTF8("A\xC3\xA9\xF0\x9F\x98\x80");
    EXPECT_EQ(text, u"A\u00E9\xD83D\xDE00");
    EXPECT_EQ(text.ToUTF8(), "A\xC3\xA9\xF0\x9F\x98\x80");
    // Damage neither throws nor stops the conversion, and the intact B is kept. The literals are
    // split because a hex escape would otherwise swallow the letters after it.
    EXPECT_EQ(RString::FromUTF8("\xC3"
                                "A\x80"
                                "B"),
              u"\x01"
              u"B");
}

TEST(Numbers, KeepTheirFormUnderACommaLocale) {
    struct Case {
        double value;
        int precision;
        const char* text;
    } cases[] = {{0.5, 2, "0.50"},
                 {3, 0, "3"},
                 {0.1, 12, "0.1"},
                 {1e-5, 12, "1e-005"},
                 {1e15, 12, "1e+015"},
                 {1.0 / 3, 12, "0.333333333333"},
                 {123456789.5, 12, "123456789.5"}};
    // Stays alive for the whole loop, so writing and reading back both happen under this locale.
    const CommaLocale host;
    for (const Case& c : cases) {
        EXPECT_EQ(RString::FromDouble(c.value, c.precision), c.text);
        // The tolerance is relative because twelve digits cannot hold 1/3 exactly.
        EXPECT_NEAR(RString(c.text).ToDouble(), c.value, c.value * 1e-11);
    }
}

TEST(Numbers, ReadTheLongestNumberAtTheFront) {
    EXPECT_EQ(RString(" 1.5 kHz").ToDouble(), 1.5);
    EXPECT_EQ(RString("no number").ToDouble(), 0);
    // Words for special values and numbers too large for a double give no value at all, while one
    // too small becomes 0.
    for (const char* refused : {"nan", "-inf", "1e999"})
        EXPECT_FALSE(RString(refused).ParseDouble()) << refused;
    EXPECT_EQ(RString("1e-999").ParseDouble(), 0);
    // Hexadecimal is not read here, so the number ends after the first 0.
    EXPECT_EQ(RString("0x10").ToDouble(), 0);
    int used = 0;
    EXPECT_EQ(RString("-12abc").ToInteger(10, &used), -12);
    // The sign is counted among the characters used.
    EXPECT_EQ(used, 3);
    // The width applies to the digits alone, so the minus comes on top of the three.
    EXPECT_EQ(RString::FromInteger(-5, 10, 3, u'0'), "-005");
    // The smallest value has no positive counterpart in 64 bits, so it cannot simply be negated
    // and printed.
    EXPECT_EQ(RString::FromInteger(INT64_MIN), "-9223372036854775808");
}

TEST(Format, PlacesArgumentsByNumber) {
    EXPECT_EQ(RString(RStringFormat("{1} {0}{2}") << "A"
                                                  << "B"
                                                  << "C"),
              "B AC");
    // An argument may be used more than once, and the 2 fills only its own field.
    EXPECT_EQ(RString(RStringFormat("{0}{0} {1}{0}") << "A" << 2), "AA 2A");
    EXPECT_EQ(RString(RStringFormat("{{{0}}}") << 7), "{7}");
    EXPECT_EQ(RString(RStringFormat("{0:04}-{1:02}") << 2026 << 7), "2026-07");
    // The digits after the dot set the decimals, and the plus makes the sign of a positive number
    // appear.
    EXPECT_EQ(RString(RStringFormat("{0;.2} dB {1;+.02}") << 3.14159 << 1.5), "3.14 dB +1.50");
    EXPECT_EQ(RString(RStringFormat("{0x;02}") << 18u), "12");
    // A field without an argument becomes empty, whereas an unclosed field already throws in the
    // constructor.
    EXPECT_EQ(RString(RStringFormat("{0} {1}") << "A"), "A ");
    EXPECT_THROW(RStringFormat("{0;.2"), RException);
}

TEST(Scan, FindsFieldsUpToTheFirstDifference) {
    // Fields that are not reached leave their variable at -1. Text after the last field need not
    // be there, so "3.5" satisfies "{0;.1} dB". A space in the pattern takes any run of white
    // space but needs at least one, so "a5" fails. Values go by field number: "{1} {0}" on "1 2"
    // puts 2 into first.
    struct Case {
        const char *pattern, *text;
        int found;
        double first, second;
    } cases[] = {
        {"{0;.1} dB", "3.5 dB", 1, 3.5, -1}, {"{0;.1} dB", "3.5", 1, 3.5, -1},
        {"{0},{1}", "12,34", 2, 12, 34},     {"{0},{1}", "12;34", 1, 12, -1},
        {"a {0}", "a \t5", 1, 5, -1},        {"a {0}", "a5", 0, -1, -1},
        {"{{{0}}}", "{12}", 1, 12, -1},      {"{1} {0}", "1 2", 2, 2, 1},
        {"{0} {1}", "7", 1, 7, -1},          {"{0} ", "5 ", 1, 5, -1},
        {"{0}{1}", "", 0, -1, -1},
    };
    for (const Case& c : cases) {
        RStringScan scan(c.pattern, c.text);
        double first = -1, second = -1;
        scan >> first >> second;
        EXPECT_EQ(scan.GetFieldCount(), c.found) << c.pattern << " " << c.text;
        EXPECT_EQ(first, c.first) << c.pattern << " " << c.text;
        EXPECT_EQ(second, c.second) << c.pattern << " " << c.text;
    }
    EXPECT_THROW(RStringScan("{0;.2", "1"), RException);
}

TEST(Scan, ShortIntegersTellThatNothingWasRead) {
    // Unlike a double, an int is set to 0 when its field yields no number. A lone "-" still counts
    // as a found field, but "ff" read as decimal does not. In "x:5" the scan ends at the x, so
    // later keeps its -1.
    struct Case {
        const char *pattern, *text;
        int value, found;
    } cases[] = {{"{0x}", "ff", 255, 1}, {"{0}", "ff", 0, 0}, {"{0}", "-", 0, 1}, {"{0}:{1}", "x:5", 0, 0}};
    for (const Case& c : cases) {
        RStringScan scan(c.pattern, c.text);
        int value = -1, later = -1;
        scan >> value >> later;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(later, -1) << c.text;
        EXPECT_EQ(scan.GetFieldCount(), c.found) << c.text;
    }
}

TEST(Color, KeepsItsTextForm) {
    // Six digits mean full opacity. With eight, the last two are the alpha value.
    EXPECT_EQ(RColor::FromHexString("80FF00"),
              (RColor{.blue = 0, .green = 0xFF, .red = 0x80, .alpha = 0xFF}));
    EXPECT_EQ(RColor::FromHexString("80ff0040").ToHexString(), "80FF0040");
}

TEST(CharFilter, KeepsWhatItAccepts) {
    const RString typed = u"-1.5e F\u0141 gx";
    const std::pair<RCharFilter, const char*> cases[] = {
        {RCharFilter::LettersFilter, "eFgx"},     {RCharFilter::AlphaStrictFilter, "15eFgx"},
        {RCharFilter::AlphaFilter, "-1.5e F gx"}, {RCharFilter::IntegerFilter, "-15"},
        {RCharFilter::FloatFilter, "-1.5"},       {RCharFilter::IntegerHexaFilter, "15eF"},
    };
    for (const auto& [filter, kept] : cases) {
        RString text = typed;
        text.Filter(filter);
        EXPECT_EQ(text, kept);
    }
    EXPECT_TRUE(RCharFilter::AllFilter.Accept(u'\u0141'));
}

TEST(List, SortsItsObjectsAndKeepsEqualOnesInOrder) {
    RList<int> list;
    for (const int value : {31, 20, 30, 10}) list.Append(std::make_unique<int>(value));
    // Compares only the tens, so 31 and 30 are equal and have to stay in the order in which they
    // were appended.
    list.Sort([](int a, int b) { return a / 10 - b / 10; });
    EXPECT_EQ((std::vector{*list[0], *list[1], *list[2], *list[3]}), (std::vector{10, 20, 31, 30}));
}

TEST(Array, LimitsInsertionsAndChecksRemovals) {
    RArray<int> array;
    // Insert moves an index outside the array to the nearest valid one, while RemoveAt throws. The
    // array is now 0, 1, and MoveItem below also limits its target, turning 0, 1, 2 into 1, 2, 0.
    EXPECT_EQ(array.Insert(5, 1), 0);
    EXPECT_EQ(array.Insert(-3, 0), 0);
    EXPECT_THROW(array.RemoveAt(2), RException);
    EXPECT_THROW(array.RemoveAt(-1), RException);
    array.Append(2);
    array.MoveItem(0, 10);
    EXPECT_EQ(array[2], 0);
}
