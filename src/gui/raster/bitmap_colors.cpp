// The filters of a bitmap, with which a style gives its pictures the colours of its scheme.

#include <cmath>

#include "gui/raster/bitmap.h"

namespace {

constexpr uint8_t RColor::*kColorChannels[] = {&RColor::blue, &RColor::green, &RColor::red};
constexpr uint8_t RColor::*kAllChannels[] = {&RColor::blue, &RColor::green, &RColor::red, &RColor::alpha};

/// Cuts off a fraction; 0 for what is no number.
uint8_t LimitedToByte(double value) {
    // The limit comes before the cast, because converting a double beyond the byte's range is
    // undefined: 300 gives 255.
    return value > 0 ? static_cast<uint8_t>(std::min(value, 255.0)) : 0;
}

uint8_t Mixed(int old, int other, int weight) {
    // The weights add up to 255 but the shift divides by 256, so mixing 200 with 200 gives 199.
    return (old * (255 - weight) + other * weight) >> 8;
}

}  // namespace

RColor Colorized(RColor pixel, RColor color, bool withSaturation) {
    const RColor::HSV own = pixel.RGBToHSV(), wanted = color.RGBToHSV();
    // Brightness is the pixel's own, so light and shade of the picture survive the new hue.
    const RColor tinted = RColor::HSVToRGB(wanted.hue, (withSaturation ? wanted : own).saturation, own.value);
    for (auto channel : kColorChannels) pixel.*channel = Mixed(pixel.*channel, tinted.*channel, color.alpha);
    return pixel;
}

void RBitmap::Colorize(RColor color) {
    for (RColor& pixel : pixels) pixel = Colorized(pixel, color, false);
}

void RBitmap::ColorizeWithSaturation(RColor color) {
    for (RColor& pixel : pixels) pixel = Colorized(pixel, color, true);
}

void RBitmap::ChangeSaturation(int offset, float factor) {
    for (RColor& pixel : pixels) {
        const RColor::HSV own = pixel.RGBToHSV();
        // The fraction is cut before the offset is added: 101 with factor 0.5 and offset 10 gives
        // 50 + 10 = 60.
        const uint8_t saturation = LimitedToByte(double{std::trunc(own.saturation * factor)} + offset);
        const RColor changed = RColor::HSVToRGB(own.hue, saturation, own.value);
        for (auto channel : kColorChannels) pixel.*channel = changed.*channel;
    }
}

void RBitmap::ChangeContrast(int contrast, int brightness) {
    constexpr int64_t kMiddle = 127;
    for (int y = clip.top; y <= clip.bottom; y++)
        for (int x = clip.left; x <= clip.right; x++)
            for (auto channel : kColorChannels) {
                uint8_t& value = At(x, y).*channel;
                // Stretches the distance from the middle, in 64 bits because of the product. With
                // contrast 510 and brightness 10, 100 becomes -54 + 10 + 127 = 83, while 200
                // reaches 283 and is cut to 255.
                value = LimitedToByte((value - kMiddle) * contrast / 255 + brightness + kMiddle);
            }
}

void RBitmap::Soften(float amount) {
    const int weight = LimitedToByte(amount * 255);
    // Pixels on the border lack a neighbour and stay as they are.
    for (int y = 1; y < size.y - 1; y++)
        for (int x = 1; x < size.x - 1; x++)
            for (auto channel : kAllChannels) {
                // Works in place, so the upper and left neighbours are already softened. Each
                // quarter loses its fraction: four neighbours of 255 add up to 252.
                const auto quarter = [&](int dx, int dy) { return At(x + dx, y + dy).*channel / 4; };
                const int around = quarter(0, -1) + quarter(0, 1) + quarter(-1, 0) + quarter(1, 0);
                At(x, y).*channel = Mixed(At(x, y).*channel, around, weight);
            }
}

void RBitmap::FlipVertical() {
    // The middle row of an odd height stays: of five rows, 0 swaps with 4 and 1 with 3.
    for (int y = 0; y < size.y / 2; y++) std::swap_ranges(GetRow(y), GetRow(y + 1), GetRow(size.y - 1 - y));
}
