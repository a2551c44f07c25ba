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

constinit const RNameTable kRangeModes = rangeModes;
constinit const RNameTable kFollowerModes = followerModes;
constinit const RNameTable kEnvelopeModes = envelopeModes;
constinit const RNameTable kMultiParameterModes = multiParameterModes;
constinit const RNameTable kMultiParameterValueModes = multiParameterValueModes;
constinit const RNameTable kModulatorModes = modulatorModes;
constinit const RNameTable kNoteControllerModes = noteControllerModes;
