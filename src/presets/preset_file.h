#pragma once
#include <optional>

#include "xml/xml_item.h"

// A preset file is a tree of "Directory" and "preset" elements. A preset is stored plain, as its owner wrote
// it, or compressed into one short element, so that reading a large file stays cheap.

bool IsPreset(const RXmlItem& item);
bool IsPresetFolder(const RXmlItem& item);

/// The presets in the order in which they are counted: those of a folder come before those of its
/// sub-folders.
RArray<RXmlItem*> CollectPresets(const RXmlItem& root);

/// Compresses the plain presets below the root and returns their number. It stops at a preset without a name,
/// with the answer 0: kinds of presets that have no names stay plain.
int CompactPresets(RXmlItem& root);
/// The preset as its owner wrote it, whichever form it is stored in. Throws on damaged data.
RXmlItem ExpandPreset(const RXmlItem& preset);

/// What a list shows; nothing for a preset that has no name at all.
std::optional<RString> GetPresetName(const RXmlItem& preset);
