#pragma once
#include "xml/xml_item.h"

struct RPresetMerge {
    int added = 0;
    int skipped = 0;  // the target had a preset of that name in the same folder
};

/// Brings over what the target lacks, folder by folder; where both have a preset of one name, the target's
/// stays. Added presets are marked with the exchange index.
RPresetMerge MergePresetTrees(RXmlItem& target, const RXmlItem& source, int exchangeIndex);
