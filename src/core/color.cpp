#include "core/color.h"

#include "core/string_format.h"

RString RColor::ToHexString() const {
    return RStringFormat("{0x;02}{1x;02}{2x;02}{3x;02}") << red << green << blue << alpha;
}

RColor RColor::FromHexString(const RString& text) {
    uint64_t value = text.ToInteger(16);
    if (text.Length() != 8) value = value << 8 | 0xFF;
    const auto byte = [&](int index) { return static_cast<uint8_t>(value >> 8 * index); };
    return {.blue = byte(1), .green = byte(2), .red = byte(3), .alpha = byte(0)};
}
