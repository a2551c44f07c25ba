#pragma once
#include <cstdint>

#include "core/string.h"

/// A colour in the order of a bitmap's bytes.
struct RColor {
    uint8_t blue = 0, green = 0, red = 0, alpha = 255;

    friend bool operator==(const RColor&, const RColor&) = default;

    /// With its alpha scaled; 255 changes nothing.
    RColor Faded(uint8_t opacity) const {
        return {blue, green, red, static_cast<uint8_t>((alpha + 1) * opacity >> 8)};
    }
    RColor Inverted() const {
        return {static_cast<uint8_t>(~blue), static_cast<uint8_t>(~green), static_cast<uint8_t>(~red), alpha};
    }

    /// "FF0000FF" is opaque red.
    RString ToHexString() const;
    /// Reads eight digits, or six for an opaque colour.
    static RColor FromHexString(const RString& text);

    struct HSV {
        uint8_t hue, saturation, value;  // red is at 0, green at 85, blue at 170
    };
    HSV RGBToHSV() const;
    /// Opaque.
    static RColor HSVToRGB(uint8_t hue, uint8_t saturation, uint8_t value);
};
