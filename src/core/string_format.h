#pragma once
#include <concepts>
#include <vector>

#include "core/string.h"

/// How one numbered placeholder, such as "{0;.1}" or "{2:04}", wants its argument shown.
struct RPlaceholder {
    int number = 0;
    bool hexadecimal = false;
    bool plusSign = false;
    int width = 0;
    char16_t fill = u' ';
    int precision = 4;

    /// Reads the placeholder whose "{" stands just before `at` and moves `at` behind its "}".
    static RPlaceholder Parse(const RString& format, int& at);
};

/// Builds a text from a format with numbered placeholders; arguments are pushed in the order of their
/// numbers: `RStringFormat("{0} of {1}") << 3 << 8`. "{{" is a brace, and "}" takes the next character as it
/// is.
class RStringFormat {
public:
    explicit RStringFormat(const RString& format);

    RStringFormat& operator<<(const RString& text);
    RStringFormat& operator<<(const char* text) { return *this << RString(text); }
    RStringFormat& operator<<(double value);
    template <std::signed_integral T>
    RStringFormat& operator<<(T value) {
        return PushInteger(value);
    }
    template <std::unsigned_integral T>
    RStringFormat& operator<<(T value) {
        return PushUnsigned(value);
    }

    /// The text as it stands; arguments that are still missing leave nothing.
    RString ToString() const { return output; }
    operator RString() const { return output; }

private:
    struct Slot {
        int position;  // in the output
        RPlaceholder placeholder;
    };
    RStringFormat& PushInteger(int64_t value);
    RStringFormat& PushUnsigned(uint64_t value);
    RStringFormat& Insert(const RString& text);

    /// Of several placeholders with one number, the last says how the argument is shown.
    RPlaceholder GetNext() const;

    std::vector<Slot> slots;  // in the order of the text
    RString output;
    int next = 0;
};
