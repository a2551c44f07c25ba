#include "values/effect_enums.h"

namespace {
constexpr const char* rangeModes[] = {"Up and down", "Full range", "Up only", "Down only", "Interval"};
constexpr const char* followerModes[] = {"Linear", "Squared", "Logarithmic", "Direct"};
constexpr const char* envelopeModes[] = {"MIDI", "Audio"};
constexpr const char* multiParameterModes[] = {"Normal", "Switch", "Trigger", "Banks"};
constexpr const char* multiParameterValueModes[] = {"Percents", "By first parameter"};
constexpr const char* modulatorModes[] = {"Normal", "Envelope", "MIDI Envelope", "Random", "Pitch"};
constexpr const char* noteControllerModes[] = {
    "Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch", "Switch (all octaves)",
};
}  // namespace

constexpr RNameTable kRangeModes = rangeModes;
constexpr RNameTable kFollowerModes = followerModes;
constexpr RNameTable kEnvelopeModes = envelopeModes;
constexpr RNameTable kMultiParameterModes = multiParameterModes;
constexpr RNameTable kMultiParameterValueModes = multiParameterValueModes;
constexpr RNameTable kModulatorModes = modulatorModes;
constexpr RNameTable kNoteControllerModes = noteControllerModes;
