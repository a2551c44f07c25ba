/*
 * Converts colours to and from hex text and between RGB and HSV, in integer arithmetic with every
 * component in one byte. The hue circle is divided into six sectors.
 */
#include "core/color.h"

#include <algorithm>

#include "core/string_format.h"

RString RColor::ToHexString() const {
    return RStringFormat("{0x;02}{1x;02}{2x;02}{3x;02}") << red << green << blue << alpha;
}

RColor RColor::FromHexString(const RString& text) {
    uint64_t value = text.ToInteger(16);
    // Moves six digits up to make room for an opaque alpha: "FF8000" becomes 0xFF8000FF.
    if (text.Length() != 8) value = value << 8 | 0xFF;
    const auto byte = [&](int index) { return static_cast<uint8_t>(value >> 8 * index); };
    return {.blue = byte(1), .green = byte(2), .red = byte(3), .alpha = byte(0)};
}

RColor::HSV RColor::RGBToHSV() const {
    const uint8_t value = std::max({blue, green, red});
    const int spread = value - std::min({blue, green, red});
    // Greys have no hue, and their spread of 0 must not become a divisor.
    if (spread == 0) return {0, 0, value};
    const auto turn = [&](int difference) { return difference * 255 / (6 * spread); };
    const int hue = red == value     ? turn(green - blue)
                    : green == value ? 85 + turn(blue - red)
                                     : 170 + turn(red - green);
    // A negative hue wraps around the circle: magenta gives -42, stored as 214.
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(spread * 255 / value), value};
}

RColor RColor::HSVToRGB(uint8_t hue, uint8_t saturation, uint8_t value) {
    const auto dimmed = [&](int part) {
        return static_cast<uint8_t>((255 - ((saturation + 1) * part >> 8)) * (value + 1) >> 8);
    };
    // The quotient by 256 is the sector, at most 1530 / 256 = 5, and the remainder the position in
    // it. Hue 85 gives 510: sector 1, position 254, almost pure green.
    const int within = 6 * hue % 256;
    const uint8_t low = dimmed(255), falling = dimmed(within), rising = dimmed(255 - within);
    const RColor sectors[] = {{low, rising, value},  {low, value, falling}, {rising, value, low},
                              {value, falling, low}, {value, low, rising},  {falling, low, value}};
    return sectors[6 * hue / 256];
}
