/*
 * Derives an oscillator's speed and phase from the host's tempo and song position. The base class
 * does the arithmetic in Apply and asks GetRate for the turns in a whole note. One variant keeps
 * length and type in separate records, the other combines both in a single list index.
 * InitializeParameters has to come first, since it sets the record pointers.
 */
#include "plugin/midi/host_sync.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "core/translate.h"

namespace {

/// Lengths from 128 whole notes to a 128th; each is half as long as the one before.
constexpr const char* kLengths[] = {"128",   "64",    "32",    "16",     "8",      "4",      "2",      "1",
                                    "1 / 2", "1 / 4", "1 / 8", "1 / 16", "1 / 32", "1 / 64", "1 / 128"};
// Positions in kLengths: entry 7 is "1" and entry 9 is "1 / 4". They must move along if the list
// changes.
constexpr int kLengthCount = std::size(kLengths), kWholeNote = 7, kQuarterNote = 9;

// Factors of speed, not of length: triplets run 1.5 times as fast, so each takes two thirds of the
// straight length.
constexpr double kStraight = 1, kTriplets = 1.5, kDotted = 4.0 / 3, kTuplets = 1.25;
constexpr const char* kTypes[] = {"Straight", "Triplets", "Dotted", "Tuplets"};
constexpr double kTypeFactors[] = {kStraight, kTriplets, kDotted, kTuplets};

/// The combined list has its own order of types.
constexpr const char* kCombinedTypes[] = {"", " tuplets", " dotted", " triplets"};
// Must keep the order of kCombinedTypes. It differs from kTypeFactors, so a type index of one list
// means something else in the other.
constexpr double kCombinedFactors[] = {kStraight, kTuplets, kDotted, kTriplets};

constexpr double kStandardPhase = 0.25;

// Builds all names at compile time, four types for each length: index 37 is length 9 with type 1,
// "1 / 4 tuplets". The texts start zeroed, which ends each string; the longest, "1 / 128
// triplets", has 16 characters and fits in 20. The names point into this very object, so a copy
// would still refer to the texts of the first.
constexpr struct CombinedLengths {
    static constexpr int kCount = 4 * kLengthCount;
    char texts[kCount][20] = {};
    const char* names[kCount] = {};
    constexpr CombinedLengths() {
        for (int i = 0; i < kCount; i++) {
            const std::string_view length = kLengths[i / 4], type = kCombinedTypes[i % 4];
            std::copy(type.begin(), type.end(), std::copy(length.begin(), length.end(), texts[i]));
            names[i] = texts[i];
        }
    }
} kCombinedLengths;

}  // namespace

// The suffix is added to the keys of all three records, so that an effect can hold several
// synchronisations apart. The caller keeps the records alive, as only their addresses are stored.
void RAudioPluginHostSyncBase::InitializeParameters(RPluginParameterInfo& group,
                                                    RPluginParameterInfo& newLength, RNameTable lengths,
                                                    int standard, RPluginParameterInfo& newPhase,
                                                    const RString& keySuffix) {
    length = &newLength;
    phase = &newPhase;
    group.SetBool(
        RTranslate("Synchronization"),
        RTranslate("<name>Synchronization panel</name> contains parameters for to-host synchronization."),
        false, "sync" + keySuffix, &enabled);
    group.layout.columns.fill(3);
    length->SetEnum(RTranslate("Length"), "synclength__" + keySuffix,
                    RTranslate("<name>Length</name> defines note length, therefore speed."), lengths,
                    standard);
    phase->SetFloat(RTranslate("Phase"), "syncphase" + keySuffix,
                    RTranslate("<name>Phase</name> defines phase offset of the to-host synchronization."), 0,
                    1, kStandardPhase, kDegreesFrom01);
}

void RAudioPluginHostSyncBase::Apply(const RTimeInfo& time, double sampleRate, double& increment,
                                     double& oscillatorPhase) const {
    // A negative tempo means that the host gives none; the caller's speed and phase then stay as
    // they were.
    if (!enabled || time.tempo < 0) return;
    // Turns in a whole note. At 120 beats a minute and a quarter note, the rate is 4: 120 / 240 *
    // 4 makes 2 turns a second.
    const double rate = GetRate();
    // A whole note has four beats.
    increment = time.tempo / (sampleRate * 240) * rate;
    // The speed already follows the tempo here; without a song position only the phase runs on
    // freely.
    if (time.songPosition < 0) return;
    // A quarter of a whole note for each beat. Beat 2.5 with a rate of 4 and an offset of 0.25
    // gives 2.75 turns, so the phase is 0.75.
    const double turns = GetPhaseOffset() + time.songPosition * rate * 0.25;
    oscillatorPhase = turns - std::floor(turns);
}

RAudioPluginHostSync::RAudioPluginHostSync() {
    InitializeParameters(groupRecord, lengthRecord, kLengths, kQuarterNote, phaseRecord, {});
    typeRecord.SetEnum(RTranslate("Type"), "synctype",
                       RTranslate("<name>Type</name> defines note type, such as straight notes or triplets."),
                       kTypes, 0);
}

double RAudioPluginHostSync::GetRate() const {
    // Each step down the list doubles the speed: "1 / 4" gives 2 to the power of 9 - 7, that is 4,
    // and triplets make it 6.
    return std::ldexp(kTypeFactors[typeRecord.GetIndex()], lengthRecord.GetIndex() - kWholeNote);
}

void RAudioPluginHostSync::ReadWriteXML(const RXmlContext& xml) {
    xml.Sparse("Enabled", enabled, false);
    // Stored as a power of two around the whole note, not as a list position: "1 / 4" is written
    // as 2, "128" as -7.
    lengthRecord.value.Edit([&](double& index) {
        int power = static_cast<int>(index) - kWholeNote;
        xml.Value("Length", power, 0, -kWholeNote, kWholeNote);
        index = power + kWholeNote;
    });
    typeRecord.value.Edit([&](double& index) {
        int type = static_cast<int>(index);
        xml.Sparse("Type", type, 0, 0, static_cast<int>(std::size(kTypes)) - 1);
        index = type;
    });
    xml.Sparse("Phase", phaseRecord.value, kStandardPhase, 0, 1);
}

void RAudioPluginHostSyncSimple::InitializeParameters(RPluginParameterInfo& group,
                                                      RPluginParameterInfo& newLength,
                                                      RPluginParameterInfo& newPhase,
                                                      const RString& keySuffix) {
    // Four entries for each length, so 36 is the straight quarter note.
    RAudioPluginHostSyncBase::InitializeParameters(group, newLength, kCombinedLengths.names, 4 * kQuarterNote,
                                                   newPhase, keySuffix);
}

double RAudioPluginHostSyncSimple::GetRate() const {
    const int index = length->GetIndex();
    // Splits the index as kCombinedLengths builds it: 37 is type 1 and length 9, so 1.25 * 4 gives
    // 5 turns in a whole note.
    return std::ldexp(kCombinedFactors[index % 4], index / 4 - kWholeNote);
}
