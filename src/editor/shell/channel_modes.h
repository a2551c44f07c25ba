#pragma once
#include "plugin/audio_plugin.h"

class REditor;

constexpr int kChannelModeCount = static_cast<int>(RChannelMode::Surround) + 1;

/// Name and description of a mode, as markup.
RString BuildHelpParagraph(RChannelMode mode);
/// Also prepares processing.
void SetChannelMode(RAudioPlugin& plugin, RChannelMode mode);
/// The caption button that shows the mode and offers the others.
void AddChannelModeButton(REditor& editor);
