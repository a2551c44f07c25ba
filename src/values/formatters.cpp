#include "values/formatters.h"

#include <algorithm>
#include <cmath>

#include "core/string_format.h"
#include "values/identifiers.h"

namespace {
constexpr const char* noteNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};

bool IsZero(double value) {
    return std::abs(value) < 1e-50;
}

/// Halves go up. No display shows more than nine digits, so anything beyond is limited instead of
/// overflowing.
int Round(double value) {
    if (std::isnan(value)) return 0;
    const double down = std::floor(value);
    return static_cast<int>(std::clamp(value - down < 0.5 ? down : down + 1, -1e9, 1e9));
}

RString VolumeText(double gain, const char* coarse, const char* fine) {
    if (IsZero(gain)) return "silence";
    const double decibels = 20 * std::log10(gain);
    return RStringFormat(std::abs(decibels) >= 10 ? coarse : fine) << decibels;
}

constexpr double note60 = 523.2511306011972;  // Hz
}  // namespace

double FrequencyOfNote(double note) {
    return note60 * std::exp2((note - 60) / 12);
}

double NoteOfFrequency(double hertz) {
    return 12 * std::log2(hertz / note60) + 60;
}

RString FormatPercentsFrom01(double fraction) {
    return RStringFormat(std::abs(fraction) >= 0.01 ? "{0;.1}%" : "{0;.2}%") << 100 * fraction;
}

RString FormatVolumeDB(double gain) {
    return VolumeText(gain, "{0;.1} dB", "{0;.2} dB");
}

RString FormatVolumeDBNumber(double gain) {
    return VolumeText(gain, "{0;.1}", "{0;.2}");
}

RString FormatFrequency(double hertz, const RString& separator) {
    const double magnitude = std::abs(hertz);
    if (magnitude < 1e-5) return RStringFormat("0{0}Hz") << separator;
    if (magnitude < 1) return RStringFormat("{0;.4}{1}Hz") << hertz << separator;
    if (magnitude < 10) return RStringFormat("{0;.2}{1}Hz") << hertz << separator;
    if (magnitude < 100) return RStringFormat("{0;.1}{1}Hz") << hertz << separator;
    if (magnitude < 10000) return RStringFormat("{0}{1}Hz") << Round(hertz) << separator;
    return RStringFormat("{0;.1}{1}kHz") << hertz * 0.001 << separator;
}

RString FormatFrequencyFromLog10(double log10Hertz, const RString& separator) {
    return FormatFrequency(std::pow(10, log10Hertz), separator);
}

RString FormatNoteWithCents(double hertz) {
    if (!(hertz > 0)) return {};
    constexpr int hundredOctaves = 1200;  // keeps the note number positive for every audible frequency
    const double exact = NoteOfFrequency(hertz) + hundredOctaves;
    const int note = Round(exact);
    if (note < 0) return {};
    return RStringFormat("{0}{1} ({2+} cents)")
           << noteNames[note % 12] << note / 12 - 100 << Round((exact - note) * 100);
}

RString FormatNote(int note) {
    if (note < 0 || note > 127) return {};
    return noteNames[note % 12] + RString::FromInteger(note / 12);
}

RString FormatPan(double position) {
    if (IsZero(position)) return "center";
    // 0.29 is a little less than 29 hundredths, and must not show as 28.
    const int percents = static_cast<int>(std::min(std::abs(position), 1e6) * 100 + 1e-9);
    return RStringFormat(position < 0 ? "{0}% left" : "{0}% right") << percents;
}

RString FormatDegreesFrom01(double turn) {
    const RString degreeSign(u'\u00B0');
    if (IsZero(turn)) return RStringFormat("0{0} (0%)") << degreeSign;
    return RStringFormat("{0}{1} ({2;.1}%)") << Round(turn * 360) << degreeSign << turn * 100;
}

RString FormatMilliseconds(double seconds) {
    if (IsZero(seconds)) return "0 ms";
    const double magnitude = std::abs(seconds);
    if (magnitude < 0.0001) return RStringFormat("{0;.3} ms") << seconds * 1000;
    if (magnitude < 0.001) return RStringFormat("{0;.2} ms") << seconds * 1000;
    if (magnitude < 0.01) return RStringFormat("{0;.1} ms") << seconds * 1000;
    return RStringFormat("{0} ms") << Round(seconds * 1000);
}

RString FormatShapeMix(double position) {
    const double last = kSignalGeneratorShapes.Count() - 1;
    const double limited = position > 0 ? std::min(position, last) : 0;  // not a number counts as 0
    const int shape = std::min(static_cast<int>(limited), static_cast<int>(last) - 1);
    const int percents = Round((limited - shape) * 100);
    const RString from = kSignalGeneratorShapes.NameOf(shape), to = kSignalGeneratorShapes.NameOf(shape + 1);
    if (percents == 0) return from;
    if (percents == 100) return to;
    return RStringFormat("{0}% {1}, {2}% {3}") << 100 - percents << from << percents << to;
}

RString FormatCurveShape(int pointType, double curvature, double secondCurvature) {
    constexpr int firstRepeating = 7, free = 3, lastCurved = 4;
    constexpr struct {
        const char *one, *many;
    } repeating[] = {
        {"1 stair", "{0} stairs"},       {"1 pulse", "{0} pulses"}, {"1 tooth", "{0} teeth"},
        {"1 triangle", "{0} triangles"}, {"1 wave", "{0} waves"},
    };
    if (pointType == free)
        return RStringFormat("{0}% x {1}%") << Round(secondCurvature * 100) << Round(curvature * 100);
    if (pointType >= 0 && pointType <= lastCurved) return RStringFormat("{0}%") << Round(curvature * 100);
    const int kind = pointType - firstRepeating;
    if (kind < 0 || kind >= static_cast<int>(std::size(repeating))) return {};  // the smooth types
    const int count = Round(curvature * curvature * 64);
    return count < 2 ? RString(repeating[kind].one) : RStringFormat(repeating[kind].many) << count;
}
