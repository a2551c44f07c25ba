/*
 * Turns tables of rows into the effect's parameter records. Parameters::Fill walks the four
 * tables, and FillRecord writes one row with its help text into one record. Position ties
 * everything together: a row's index is its offset among the records and its index among the help
 * texts, so a row can only be added or moved together with those. The filter's table is used once
 * for each filter, with a number behind the keys to keep them apart.
 */
#include "product/parameters.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "dsp/equalizer/equalizer_band.h"
#include "dsp/generalizedfilter/filter_factory.h"
#include "product/parameter_help.h"

namespace {

// The position counts: RFilterSlot shifts 16 right by it, so Lowest gives an interval of 16 and
// Ultra one of 1. A sixth name would give 0.
constexpr const char* kQualityNames[] = {"Lowest", "Low", "Normal", "High", "Ultra"};
constexpr RNameTable kQualities(kQualityNames);

/// What a parameter is and how its value is shown.
struct Look {
    // The defaults describe a continuous, linear parameter, so the constants below name only what
    // differs.
    RParameterKind kind = RParameterKind::Continuous;
    const RUnit* unit = nullptr;  // else the format says how
    const char* format = "";
    RScale taper = RScale::Linear;
    const RNameTable* names = nullptr;
};
constexpr Look kPercents{.unit = &kPercentsFrom01}, kDegrees{.unit = &kDegreesFrom01};
constexpr Look kPitch{.unit = &kFrequencyLog}, kLevel{.unit = &kVolumeSqr};
constexpr Look kTime{.unit = &kMilliseconds, .taper = RScale::FourthPower};
constexpr Look kDecibels{.format = "{+0.2} dB"}, kSemitones{.format = "{+0.2}"};
constexpr Look kPanel{.kind = RParameterKind::Group}, kSwitch{.kind = RParameterKind::Switch};
constexpr Look kQuality{.kind = RParameterKind::Enumeration, .names = &kQualities};
constexpr Look kType{.kind = RParameterKind::Enumeration,
                     .names = &RGeneralizedFilter::kGeneralizedFilterTypes};

struct Range {
    double minimum, maximum, standard;  // lists only have a standard
};

// A row without traits gets these values: its parameter asks for an update and may be randomized.
struct Traits {
    bool updates = true;  // a change needs the effect's `Update`
    bool random = true;
    bool interpolated = false;
    bool outputGain = false;
    bool bold = false, hidden = false, button = false;
    std::array<int, 3> columns{};
};

struct Row {
    const char* key;
    const char* name;
    Look look{};
    Range range{};
    Traits traits{};
};

// Frequencies are base-10 logarithms of hertz, the scale on which
// RFilterFollowMIDIProcessor::ProcessNote writes them.
constexpr double kStandardFrequency = 2.9030899869919438;  // 800 Hz

constexpr Row kOutput[] = {
    {"Depth", "Dry/wet", kPercents, {0, 1, 1}, {.updates = false, .bold = true, .columns = {0, 4, 4}}},
    {"Saturation",
     "Saturation",
     kPercents,
     {0, 1, 0},
     {.updates = false, .random = false, .columns = {2, 0, 0}}},
    {"Gain", "Gain", kDecibels, {-24, 24, 0}, {.random = false, .outputGain = true}},
    {"Clipping", "Clipping", kSwitch, {}, {.random = false}},
};

/// Keys and the panel's name get the filter's number behind them.
constexpr Row kFilter[] = {
    {"FilterEnabled", "Filter ", kPanel, {}, {.columns = {1, 2, 2}}},
    {"Drive", "Drive", kPercents, {0, 1, 0}, {.updates = false, .random = false}},
    {"DriveMode", "Drive mode", kPercents, {0, 1, 0}, {.updates = false}},
    {"Saturation", "Saturation", kPercents, {0, 1, 0}, {.updates = false, .random = false}},
    {"GainOut", "Output gain", kDecibels, {-48, 48, 0}, {.random = false}},
    {"Clip", "Clip", kSwitch, {}, {.button = true}},
    {"F", "Frequency", kPitch, {kMinLogFrequency, kMaxLogFrequency, kStandardFrequency}, {.updates = false}},
    {"FRange", "Frequency range", kPercents, {-1, 1, 0}, {.updates = false}},
    {"Q", "Resonance", kPercents, {0, 1, 0.4}, {.updates = false}},
    {"QRange", "Resonance range", kPercents, {-1, 1, 0}, {.updates = false}},
    {"Gain", "Gain", kDecibels, {-48, 48, 0}, {.updates = false}},
    {"GainRange", "Gain range", kPercents, {-1, 1, 0}, {.updates = false}},
    {"Character", "Character", kPercents, {0, 1, 0.5}, {.updates = false}},
    {"CharacterRange", "Character range", kPercents, {-1, 1, 0}, {.updates = false}},
    {"Trim", "Trim", kPercents, {0, 1, 0}, {.updates = false, .random = false}},
    {"Quality", "Quality", kQuality, {.standard = 2}, {.random = false}},
    {"Type", "Type", kType, {.standard = 1}, {.columns = {1, 1, 1}}},
    {"FMOffset", "Follow MIDI offset", kSemitones, {-84, 84, 0}, {.updates = false, .hidden = true}},
};

constexpr Row kFollower[] = {
    {"FollowerEnabled", "Follower", kPanel, {}, {.columns = {1, 5, 5}}},
    {"FollowerDepth", "Depth", kPercents, {0, 1, 0}, {.updates = false, .bold = true}},
    {"FollowerAttack", "Attack", kTime, {0, 10, 0.01}, {.columns = {2, 0, 0}}},
    {"FollowerRelease", "Release", kTime, {0, 10, 0.01}},
    {"FollowerRMS", "RMS length", kTime, {0, 0.1, 0.001}},
    {"FollowerMax", "Max level", kLevel, {0, 1, 1}, {.updates = false}},
    {"FollowerSideChain", "Side-chain", kSwitch, {}, {.button = true}},
};

// The second row keeps the rate's place. Its null key tells Fill to pass over it, and without it
// the rows behind would land in the wrong records.
constexpr Row kOscillator[] = {
    {"", "LFO", kPanel, {}, {.columns = {1, 2, 2}}},
    {},  // the rate
    {"LFOPhaseDiff", "Phase difference", kDegrees, {-1, 1, 0}, {.interpolated = true}},
    {"LFOInvert", "Invert", kSwitch, {}, {.updates = false, .button = true}},
};

// `number` goes behind each key, but behind the shown name only for a panel: in the second filter,
// Drive gets the key Drive2 and is still shown as Drive. `panelFlag` has an effect only in a
// panel's row, so the others may pass null or the flag of their panel.
void FillRecord(RPluginParameterInfo& record, const Row& row, const char* helpText,
                RAtomicValue<bool>* panelFlag, const RString& number = {}) {
    const auto& [key, name, look, range, traits] = row;
    const RString fullKey = key + number, shownName = RTranslate(name), help = RTranslate(helpText);
    switch (look.kind) {
        case RParameterKind::Group:
            record.SetBool(shownName + number, help, false, fullKey, panelFlag);
            break;
        case RParameterKind::Switch:
            record.SetSwitch(shownName, fullKey, help, false);
            break;
        case RParameterKind::Enumeration:
            // The list is dereferenced, so each row of this kind needs a look with `names`.
            record.SetEnum(shownName, fullKey, help, *look.names, static_cast<int>(range.standard));
            break;
        default:
            record.SetFloat(shownName, fullKey, help, range.minimum, range.maximum, range.standard,
                            look.format);
            // Both functions come from the same unit, so a value is read the way it is shown.
            if (look.unit) record.show = look.unit->show, record.read = look.unit->read;
            record.taper = look.taper;
    }
    record.fullUpdate = traits.updates;
    record.randomizable = traits.random;
    record.interpolated = traits.interpolated;
    record.outputGain = traits.outputGain;
    record.layout.bold = traits.bold;
    record.layout.hidden = traits.hidden;
    record.layout.button = traits.button;
    record.layout.columns = traits.columns;
}

}  // namespace

void Parameters::Fill(Table& table, std::array<RAtomicValue<bool>*, kFilters> filterFlags,
                      RAtomicValue<bool>& followerFlag) {
    // The loops below use one index for rows and texts. As the header takes the lengths of the
    // text tables from the layout of the records, this ties the rows to that layout too.
    static_assert(std::size(kOutput) == std::size(kOutputHelp) &&
                  std::size(kFilter) == std::size(kFilterHelp) &&
                  std::size(kFollower) == std::size(kFollowerHelp) &&
                  std::size(kOscillator) == std::size(kOscillatorHelp));
    for (int i = 0; i < kFirstFilter; i++) FillRecord(table[i], kOutput[i], kOutputHelp[i], nullptr);

    for (int filter = 0; filter < kFilters; filter++) {
        // A filter's records lie side by side, so a pointer to its panel reaches them all.
        RPluginParameterInfo* records = &table[PlaceOf(filter, FilterPanel)];
        for (int i = 0; i < kFilterParameters; i++)
            FillRecord(records[i], kFilter[i], kFilterHelp[i], filterFlags[filter],
                       RString::FromInteger(filter + 1));
        // A range's record comes right behind that of its setting, on which RFilterSlot::TakeSweep
        // relies too. This has to follow the loop above, which writes the names and the texts with
        // their placeholders.
        for (int range : {FrequencyRange, ResonanceRange, FilterGainRange, CharacterRange}) {
            const RString& name = records[range - 1].name;
            // For the resonance, {0} becomes the name as shown and {1} the same name in lower
            // case.
            records[range].help = RStringFormat(records[range].help) << name << name.ToLowerCopy();
        }
    }
    // The second filter's panel opens a new column in every layout. Rows have no trait for this,
    // so it is set by hand.
    table[PlaceOf(1, FilterPanel)].layout.newColumn.fill(true);

    for (int i = 0; i < static_cast<int>(std::size(kFollower)); i++)
        FillRecord(table[FollowerPanel + i], kFollower[i], kFollowerHelp[i], &followerFlag);
    for (int i = 0; i < static_cast<int>(std::size(kOscillator)); i++)
        if (kOscillator[i].key)
            FillRecord(table[OscillatorPanel + i], kOscillator[i], kOscillatorHelp[i], nullptr);
}
