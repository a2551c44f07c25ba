#pragma once
#include <optional>
#include <utility>

#include "core/string.h"

/// How a number is shown and read back. What `show` writes, `read` understands, so a displayed text can be
/// confirmed unchanged, by the user or by a host. A bare number is taken in the displayed unit.
struct RUnit {
    RString (*show)(double value);
    /// Nothing when the text must leave the value alone.
    std::optional<double> (*read)(const RString& text);
};

extern const RUnit kPercentsFrom01;     // fraction
extern const RUnit kDegreesFrom01;      // fraction of a turn
extern const RUnit kMilliseconds;       // seconds
extern const RUnit kFrequency;          // hertz
extern const RUnit kPositiveFrequency;  // the same, for what must never stand still
extern const RUnit kFrequencyLog;       // log10 of hertz
extern const RUnit kVolume;             // linear gain, shown in decibels
extern const RUnit kVolumeSqr;          // square root of a linear gain
extern const RUnit kPan;                // -1 left to 1 right
extern const RUnit kNote;               // MIDI note
extern const RUnit kShapeMix;           // position between the signal generator's shapes
extern const RUnit kFilterQ;            // 0 to 1 for a Q of 20 down to 0.05

/// The Q of an equalizer band for its width from 0 to 1, and back.
double QOfWidth(double width);
double WidthOfQ(double q);

/// A text that somebody has typed, with the comma of "1,5 kHz" as a point. One behind a word stays.
RString ReadDecimalComma(const RString& text);
/// "0.5,0.25" or "0.5;0.25"; what is missing is 0.
std::pair<double, double> ReadNumberPair(const RString& text);
