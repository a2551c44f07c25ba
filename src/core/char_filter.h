/*
 * Decides character by character whether a text may contain it, and defines the ready-made
 * filters. Position and order are not looked at, so `IntegerFilter` also accepts each character of
 * "1-2".
 */
#pragma once
#include <cstdint>

/// Which characters may stand in a text, as it is typed or afterwards (`RString::Filter`).
struct RCharFilter {
    enum Kind : uint8_t { Letters = 1, Digits = 2, Separators = 4, HexLetters = 8, Others = 16 };

    uint8_t kinds;                ///< groups of keys that an on-screen keyboard offers
    const char* separators = "";  ///< accepted besides the kinds

    constexpr bool Accept(char16_t c) const {
        if (kinds & Others) return true;
        // Setting this bit turns A to Z into a to z, and nothing else lands in that range.
        const char16_t lower = c | 0x20;
        if (kinds & Digits && c >= u'0' && c <= u'9') return true;
        if (kinds & Letters && lower >= u'a' && lower <= u'z') return true;
        if (kinds & HexLetters && lower >= u'a' && lower <= u'f') return true;
        // The `Separators` bit is not consulted: `IntegerFilter` lacks it and still accepts its
        // "-". The list ends at its zero, so it must not be null.
        for (const char* allowed = separators; *allowed; allowed++)
            if (c == static_cast<char16_t>(*allowed)) return true;
        return false;
    }

    // Only declared here, because the type is still incomplete inside its own body.
    static const RCharFilter AllFilter, LettersFilter, AlphaStrictFilter, AlphaFilter, IntegerFilter,
        FloatFilter, IntegerHexaFilter;
};

inline constexpr RCharFilter RCharFilter::AllFilter = {Letters | Digits | Separators | Others};
inline constexpr RCharFilter RCharFilter::LettersFilter = {Letters};
inline constexpr RCharFilter RCharFilter::AlphaStrictFilter = {Letters | Digits};
inline constexpr RCharFilter RCharFilter::AlphaFilter = {Letters | Digits | Separators, "-. "};
inline constexpr RCharFilter RCharFilter::IntegerFilter = {Digits, "-"};
inline constexpr RCharFilter RCharFilter::FloatFilter = {Digits | Separators, "-.,"};
inline constexpr RCharFilter RCharFilter::IntegerHexaFilter = {Digits | HexLetters};
