#pragma once
#include "core/exception.h"
#include "core/translate.h"

/// The code of an exception about a file that was read but makes no sense.
constexpr int kInvalidContentsCode = 256;

/// Throws "Invalid file contents. " and what is wrong with them.
[[noreturn]] inline void ThrowInvalidContents(const char* detail) {
    throw RException(RTranslate("Invalid file contents. ") + RTranslate(detail), kInvalidContentsCode);
}
