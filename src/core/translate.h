#pragma once
#include "core/string.h"

/// One of the program's own texts in the user's language: the text itself, unless an installed
/// `RTranslationTable` knows it in this context.
RString RTranslate(const RString& text, const RString& context = {});
