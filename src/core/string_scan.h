#pragma once
#include <array>
#include <concepts>

#include "core/string_format.h"

/// Reads the numbers back out of a text that `RStringFormat` could have written:
/// `RStringScan("{0;.1} dB", text) >> level`. Fields come in the order of their numbers.
///
/// Matching stops at the first difference and keeps what it found; `GetFieldCount` tells how far it came.
class RStringScan {
public:
    RStringScan(const RString& pattern, const RString& text);

    /// The placeholders that were reached, up to the first one that a short integer could not be read from.
    int GetFieldCount() const { return found; }

    /// Beyond the fields that were found, the variable keeps its value.
    template <std::integral T>
    RStringScan& operator>>(T& value) {
        if (next >= found) return *this;
        const Field& field = fields[next++];
        int used = 0;
        value = static_cast<T>(field.text.ToInteger(field.hexadecimal ? 16 : 10, &used));
        if (used == 0 && sizeof(T) < sizeof(int64_t)) found = --next;
        return *this;
    }
    template <std::floating_point T>
    RStringScan& operator>>(T& value) {
        if (next < found) value = static_cast<T>(fields[next++].text.ToDouble());
        return *this;
    }

private:
    struct Field {
        RString text;
        bool hexadecimal = false;
    };
    std::array<Field, 32> fields;
    int found = 0, next = 0;
};
