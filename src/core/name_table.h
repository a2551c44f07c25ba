#pragma once
#include <span>

#include "core/string.h"

/// The names under which the values of one enumeration are stored; the position is the value.
class RNameTable {
public:
    constexpr RNameTable() = default;
    template <size_t N>
    constexpr RNameTable(const char* const (&names)[N]) : names(names) {}

    int Count() const { return static_cast<int>(names.size()); }
    /// The empty text for a value without a name.
    RString NameOf(int value) const { return value >= 0 && value < Count() ? names[value] : ""; }
    /// The value of a name, compared without regard to case; `missing` when no name matches.
    int Find(const RString& name, int missing) const {
        if (!name.IsEmpty())
            for (int i = 0; i < Count(); i++)
                if (name.EqualsNoCase(names[i])) return i;
        return missing;
    }

private:
    std::span<const char* const> names;
};
