#pragma once
#include "gui/controls/content_data.h"

/// A caption that shows one of the library's own masks, alone or in front of a text.
RContentDataPtr CreateBuiltInMaskContent(const char* resource, const RString& text = {});
