/*
 * Turns numbers into the texts that controls show and reads such texts back. Each unit constant
 * pairs a show function with a reader, and a value calls both through these pointers. A reader
 * returns an empty optional for a text it refuses, which the value takes as no change; limiting to
 * the value's own range is left to the caller. Typed text passes through ReadDecimalComma before
 * it gets to a reader, so the readers count on a decimal point.
 */
#include "values/units.h"

#include <algorithm>
#include <cmath>

#include "core/char_filter.h"
#include "core/string_format.h"
#include "values/formatters.h"
#include "values/identifiers.h"

namespace {
using RReading = std::optional<double>;

// Divides by the number of displayed units in one stored unit: "250 ms" with 1000 gives 0.25.
template <int unitsInOne>
RReading ReadScaled(const RString& text) {
    return text.ToDouble() * (1.0 / unitsInOne);
}

/// "47° (13.1%)": the percentage is the finer number, unless somebody changed the degrees beside it.
RReading ReadDegrees(const RString& text) {
    constexpr double rounding = 0.4999;  // of the shown degrees
    const double degrees = text.ToDouble();
    const int bracket = text.Find(u'(');
    const double exact = bracket < 0 ? degrees : text.Mid(bracket + 1).ToDouble() * 3.6;
    // "47° (13.1%)" gives 47.16 degrees. Rounding explains a gap of up to 0.5 for the degrees plus
    // 0.18 for the percentage, which stays below 0.7. With 90 typed over the 47 the gap is 42.84,
    // so the degrees count and the result is 0.25.
    if (std::abs(exact - degrees) > 0.7) return degrees / 360;
    return std::clamp(exact, degrees - rounding, degrees + rounding) / 360;
}

RReading ReadFrequency(const RString& text) {
    return text.ToDouble() * (text.FindNoCase("khz") >= 0 ? 1000 : 1);
}

RReading ReadPositiveFrequency(const RString& text) {
    const RReading hertz = ReadFrequency(text);
    // ReadFrequency returns a number for every text, so it can be dereferenced unchecked. Refusing
    // 0 and below also keeps log10 in ReadFrequencyLog finite.
    return *hertz > 0 ? hertz : std::nullopt;
}

RReading ReadFrequencyLog(const RString& text) {
    const RReading hertz = ReadPositiveFrequency(text);
    return hertz ? std::log10(*hertz) : hertz;
}

RReading ReadVolume(const RString& text) {
    // No finite decibel number gives a gain of 0, so silence needs its word. -20 dB gives 0.1.
    if (text.FindNoCase("silence") >= 0) return 0;
    return std::pow(10, text.ToDouble() * 0.05);
}

RReading ReadPan(const RString& text) {
    const double position = text.ToDouble() * 0.01;
    // The word sets the sign, so "30% left" and "-30% left" both give -0.3.
    return text.FindNoCase("left") >= 0 ? -std::abs(position) : position;
}

RReading ReadNote(const RString& text) {
    // Names go first, so that a text from FormatNote finds its note again. A plain number is tried
    // after them, and 200 ends at 127.
    for (int note = 0; note <= 127; note++)
        if (text.EqualsNoCase(FormatNote(note))) return note;
    int used = 0;
    const int64_t number = text.ToInteger(10, &used);
    if (used == 0) return std::nullopt;
    return static_cast<double>(std::clamp<int64_t>(number, 0, 127));
}

/// "Sine", "75% Sine, 25% Harmonics" or a position.
RReading ReadShapeMix(const RString& text) {
    const int comma = text.Find(u',');
    RString name = comma < 0 ? text : text.Mid(0, comma);
    // Without a percent sign Find gives -1, and the whole name is kept.
    name = name.Mid(name.Find(u'%') + 1);
    name.Trim();
    const int shape = kSignalGeneratorShapes.Find(name, -1);
    if (shape < 0) return text.ToDouble();
    // "75% Sine, 25% Harmonics" gives the index of Sine plus 0.25. The second name is not looked
    // up.
    return comma < 0 ? shape : shape + text.Mid(comma + 1).ToDouble() * 0.01;
}

constexpr double narrowestQ = 20, widestQ = 0.05;

RString ShowFilterQ(double position) {
    return RStringFormat("{0;.2}") << QOfWidth(position);
}

RReading ReadFilterQ(const RString& text) {
    // Limited first, because the even power in WidthOfQ would turn a Q of 25 into a width of about
    // 0.004.
    return WidthOfQ(std::clamp(text.ToDouble(), widestQ, narrowestQ));
}
}  // namespace

// The extern declarations in the header give these constants external linkage, which constexpr
// alone would not.
constexpr RUnit kPercentsFrom01 = {FormatPercentsFrom01, ReadScaled<100>};
constexpr RUnit kDegreesFrom01 = {FormatDegreesFrom01, ReadDegrees};
constexpr RUnit kMilliseconds = {FormatMilliseconds, ReadScaled<1000>};
constexpr RUnit kFrequency = {[](double hertz) { return FormatFrequency(hertz); }, ReadFrequency};
constexpr RUnit kPositiveFrequency = {kFrequency.show, ReadPositiveFrequency};
constexpr RUnit kFrequencyLog = {[](double power) { return FormatFrequencyFromLog10(power); },
                                 ReadFrequencyLog};
constexpr RUnit kVolume = {FormatVolumeDB, ReadVolume};
constexpr RUnit kVolumeSqr = {
    [](double root) { return FormatVolumeDB(root * root); },
    [](const RString& text) -> RReading { return std::sqrt(*ReadVolume(text)); },
};
constexpr RUnit kPan = {FormatPan, ReadPan};
constexpr RUnit kNote = {[](double note) { return FormatNote(static_cast<int>(note)); }, ReadNote};
constexpr RUnit kShapeMix = {FormatShapeMix, ReadShapeMix};
constexpr RUnit kFilterQ = {ShowFilterQ, ReadFilterQ};

// Width 0 gives 20, 0.5 about 3.22 and 1 gives 0.05. A negative width would give NaN.
double QOfWidth(double width) {
    return narrowestQ - (narrowestQ - widestQ) * std::pow(width, 0.25);
}

double WidthOfQ(double q) {
    return std::pow((narrowestQ - q) / (narrowestQ - widestQ), 4);
}

RString ReadDecimalComma(const RString& text) {
    const int comma = text.Find(u',');
    // With two commas or more, none can be told to be the decimal one. The next test leaves "Sine,
    // 25%" alone, as no digit follows directly.
    if (comma < 0 || text.Find(u',', comma + 1) >= 0) return text;
    const auto isDigit = [&](int i) { return text[i] >= u'0' && text[i] <= u'9'; };
    if (!isDigit(comma + 1) || (comma > 0 && RCharFilter::LettersFilter.Accept(text[comma - 1]))) return text;
    return text.Mid(0, comma) + "." + text.Mid(comma + 1);
}

std::pair<double, double> ReadNumberPair(const RString& text) {
    const int comma = text.Find(u','), separator = comma >= 0 ? comma : text.Find(u';');
    return {text.ToDouble(), separator < 0 ? 0 : text.Mid(separator + 1).ToDouble()};
}
