/*
 * Turns a position in a table of filter types into a filter and into the list of settings that it
 * uses. A row says which class to build and with what numbers; the names, `UsesOf` and
 * `CreateFilter` all draw on the same rows, so one index fits all three. `CreateFilter` builds the
 * filter inside its holder and numbers it, but leaves the design to the caller. Positions are not
 * checked: they must exist in the table.
 */
#include "dsp/generalizedfilter/filter_factory.h"

#include <algorithm>
#include <atomic>
#include <iterator>

namespace RGeneralizedFilter {

namespace {

using enum FilterType;
// The order matters: `UsesOf` takes everything after `Steep` to have a character.
enum Made { Single, Steep, Harmonics, Scream, BandScream, Formant, Comb, Polymorph };
enum Spacing { Octaves, Multiples };

/// One type: its name, and what it is made of.
struct Row {
    const char* name;
    Made made;
    // What it may be depends on `made`, and `LastOf` holds the upper limit. `Single` types don't
    // read it.
    int number;  // of steep sections; or which vowel, taps or taps in front; or 1 for swapped peaks
    FilterType kind = LowPass;
    Spacing peaks = Octaves;
};

// The linear Over-X and Band-X have always sounded like their twins; only their stored names differ.
constexpr Row kRows[] = {
    {"LP 6", Single, 1, LowPass6},
    {"LP 12", Single, 1, LowPass},
    {"LP 24", Steep, 2, LowPass},
    {"LP 36", Steep, 3, LowPass},
    {"LP 48", Steep, 4, LowPass},
    {"LP 60", Steep, 5, LowPass},
    {"LP 72", Steep, 6, LowPass},
    {"LP 84", Steep, 7, LowPass},
    {"LP 96", Steep, 8, LowPass},
    {"LP 108", Steep, 9, LowPass},
    {"LP 120", Steep, 10, LowPass},
    {"HP 6", Single, 1, HighPass6},
    {"HP 12", Single, 1, HighPass},
    {"HP 24", Steep, 2, HighPass},
    {"HP 36", Steep, 3, HighPass},
    {"HP 48", Steep, 4, HighPass},
    {"HP 60", Steep, 5, HighPass},
    {"HP 72", Steep, 6, HighPass},
    {"HP 84", Steep, 7, HighPass},
    {"HP 96", Steep, 8, HighPass},
    {"HP 108", Steep, 9, HighPass},
    {"HP 120", Steep, 10, HighPass},
    {"BP 12", Steep, 1, BandPass},
    {"BP 24", Steep, 2, BandPass},
    {"BP 36", Steep, 3, BandPass},
    {"BP 48", Steep, 4, BandPass},
    {"BP 60", Steep, 5, BandPass},
    {"BP 72", Steep, 6, BandPass},
    {"BP 84", Steep, 7, BandPass},
    {"BP 96", Steep, 8, BandPass},
    {"BP 108", Steep, 9, BandPass},
    {"BP 120", Steep, 10, BandPass},
    {"Notch 12", Steep, 1, Notch},
    {"Notch 24", Steep, 2, Notch},
    {"Notch 36", Steep, 3, Notch},
    {"Notch 48", Steep, 4, Notch},
    {"Notch 60", Steep, 5, Notch},
    {"Notch 72", Steep, 6, Notch},
    {"Notch 84", Steep, 7, Notch},
    {"Notch 96", Steep, 8, Notch},
    {"Notch 108", Steep, 9, Notch},
    {"Notch 120", Steep, 10, Notch},
    {"Peak", Single, 1, Peak},
    {"Low shelf", Single, 1, LowShelf},
    {"High shelf", Single, 1, HighShelf},
    {"Harmonics", Harmonics, 0, Peak},
    {"Harmonics (swap)", Harmonics, 1, Peak},
    {"Harmonics linear", Harmonics, 0, Peak, Multiples},
    {"Harmonics linear (swap)", Harmonics, 1, Peak, Multiples},
    {"Sub-X 12", Scream, 1, LowPass},
    {"Sub-X 24", Scream, 2, LowPass},
    {"Sub-X 36", Scream, 3, LowPass},
    {"Sub-X 48", Scream, 4, LowPass},
    {"Sub-X 12 linear", Scream, 1, LowPass, Multiples},
    {"Sub-X 24 linear", Scream, 2, LowPass, Multiples},
    {"Sub-X 36 linear", Scream, 3, LowPass, Multiples},
    {"Sub-X 48 linear", Scream, 4, LowPass, Multiples},
    {"Over-X 12", Scream, 1, HighPass},
    {"Over-X 24", Scream, 2, HighPass},
    {"Over-X 36", Scream, 3, HighPass},
    {"Over-X 48", Scream, 4, HighPass},
    {"Over-X 12 linear", Scream, 1, HighPass},
    {"Over-X 24 linear", Scream, 2, HighPass},
    {"Over-X 36 linear", Scream, 3, HighPass},
    {"Over-X 48 linear", Scream, 4, HighPass},
    {"Band-X 12", BandScream, 1},
    {"Band-X 24", BandScream, 2},
    {"Band-X 36", BandScream, 3},
    {"Band-X 48", BandScream, 4},
    {"Band-X 12 linear", BandScream, 1},
    {"Band-X 24 linear", BandScream, 2},
    {"Band-X 36 linear", BandScream, 3},
    {"Band-X 48 linear", BandScream, 4},
    {"Formant A", Formant, 0},
    {"Formant E", Formant, 1},
    {"Formant I", Formant, 2},
    {"Formant O", Formant, 3},
    {"Formant U", Formant, 4},
    {"Comb 1", Comb, 0},
    {"Comb 2", Comb, 1},
    {"Comb 3", Comb, 2},
    {"Comb 4", Comb, 3},
    {"Comb 5", Comb, 4},
    {"Comb 6", Comb, 5},
    {"Comb 7", Comb, 6},
    {"Comb 8", Comb, 7},
    {"Diffuser 1", Comb, 8},
    {"Diffuser 2", Comb, 9},
    {"Diffuser 3", Comb, 10},
    {"Diffuser 4", Comb, 11},
    {"Diffuser 5", Comb, 12},
    {"Diffuser 6", Comb, 13},
    {"Diffuser 7", Comb, 14},
    {"Diffuser 8", Comb, 15},
    {"Polymorph 1", Polymorph, 0},
    {"Polymorph 2", Polymorph, 1},
    {"Polymorph 3", Polymorph, 2},
    {"Polymorph 4", Polymorph, 4},
};

// Collects the names at compile time in the order of the rows, so that a position in the name
// table is also the row of that type.
constexpr auto kNames = [] {
    struct {
        const char* texts[std::size(kRows)];
    } names{};
    for (size_t i = 0; i < std::size(kRows); i++) names.texts[i] = kRows[i].name;
    return names;
}();

// Indexed by `number` of the formant rows. The first two values are the range of the first formant
// in Hz, the third places the second formant: with the character in the middle, 220 Hz goes with
// 220 * 85 / 33, about 567 Hz.
constexpr Vowel kVowels[] = {
    {220, 1980, 85. / 33}, {530. / 3, 1590, 185. / 53}, {400. / 3, 1200, 5},
    {100, 900, 2.9},       {160, 1600, 1.875},
};

// Indexed by `number` of the comb rows: tap count, length factor, ratios, gains. The count must
// match the lists, as a higher one would add silent taps and still lower the feedback, which is
// divided by it. The length factor has to reach the largest ratio, or low frequencies get their
// delays cut: 211 / 31 is about 6.8 and fits into 8 periods.
constexpr CombTaps kTaps[] = {
    {1, 2, {1}, {1}},
    {1, 2, {1}, {-1}},
    {2, 2, {2. / 3, 3. / 2}, {-1, 0.9}},
    {2, 2, {2. / 3, 3. / 2}, {1, -0.9}},
    {2, 2, {1, 4. / 3}, {-1, 0.9}},
    {2, 2, {1, 5. / 3}, {1, -0.9}},
    {3, 2, {1, 4. / 3, 4. / 5}, {-1, 0.9, -0.8}},
    {6, 2, {1, 4. / 3, 7. / 5, 11. / 7, 13. / 11, 17. / 13}, {-1, 1, -1, 1, -1, 1}},
    {6, 5, {1, 7. / 5, 19. / 7, 37. / 13, 59. / 17, 89. / 19}, {1, 0.9, -1, -0.9, -0.8, 0.8}},
    {6, 5, {1, 7. / 3, 17. / 7, 31. / 11, 61. / 17, 83. / 19}, {1, -0.9, -1, 0.9, -0.8, 0.8}},
    {7, 6, {1, 11. / 5, 19. / 5, 37. / 11, 59. / 19, 97. / 19, 101. / 23}, {1, 0.9, 1, -1, -0.9, -1, 0.8}},
    {8,
     6,
     {1, 11. / 7, 23. / 11, 41. / 13, 61. / 17, 83. / 19, 97. / 23, 113. / 19},
     {1, 0.9, 1, -1, -0.9, -0.8, 0.8, -1}},
    {8,
     6,
     {1, 13. / 7, 29. / 11, 43. / 13, 59. / 17, 89. / 19, 101. / 23, 109. / 19},
     {-1, 1, 1, 1, -1, -0.9, 0.9, -1}},
    {8,
     5,
     {1, 11. / 5, 23. / 11, 31. / 13, 67. / 17, 79. / 19, 107. / 23, 127. / 29},
     {1, 0.9, 1, -1, -0.9, 0.8, -0.8, -1}},
    {10,
     6,
     {1, 11. / 5, 29. / 11, 41. / 11, 59. / 17, 97. / 19, 109. / 27, 127. / 23, 137. / 29, 149. / 31},
     {1, -0.9, 1, 1, -0.9, -0.8, -0.8, 1, -0.9, 0.9}},
    {12,
     8,
     {1, 13. / 5, 31. / 13, 47. / 11, 61. / 17, 79. / 19, 97. / 27, 113. / 23, 127. / 29, 149. / 31,
      199. / 37, 211. / 31},
     {-1, -0.9, -1, 1, 0.9, -0.8, 0.8, 1, -0.9, 0.9, 1, -1}},
};

/// The highest number in a row that there is a place for.
constexpr int LastOf(Made made) {
    if (made == Formant) return std::size(kVowels) - 1;
    if (made == Comb) return std::size(kTaps) - 1;
    // The comparison counts as 1, so the high-pass takes one section from the limit.
    return RFilterCascade::kMostSections - (made == BandScream);  // which has a high-pass in front
}
// A number that is too high stops the build here, which is why `CreateFilter` can index the vowels
// and taps without a check.
static_assert(std::ranges::all_of(kRows, [](const Row& row) { return row.number <= LastOf(row.made); }));

// Atomic, so that filters made on two threads at once still get different numbers. The first one
// gets 1, as 0 stands in holders without a filter and in channels that none has prepared.
std::atomic<uint32_t> filtersMade = 0;

}  // namespace

// Initialised before any code runs, so static objects elsewhere can use it whatever their order of
// construction.
constinit const RNameTable kGeneralizedFilterTypes = kNames.texts;

FilterTypeUses UsesOf(int type) {
    const Row& row = kRows[type];
    const bool character = row.made > Steep;
    // Combs need their own test for resonance because their rows leave `kind` at `LowPass`, which
    // would claim one. The gain test leans on the order of `FilterType`: kinds up to `HighShelf`
    // have a gain.
    return {
        .resonance = row.made != Comb && row.kind != LowPass6 && row.kind != HighPass6,
        .gain = character || row.kind <= HighShelf,
        .character = character,
        .steadyCharacter = row.made == Polymorph,
        .isComb = row.made == Comb,
    };
}

// The new filter replaces the old one in the same storage, so references from `GetFilter` end
// here. After true, the caller must design the filter: `designed` still holds what the old one
// got, and comparing with it, as `ProcessSweep` does, could skip the design.
bool FilterHolder::CreateFilter(int newType) {
    // Positions are compared, not contents: going from "Over-X 12" to its linear twin makes a new
    // filter though both rows build the same.
    if (type == newType) return false;
    const Row& row = kRows[newType];
    switch (row.made) {
        case Single:
            Make<Filter_BiQuad>(row.kind);
            break;
        case Steep:
            Make<Filter_Steep>(row.kind, row.number);
            break;
        case Harmonics:
            Make<Filter_Harmonics>(row.peaks == Multiples, row.number == 1);
            break;
        case Scream:
            Make<Filter_Scream>(row.kind, row.number, row.peaks == Multiples);
            break;
        case BandScream:
            // Neither `kind` nor `peaks` is passed on, so what these rows hold there has no effect
            // on the sound.
            Make<Filter_BandScream>(row.number);
            break;
        case Formant:
            Make<Filter_Formant>(kVowels[row.number]);
            break;
        case Comb:
            Make<Filter_Comb>(kTaps[row.number]);
            break;
        case Polymorph:
            // 0 picks a class of its own; the other rows hand over 1, 2 and 4.
            if (row.number == 0)
                Make<Filter_Polymorph>();
            else
                Make<Filter_PolymorphComb>(row.number);
    }
    type = newType;
    number = ++filtersMade;
    return true;
}

}  // namespace RGeneralizedFilter
