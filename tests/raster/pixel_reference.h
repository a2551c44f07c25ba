/*
 * Supplies the raster tests with repeatable noise and a plain model of the color operations.
 * ReferencePixel combines one pixel with one color in truncating integer arithmetic, including the
 * small losses that the kernels are expected to show. For Color it works out the hue of the color
 * and has ReferenceHSV rebuild the pixel with it.
 */
#pragma once
#include <algorithm>
#include <ostream>
#include <random>

#include "gui/raster/bitmap.h"
#include "gui/raster/drawing_enums.h"

// The unary plus promotes each channel to int; a uint8_t would be written as a character.
inline void PrintTo(const RColor& color, std::ostream* out) {
    *out << "BGRA " << +color.blue << ' ' << +color.green << ' ' << +color.red << ' ' << +color.alpha;
}

/// Random bytes, among them plenty of 0 and 255.
inline RBitmap NoisyBitmap(int width, int height, unsigned seed) {
    std::mt19937 random(seed);
    // Of the 330 remainders 38 end at 0 and 38 at 255. The standard fixes the sequence of mt19937
    // and no std distribution is used, so a seed gives the same bytes on each platform.
    const auto byte = [&] { return uint8_t(std::clamp(int(random() % 330) - 37, 0, 255)); };
    RBitmap bitmap(width, height);
    for (RColor& pixel : bitmap.GetPixels()) pixel = {byte(), byte(), byte(), byte()};
    return bitmap;
}

inline RColor ReferenceHSV(int h, int s, int v) {
    const auto part = [&](int amount) { return uint8_t((255 - amount) * (v + 1) / 256); };
    // 6 * h / 256 picks one of six sectors and f is the place within it. Hue 170 gives 1020,
    // sector 3 and f = 252; with s = 255 and v = 200 that makes blue 200, green 2, red 0. With s =
    // 0 all parts equal v, so grey stays grey.
    const int f = 6 * h % 256;
    const uint8_t top = v, p = part(s), q = part((s + 1) * f / 256), t = part((s + 1) * (255 - f) / 256);
    switch (6 * h / 256) {
        case 0:
            return {p, t, top};
        case 1:
            return {p, top, q};
        case 2:
            return {t, top, p};
        case 3:
            return {top, q, p};
        case 4:
            return {top, p, t};
        default:
            return {q, p, top};
    }
}

/// Every operation on one pixel, spelled out channel by channel and without regard to speed.
inline RColor ReferencePixel(RColorOp op, RColor pixel, RColor color, int opacity) {
    using enum RColorOp;
    // Adding 1 lets alpha 255 pass the opacity on unchanged.
    const int a = (color.alpha + 1) * opacity / 256;
    if (op == Copy || (op == Overlay && pixel.alpha == 0))
        return {color.blue, color.green, color.red, uint8_t(a)};

    const int sMax = std::max({color.blue, color.green, color.red});
    const int sRange = sMax - std::min({color.blue, color.green, color.red});
    const int dMax = std::max({pixel.blue, pixel.green, pixel.red});
    const int dRange = dMax - std::min({pixel.blue, pixel.green, pixel.red});
    // Negative when red leads and blue exceeds green: blue 200, green 0, red 200 gives -42, which
    // the cast below wraps to 214, in the last sector.
    const int hue = sRange == 0           ? 0
                    : color.red == sMax   ? (color.green - color.blue) * 255 / (6 * sRange)
                    : color.green == sMax ? 85 + (color.blue - color.red) * 255 / (6 * sRange)
                                          : 170 + (color.red - color.green) * 255 / (6 * sRange);
    const RColor tinted =
        ReferenceHSV(uint8_t(hue), uint8_t(dRange ? dRange * 255 / dMax : 0), uint8_t(dMax));

    RColor result = pixel;
    for (const auto channel : {&RColor::blue, &RColor::green, &RColor::red}) {
        const int d = pixel.*channel, s = color.*channel;
        const auto byte = [](int value) { return std::clamp(value, 0, 255); };
        const auto blend = [&](int t) { return (byte(t) * a + d * (255 - a)) / 256; };
        // Scales the channels so that the largest becomes `value`: 10, 20, 40 raised to 80 become
        // 20, 40, 80. Black has no proportions to keep, so each channel takes the value.
        const auto atValue = [&](int value) { return dMax ? d * byte(value) / dMax : byte(value); };
        const int up = (s + 1) * a / 256, down = (256 - s) * a / 256;
        result.*channel = [&] {
            switch (op) {
                case Alphablend:
                case Overlay:
                    return blend(s);
                case Modulate:
                    return blend((d + 1) * s / 256);
                case Color:
                    return blend(tinted.*channel);
                case Invert:
                    return blend(255 - d);
                case Add:
                    return byte(d + up);
                case Subtract:
                    return byte(d - up);
                case Lighten:
                    return atValue(dMax + (sMax + 1) * a / 256);
                case Darken:
                    return atValue(dMax - (256 - sMax) * a / 256);
                case Difference:
                    // A negative difference is cut to 0, not turned positive.
                    return blend(s - d);
                case IncContrast:
                    // The slope around 127 runs from 17 at s = 0 down to 1 at s = 255.
                    return blend(127 + (4335 - 16 * s) * (d - 127) / 255);
                case DecContrast:
                    return blend(127 + s * (d - 127) / 255);
                case LightenByContrast:
                    // At 255 the divisor would be 0.
                    return up == 255 ? 255 : byte(d * 255 / (255 - up));
                case DarkenByContrast:
                    return down == 255 ? 0 : byte((d - down) * 255 / (255 - down));
                case AddAndOverflow:
                    return (d + s) % 256;
                default:
                    return d;
            }
        }();
    }
    if (op == Overlay) result.alpha = std::min(pixel.alpha + a, 255);
    return result;
}
