#pragma once
#include <array>

#include "plugin/parameters/parameter_info.h"

/// Places in the effect's table of parameters. Hosts, settings and presets count on them.
namespace Parameters {

enum Global { Depth, Saturation, Gain, Clipping };

constexpr int kFilters = 2;
constexpr int kFirstFilter = 4;
enum OfFilter {
    FilterPanel,
    Drive,
    DriveMode,
    FilterSaturation,
    GainOut,
    Clip,
    Frequency,
    FrequencyRange,
    Resonance,
    ResonanceRange,
    FilterGain,
    FilterGainRange,
    Character,
    CharacterRange,
    Trim,
    Quality,
    Type,
    FollowMIDIOffset,
    kFilterParameters
};
constexpr int PlaceOf(int filter, OfFilter parameter) {
    return kFirstFilter + filter * kFilterParameters + parameter;
}

enum Modulation {
    FollowerPanel = PlaceOf(kFilters, FilterPanel),
    FollowerDepth,
    FollowerAttack,
    FollowerRelease,
    FollowerRMS,
    FollowerMax,
    FollowerSideChain,
    OscillatorPanel,
    Rate,
    PhaseDifference,
    Invert,
    Sync,  // and its length and phase
    kCount = Sync + 3
};

using Table = std::array<RPluginParameterInfo, kCount>;

/// Fills the table but for the rate and the synchronisation, which come with the oscillator. Panels switch
/// the flags given.
void Fill(Table& table, std::array<RAtomicValue<bool>*, kFilters> filterFlags,
          RAtomicValue<bool>& followerFlag);

}  // namespace Parameters
