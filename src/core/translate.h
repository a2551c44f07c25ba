#pragma once
#include "core/string.h"

/// The place where a translation of the program's own texts would step in; there is none, so texts stay
/// English.
inline RString RTranslate(const RString& text) {
    return text;
}
