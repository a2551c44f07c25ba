#pragma once
#include "core/string.h"

/// The characters that XML text holds as named references.
struct RXmlEntityTable {
    static std::u16string Escape(const RString& text);
    /// Unknown references stay as they are.
    static RString Decode(const RString& text);
};
