#pragma once
#include "xml/xml_item.h"

/// Crosses another object's settings into the target, each text, element and attribute by chance. The source
/// is used up. Without `deep` an element is either kept or replaced as a whole.
void RandomizeSettingsItem(RXmlItem& target, RXmlItem& source, bool deep);
