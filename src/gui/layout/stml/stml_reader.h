#pragma once
#include "core/string.h"

class RSTMLContainer;

/// Adds the items that the markup describes. Throws for broken markup; what came before the fault stays.
void ReadSTML(const RString& markup, bool singleLine, RSTMLContainer& document);
