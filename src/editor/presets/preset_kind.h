#pragma once
#include "editor/presets/preset_options.h"

// What the window and the menu do differently for presets with names and for those with pictures.

/// What a row shows for a stored preset. One that has no look, or a damaged one, gets no row.
std::optional<RContentDataPtr> DescribePreset(const RXmlItem& preset, const RPresetOptions& options,
                                              const RControl& shower);

/// Waits for a name that is not empty; false when the user cancels or `asker` has gone. Kinds with pictures
/// are not asked, and get none. `count` is the number of presets that the user sees.
bool AskNewPresetName(std::optional<RString>& name, const RPresetOptions& options, int count,
                      RControl& asker);
