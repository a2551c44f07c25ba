#pragma once
#include <optional>
#include <string>

#include "core/buffer.h"
#include "core/string.h"

/// The desktop's clipboard, which holds one format at a time. It is reached through the editor whose code is
/// running. Reading may wait a moment for another program; no events are handled meanwhile.
class RClipboard {
public:
    /// Text in UTF-16, ended by a zero character. Other programs get and give it as UTF-8.
    static constexpr uint32_t kUnicodeText = 13;
    /// Text of one byte a character, ended by a zero.
    static constexpr uint32_t kText = 1;

    /// The same name gives the same number; the empty one 0.
    static uint32_t RegisterFormat(const RString& name);
    /// Without bytes it changes nothing. Throws when there is no clipboard.
    static void SetData(uint32_t format, const RBuffer& data);
    /// Throws when the clipboard has nothing of this format.
    static RBuffer GetData(uint32_t format);
    static void SetText(const RString& text);
    /// Throws when there is none.
    static RString GetText();

    /// The way to the desktop, which the window system provides. Both throw when there is none.
    struct Access {
        void (*write)(const std::string& format, std::string bytes);
        std::optional<std::string> (*read)(const std::string& format);
    };
    static void SetAccess(const Access* access);
};
