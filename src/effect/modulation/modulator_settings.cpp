/*
 * Describes a modulator's parameters and switches in two constant tables, which the constructor,
 * the defaults and the storage loop over. A row's place in `kRows` is its index in
 * `RModulatorSettings::Parameter`, so both must keep the same order; the assertion compares only
 * their lengths. Modes and the sync group are in neither table and are handled by hand. What a new
 * modulator starts with and what a missing key means are separate values, because stored states
 * leave keys out.
 */
#include "effect/modulation/modulator_settings.h"

namespace {

// Logarithms of hertz, and amplitudes.
constexpr double kLog20 = 1.3010299956639813, kLog20000 = 4.301029995663981;
// Rows that use these logarithms hold log10 of hertz, so whoever needs hertz raises 10 to the
// value: 1.69897 gives 50.
constexpr double kLog50 = 1.6989700043360187, kLog2000 = 3.3010299956639813;
// Amplitudes are 10 to the power of decibels / 20: -15 / 20 = -0.75 gives 0.1778.
constexpr double kMinus15dB = 0.1778279410038923, kMinus25dB = 0.05623413251903491;

/// The elements that the settings are stored in.
enum Section { Main, Follower, Envelope, Random, Pitch };
// Indexed by `Section`, so the order must match. The names are those of stored states and differ
// from the enumerators: `Follower` is stored as "Envelope", and `Envelope` as "AudioEnvelope".
// Renaming one would cut off what was saved under it.
constexpr const char* kSections[] = {"", "Envelope", "AudioEnvelope", "Random", "Pitch"};

using Kind = RParameterKind;
constexpr Kind Real = Kind::Continuous, Whole = Kind::Integer, Switch = Kind::Switch;

// One parameter, as the host sees it and as it is stored. The limits serve both. `standard` and
// `missing` must not be merged: the pitch threshold starts at 0.1 in a new modulator, yet a state
// without that key means 0. Likewise the highest recognized frequency starts at 2000 Hz, but its
// absence means 20000 Hz. Changing `missing` changes how old songs sound; changing `standard`
// changes only where new settings begin.
struct Row {
    const char* name;
    Section section;
    const char* key;  // null: not stored
    Kind kind;
    double minimum, maximum, standard;
    double missing;  // older states rely on what a missing key means
    const RUnit* unit;
    const char* format;
    RScale scale;
    int orderKey;  // of the host's list
};

constexpr RScale Linear = RScale::Linear, Square = RScale::Square, Fourth = RScale::FourthPower;
constexpr const RUnit *Percent = &kPercentsFrom01, *Time = &kMilliseconds, *Angle = &kDegreesFrom01,
                      *LogHertz = &kFrequencyLog, *Decibel = &kVolume;

// clang-format off
constexpr Row kRows[] = {
    // name                              section   key                kind   minimum maximum    standard    missing     unit                 format        scale   order
    {"Enabled",                          Main,     nullptr,           Switch, 0,      1,         0,          0,          nullptr,             "",           Linear, 0},
    {"Frequency",                        Main,     "Frequency",       Real,   0.001,  1,         0.1,        0.1,        &kPositiveFrequency, "",           Linear, 0},
    {"Side-chain",                       Main,     "SideChain",       Switch, 0,      1,         0,          0,          nullptr,             "",           Linear, 61},
    {"Automated value",                  Main,     nullptr,           Real,   0,      1,         0.5,        0.5,        Percent,             "",           Linear, 76},
    {"Follower - LFO modulation",        Follower, "LFOModulation",   Real,   0,      1,         0,          0,          Percent,             "",           Linear, 10},
    {"Follower - Attack",                Follower, "Attack",          Real,   0,      1,         0.01,       0.01,       Time,                "",           Square, 5},
    {"Follower - Release",               Follower, "Release",         Real,   0,      1,         0.1,        0.1,        Time,                "",           Square, 5},
    {"Follower - Hold",                  Follower, "Hold",            Real,   0,      1,         0,          0,          Time,                "",           Square, 62},
    {"Follower - RMS length",            Follower, "RMSLength",       Real,   0,      0.01,      0,          0.01,       Time,                "",           Square, 62},
    {"Follower - Phase",                 Follower, "PhaseShift",      Real,   0,      1,         0.75,       0.75,       Angle,               "",           Linear, 5},
    {"Follower - Interval size",         Follower, "IntervalSize",    Real,   0,      2,         0.5,        0.5,        Angle,               "",           Linear, 5},
    {"Follower - Threshold",             Follower, "Threshold",       Real,   0,      1,         0.025,      0.025,      Decibel,             "",           Linear, 5},
    {"Follower - Level min",             Follower, "LevelMin",        Real,   -120,   0,         -50,        -50,        nullptr,             "{+0.2} dB",  Linear, 9},
    {"Follower - Level max",             Follower, "LevelMax",        Real,   -120,   0,         0,          0,          nullptr,             "{+0.2} dB",  Linear, 9},
    {"Follower - Bandpass min",          Follower, "BandPassMin",     Real,   kLog20, kLog20000, kLog20,     kLog20,     LogHertz,            "",           Linear, 6},
    {"Follower - Bandpass max",          Follower, "BandPassMax",     Real,   kLog20, kLog20000, kLog20000,  kLog20000,  LogHertz,            "",           Linear, 6},
    {"Follower - Bandpass Q",            Follower, "BandPassQ",       Real,   0.05,   10,        0.7071067811865476, 0.7071067811865476, nullptr, "{0.2}",   Fourth, 6},
    {"Envelope - LFO modulation",        Envelope, "LFOModulation",   Real,   0,      1,         0,          0,          Percent,             "",           Linear, 10},
    {"Envelope - Threshold on",          Envelope, "ThresholdOn",     Real,   0,      1,         kMinus15dB, kMinus15dB, Decibel,             "",           Square, 5},
    {"Envelope - Threshold off",         Envelope, "ThresholdOff",    Real,   0,      1,         kMinus25dB, kMinus25dB, Decibel,             "",           Square, 5},
    {"Envelope - RMS length",            Envelope, "RMSLength",       Real,   0,      0.1,       0.01,       0.01,       Time,                "",           Square, 5},
    {"Envelope - Phase",                 Envelope, "PhaseShift",      Real,   0,      1,         0.75,       0.75,       Angle,               "",           Linear, 5},
    {"Envelope - Interval size",         Envelope, "IntervalSize",    Real,   0,      2,         0.5,        0.5,        Angle,               "",           Linear, 5},
    {"Randomizer - LFO modulation",      Random,   "LFOModulation",   Real,   0,      1,         0,          0,          Percent,             "",           Linear, 10},
    {"Randomizer - Speed",               Random,   "Speed",           Real,   -10,    10,        0,          0,          Percent,             "",           Linear, 10},
    {"Randomizer - Smoothness",          Random,   "Smoothness",      Real,   0,      1,         1,          1,          Percent,             "",           Linear, 10},
    {"Randomizer - Phase",               Random,   "PhaseShift",      Real,   0,      1,         0.75,       0.75,       Angle,               "",           Linear, 10},
    {"Randomizer - Interval size",       Random,   "IntervalSize",    Real,   0,      2,         0.5,        0.5,        Angle,               "",           Linear, 10},
    {"Pitch - LFO modulation",           Pitch,    "LFOModulation",   Real,   0,      1,         0,          0,          Percent,             "",           Linear, 50},
    {"Pitch - Shift octaves",            Pitch,    "ShiftOctaves",    Whole,  -10,    10,        0,          0,          nullptr,             "{+0}",       Linear, 50},
    {"Pitch - Shift semitones",          Pitch,    "ShiftSemitones",  Whole,  -24,    24,        0,          0,          nullptr,             "{+0}",       Linear, 50},
    {"Pitch - Shift cents",              Pitch,    "ShiftCents",      Real,   -100,   100,       0,          0,          nullptr,             "{+0.1}",     Linear, 50},
    {"Pitch - Min frequency",            Pitch,    "MinFrequency",    Real,   kLog20, kLog20000, kLog20,     kLog20,     LogHertz,            "",           Linear, 50},
    {"Pitch - Max frequency",            Pitch,    "MaxFrequency",    Real,   kLog20, kLog20000, kLog20000,  kLog20000,  LogHertz,            "",           Linear, 50},
    {"Pitch - Min recognized frequency", Pitch,    "MinFrequencyRec", Real,   kLog20, kLog20000, kLog50,     kLog50,     LogHertz,            "",           Linear, 54},
    {"Pitch - Max recognized frequency", Pitch,    "MaxFrequencyRec", Real,   kLog20, kLog20000, kLog2000,   kLog20000,  LogHertz,            "",           Linear, 54},
    {"Pitch - Stabilization",            Pitch,    "Stabilization",   Real,   0,      1,         0.01,       0,          Time,                "",           Linear, 55},
    {"Pitch - Speed",                    Pitch,    "Speed",           Real,   0,      1,         0.75,       1,          Percent,             "",           Linear, 74},
    {"Pitch - Threshold",                Pitch,    "Threshold",       Real,   0,      1,         0.1,        0,          Decibel,             "",           Linear, 51},
    {"Pitch - Detection accuracy",       Pitch,    "Accuracy",        Real,   0,      1,         0.8,        0.8,        Percent,             "",           Linear, 51},
    {"Pitch - Auto-tune speed",          Pitch,    "AutoTuneSpeed",   Real,   0,      1,         0.5,        0.5,        Percent,             "",           Linear, 50},
    {"Pitch - Auto-tune depth",          Pitch,    "AutoTuneDepth",   Real,   0,      1,         0.5,        0.5,        Percent,             "",           Linear, 50},
};
// clang-format on
static_assert(std::size(kRows) == RModulatorSettings::kParameters);

using Settings = RModulatorSettings;
// The switches that are no host parameters, each reached through a pointer to its member, so that
// one loop can set or store them all. The three "Project" rows differ between their two values:
// off in a new modulator, but on for a state that does not mention them. A new switch needs a row
// here, or it is neither reset nor stored.
constexpr struct {
    Section section;
    const char* key;
    RAtomicValue<bool> Settings::*setting;
    bool standard, missing;
} kSwitches[] = {
    {Main, "HiSpeed", &Settings::hiSpeed, false, false},
    {Main, "RestoreWhenDisabled", &Settings::restoreWhenDisabled, false, false},
    {Main, "AutomationR", &Settings::automationRead, false, false},
    {Main, "AutomationW", &Settings::automationWrite, false, false},
    {Follower, "Project", &Settings::followerProject, false, true},
    {Follower, "Maximize", &Settings::maximize, false, false},
    {Envelope, "Project", &Settings::envelopeProject, false, true},
    {Random, "Project", &Settings::randomProject, false, true},
    {Pitch, "AutoTuneEnable", &Settings::autoTune, false, false},
};

}  // namespace

// Copies the table into parameter objects that belong to this modulator, since their values change
// while the rows stay constant. Kind and scale are set after `SetFloat`, which is not given them.
RModulatorSettings::RModulatorSettings() {
    for (int i = 0; i < kParameters; i++) {
        const Row& row = kRows[i];
        RPluginParameterInfo& parameter = parameters[i];
        parameter.SetFloat(row.name, "", "", row.minimum, row.maximum, row.standard, row.format);
        parameter.kind = row.kind;
        parameter.taper = row.scale;
        // No row has both a unit and a format string. Where the unit is null, the functions for
        // showing and reading stay as `SetFloat` left them; an unconditional copy would read
        // through a null pointer.
        if (row.unit) parameter.show = row.unit->show, parameter.read = row.unit->read;
    }
}

// `parameter` must be from 0 to `kParameters` - 1, for it indexes the table unchecked. Several
// parameters share a key, such as 5 for the follower's attack and release, so the key alone does
// not give a unique order.
int RModulatorSettings::GetOrderKey(int parameter) {
    return kRows[parameter].orderKey;
}

// Returns to the state of a new modulator, not to what an empty stored state means: the follower
// becomes logarithmic here, while a state that names no mode for it is read as linear. `Enabled`
// goes to 0 as well, without `RLFO::SetEnabled`, so no target gets its value back from here.
void RModulatorSettings::SetDefaults() {
    for (RPluginParameterInfo& parameter : parameters) parameter.value = parameter.standard;
    for (const auto& row : kSwitches) this->*row.setting = row.standard;
    mode = RLFOMode::Normal;
    phaseSyncGroup = 0;
    followerMode = RLFOFollowerMode::Logarithmic;
    envelopeMode = RLFOEnvelopeMode::Audio;
}

// One routine serves both directions, so keys, limits and missing values cannot drift apart
// between saving and loading. The steps that are for loading only ask `IsSaving` first. The order
// matters when loading: the check for older states at the end may replace the mode read before it.
void RModulatorSettings::ReadWriteXML(const RXmlContext& xml, bool withEnabled) {
    constexpr int kSyncGroups = 4;
    // `Main` is the given element itself, which is why its name in the table is empty; the others
    // are elements below it.
    const auto in = [&](Section section) { return section == Main ? xml : xml.Sub(kSections[section]); };
    // The switch has a null key in the table, so the loop below passes over it and only this line
    // stores it. Presets of a single modulator come with `withEnabled` false, and loading one
    // leaves the switch as it is.
    if (withEnabled) xml.Sparse("Enabled", parameters[Enabled].value, 0, 0, 1);
    // Rows without a key are skipped, which leaves the automated value out of every stored state.
    for (int i = 0; i < kParameters; i++)
        if (const Row& row = kRows[i]; row.key)
            in(row.section).Sparse(row.key, parameters[i].value, row.missing, row.minimum, row.maximum);
    for (const auto& row : kSwitches) in(row.section).Sparse(row.key, this->*row.setting, row.missing);
    // The upper limit matches the four slots of `RPhaseSyncGroups`, which `Join` indexes with the
    // group minus 1. Raising one means raising the other.
    xml.Sparse("PhaseSyncGroup", phaseSyncGroup, 0, 0, kSyncGroups);
    // When loading, an "Enabled" attribute in the follower's section has the last word over this:
    // any number but 0 selects the follower, and 0 selects the plain oscillator, whatever "Mode"
    // said.
    xml.Name("Mode", mode, kModulatorModes, RLFOMode::Normal);
    // Linear stands for a missing name here, although `SetDefaults` chooses logarithmic.
    in(Follower).Name("FollowerMode", followerMode, kFollowerModes, RLFOFollowerMode::Linear);
    // Loading begins from a fixed mode, so that what the settings held before the load cannot show
    // through in the next call. Saving must skip this, or the mode would be lost before it is
    // written.
    if (!xml.IsSaving()) envelopeMode = RLFOEnvelopeMode::Audio;
    in(Envelope).KeepName("Threshold", envelopeMode, kEnvelopeModes, RLFOEnvelopeMode::Midi);

    // Older states switched the follower in its own section.
    if (const RString* follows = xml.IsSaving() ? nullptr : in(Follower).GetItem().FindAttribute("Enabled"))
        mode = follows->ToInteger() ? RLFOMode::Envelope : RLFOMode::Normal;
}
