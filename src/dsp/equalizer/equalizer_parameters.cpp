/*
 * Translates between a host's flat parameter index and one number of one band. The index divided
 * by the number of roles picks the band, the remainder picks the row of `kRoles`, whose functions
 * convert between the setting, a value from 0 to 1 and a text. Conversions that do not concern the
 * present setting run on a temporary band and leave the equalizer alone.
 */
#include "dsp/equalizer/equalizer_parameters.h"

#include <cmath>

#include "core/string_format.h"
#include "values/units.h"

using RAudioFilters::FilterType;

namespace {

// Three decades, so a host value of 0.5 means 2.801, about 632 Hz.
constexpr double kLogFrequencies = kMaxLogFrequency - kMinLogFrequency;
// It also spreads the types evenly over 0 to 1. With the notch at 8, a value of 0.4 gives 3.2 and
// is rounded to type 3.
constexpr int kLastType = int(FilterType::Notch);  // all-pass bands are not for hosts

/// One number of a band: as the host's value, and as a text that the user reads and types.
struct Role {
    const char* name;
    double (*get)(const RBandPoint& band);
    // Does not limit anything itself: `get` must undo it for values from 0 to 1.
    void (*set)(RBandPoint& band, double value);
    RString (*show)(const RBandPoint& band);
    // May leave a number out of range, so `Clamp` has to follow before `get` is used.
    void (*read)(RBandPoint& band, const RString& text);
};

// Compares the text with each name that `TextOf` can show. Fewer sections are tried first:
// "Low-pass (24 dB/oct)" is found as two sections of 12 dB before four of 6 dB. Only the type is
// taken over, not the number of sections, and an unknown text leaves the type as it was.
void ReadType(RBandPoint& band, const RString& text) {
    // A band of several sections shows the slope of all of them.
    for (int sections = 1; sections <= RBandPoint::kMostCopies + 1; sections++)
        for (int type = 0; type <= kLastType; type++) {
            if (!text.EqualsNoCase(FormatFilterTypeName(FilterType(type), sections, " "))) continue;
            band.type = FilterType(type);
            return;
        }
}

// The order of the rows is the hosts' numbering, so moving one would point existing automation at
// another number. The names end with a space because `NameOf` appends the band's number.
const Role kRoles[] = {
    {"Enable ",  //
     [](const RBandPoint& band) { return double(band.enabled); },
     [](RBandPoint& band, double value) { band.enabled = value >= 0.5; },
     [](const RBandPoint& band) { return RString(band.enabled ? "On" : "Off"); },
     [](RBandPoint& band, const RString& text) {
         band.enabled = text.EqualsNoCase("On") || text.ToInteger() > 0;
     }},
    {"Frequency ",  //
     [](const RBandPoint& band) { return (band.x - kMinLogFrequency) / kLogFrequencies; },
     [](RBandPoint& band, double value) { band.x = kMinLogFrequency + value * kLogFrequencies; },
     [](const RBandPoint& band) { return kFrequencyLog.show(band.x); },
     [](RBandPoint& band, const RString& text) {
         // A text that cannot be read gives the lowest frequency.
         band.x = kFrequencyLog.read(text).value_or(kMinLogFrequency);
     }},
    {"Gain ",  //
     [](const RBandPoint& band) { return (band.y + kMaxBandGain) / (2 * kMaxBandGain); },
     [](RBandPoint& band, double value) { band.y = 2 * kMaxBandGain * value - kMaxBandGain; },
     [](const RBandPoint& band) { return RString(RStringFormat("{+0.2} dB") << band.y); },
     [](RBandPoint& band, const RString& text) { band.y = text.ToDouble(); }},
    {"Q ",  //
     [](const RBandPoint& band) { return band.q; }, [](RBandPoint& band, double value) { band.q = value; },
     [](const RBandPoint& band) { return RString::FromDouble(QOfWidth(band.q), 6); },
     [](RBandPoint& band, const RString& text) { band.q = WidthOfQ(text.ToDouble()); }},
    {"Type ",  //
     [](const RBandPoint& band) { return double(band.type) / kLastType; },
     [](RBandPoint& band, double value) { band.type = FilterType(int(std::floor(value * kLastType + 0.5))); },
     [](const RBandPoint& band) { return FormatFilterTypeName(band.type, band.order + 1, " "); }, ReadType},
    {"Harmonics ",  //
     [](const RBandPoint& band) { return (band.harmonics.depth + 1) / 2; },
     [](RBandPoint& band, double value) { band.harmonics.depth = 2 * value - 1; },
     [](const RBandPoint& band) { return kPercentsFrom01.show(band.harmonics.depth); },
     [](RBandPoint& band, const RString& text) {
         band.harmonics.depth = kPercentsFrom01.read(text).value_or(0);
     }},
    {"Harmonics semitones ",  //
     [](const RBandPoint& band) { return (band.harmonics.semitones - 1) / 47; },
     [](RBandPoint& band, double value) { band.harmonics.semitones = 47 * value + 1; },
     [](const RBandPoint& band) { return RString(RStringFormat("{0.02}") << band.harmonics.semitones); },
     [](RBandPoint& band, const RString& text) { band.harmonics.semitones = text.ToDouble(); }},
};
constexpr int kRoleCount = std::size(kRoles);
// Seven roles for six bands make 42; a new row must come with a change of `kCount`.
static_assert(kRoleCount * REqualizerProcessor::kBands == REqualizerParameters::kCount);

// Index 9 is role 9 % 7 = 2 of band 9 / 7 = 1, named "Equalizer band 2 - Gain 2".
const Role& RoleOf(int index) {
    return kRoles[index % kRoleCount];
}

}  // namespace

RString REqualizerParameters::NameOf(int index) {
    const int band = index / kRoleCount + 1;
    return RStringFormat("Equalizer band {0} - {1}{2}") << band << RoleOf(index).name << band;
}

double REqualizerParameters::Get(int index) const {
    return RoleOf(index).get(equalizer.bands[index / kRoleCount]);
}

void REqualizerParameters::Set(int index, double value) {
    RLocker hold(equalizer.settingsLock);
    RBandPoint& band = equalizer.bands[index / kRoleCount];
    RoleOf(index).set(band, value);
    // Limits the whole band, not just the number that was set.
    band.Clamp();
}

RString REqualizerParameters::TextOf(int index) const {
    // Copies the band under the lock and formats the text after releasing it, as blocks that move
    // a band wait for that lock.
    const RBandPoint band = [&] {
        RLocker hold(equalizer.settingsLock);
        return equalizer.bands[index / kRoleCount];
    }();
    return RoleOf(index).show(band);
}

// The temporary band has an order of 0, so a type shows the slope of a single section here,
// whatever the real band has. The value must lie within 0 to 1, as nothing is clamped.
RString REqualizerParameters::TextOf(int index, double value) {
    RBandPoint band;
    RoleOf(index).set(band, value);
    return RoleOf(index).show(band);
}

double REqualizerParameters::ValueOf(int index, const RString& text) {
    RBandPoint band;
    RoleOf(index).read(band, text);
    // A typed gain of 30 is limited to 24 dB and so returns 1.
    band.Clamp();
    return RoleOf(index).get(band);
}
