#pragma once
#include "core/name_table.h"

/// The modes of modulators, multiparameters and note controllers, and the names under which settings and
/// presets store them. An unknown name stands for the first value.

/// How a modulation target maps the modulation onto its range.
enum class RRangeMode { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
enum class RLFOFollowerMode { Linear, Squared, Logarithmic, Direct };
enum class RLFOEnvelopeMode { Midi, Audio };
enum class RMultiParameterMode { Normal, Switch, Trigger, Banks };
enum class RMultiParameterValueMode { Percents, ByFirstParameter };
enum class RLFOMode { Normal, Envelope, MidiEnvelope, Random, Pitch };
enum class RNoteControllerMode { Linear, Logarithmic, OnOff, OnOffAllOctaves, Switch, SwitchAllOctaves };

extern const RNameTable kRangeModes;
extern const RNameTable kFollowerModes;
extern const RNameTable kEnvelopeModes;
extern const RNameTable kMultiParameterModes;
extern const RNameTable kMultiParameterValueModes;
extern const RNameTable kModulatorModes;
extern const RNameTable kNoteControllerModes;
