#pragma once
#include "core/name_table.h"

/// The names under which the framework's enumerations are stored, in the order of their values. Style files,
/// control descriptions, settings and presets hold these names letter for letter.
///
/// An enumeration that only one class knows has its table beside that class; those of modulators,
/// multiparameters and note controllers are in effect_enums.h.

// Drawing and styles.
extern const RNameTable kColorOps;
extern const RNameTable kAlignments;  // horizontal + 4 * vertical: 0 centre, 1 left or top, 2 right or bottom
extern const RNameTable kBitmapFills;

/// In a style or a control description an unknown name is a mistake to report, so these throw. An empty text
/// gives the value that a description leaves out.
int ParseColorOp(const RString& name);
int ParseAlignment(const RString& name);
int ParseBitmapFill(const RString& name);

// Controls and windows.
extern const RNameTable kControlTypes;
extern const RNameTable kCaptionTypes;
extern const RNameTable kModalValues;
extern const RNameTable kCheckBoxStates;
extern const RNameTable kHorizontalObjectLayouts;
extern const RNameTable kVerticalObjectLayouts;
extern const RNameTable kStdCursors;
extern const RNameTable kStdFonts;
extern const RNameTable kStdBitmaps;
extern const RNameTable kStdColors;
extern const RNameTable kStdIcons;
extern const RNameTable kStdMetrics;

// System.
extern const RNameTable kThreadPriorities;
extern const RNameTable kLanguages;
extern const RNameTable kCountries;

// Sound and its editor.
extern const RNameTable kAttackReleaseModes;
extern const RNameTable kReleaseTimeModes;
extern const RNameTable kFilterTypes;  // of an equalizer band
extern const RNameTable kLowPassSlopes;
extern const RNameTable kHighPassSlopes;
extern const RNameTable kGraphPointTypes;
extern const RNameTable kGraphSmoothingTypes;
extern const RNameTable kSignalGeneratorModes;
extern const RNameTable kSignalGeneratorShapes;
extern const RNameTable kChannelModes;
extern const RNameTable kEditorModes;
