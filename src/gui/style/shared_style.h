#pragma once
#include "core/string.h"

class RTexturedStyle;

// All editors of the process share one style, `GetDefaultStyle`. It is the built-in one until the user's
// choice is loaded.

RTexturedStyle& GetSharedStyle();

/// "Style.cfg", which holds the user's style, main colours and size factors.
RString GetStyleConfigurationPath();
/// Makes the shared style what the file says; a missing or damaged file means the defaults. Tells whether the
/// style changed, so that windows which are open have to be refreshed.
bool LoadStyleConfiguration();
void SaveStyleConfiguration();
