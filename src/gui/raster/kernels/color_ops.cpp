/*
 * Holds the arithmetic of the colour operations. Each operation is a template argument, from which
 * the compiler makes three loops: one colour at one opacity, one colour with a coverage per pixel,
 * and a row of source colours. Find returns the three as one RCombiner. Copy, Alphablend and
 * kSourceOver also have a path for four pixels at once, which must give the same result as
 * Combine, because the pixels left over at the end of a run go through BlendPixel.
 */
#include "gui/raster/kernels/color_ops.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <utility>

#include "gui/raster/drawing_enums.h"
#include "gui/raster/kernels/kernels.h"

// The sixteen operations divide by 256 where 255 would be right, so a blend loses one step, even at weight 0.

namespace {

using enum RColorOp;

/// Two bytes multiplied as fractions; 255 leaves the other one as it is.
int Scale(int value, int factor) {
    return ((value + 1) * factor) >> 8;
}

/// `T` is int, or a vector of 16-bit numbers.
template <class T>
T Blend(T under, T over, T weight) {
    return (over * weight + under * (255 - weight)) >> 8;
}

/// Rounds, and loses nothing.
template <class T>
T BlendExactly(T under, T over, T weight) {
    // The sum is at most 255 * 255 + 128 = 65153, and the next line adds at most 254, so 16 bits
    // are enough. Under 200 at weight 0: 51128, then 51327, then 200 again.
    const T sum = over * weight + under * (255 - weight) + 128;
    return (sum + (sum >> 8)) >> 8;
}

// Stretches the distance from 127: factor 510 takes 150 to 173, 255 changes nothing and 0 gives
// 127.
int Contrast(int channel, int factor) {
    return std::clamp(127 + (channel - 127) * factor / 255, 0, 255);
}

int Value(RColor color) {
    return std::max({color.blue, color.green, color.red});
}

/// The same hue and saturation at another brightness.
RColor WithValue(RColor color, int value) {
    const int old = Value(color);
    // Black has no hue to keep and becomes grey. Otherwise no channel exceeds `old`, so none can
    // exceed `value`.
    const auto scaled = [&](int channel) { return uint8_t(old ? channel * value / old : value); };
    return {scaled(color.blue), scaled(color.green), scaled(color.red), color.alpha};
}

/// The operations that treat each channel by itself: `s` is combined into `d`.
template <RColorOp op>
uint8_t CombineChannel(int d, int s, int weight) {
    if constexpr (op == Alphablend) return Blend(d, s, weight);
    if constexpr (op == kSourceOver) return BlendExactly(d, s, weight);
    if constexpr (op == Modulate) return Blend(d, Scale(d, s), weight);
    if constexpr (op == Invert) return Blend(d, 255 - d, weight);
    if constexpr (op == Add) return std::min(d + Scale(s, weight), 255);
    if constexpr (op == Subtract) return std::max(d - Scale(s, weight), 0);
    if constexpr (op == Difference) return Blend(d, std::max(s - d, 0), weight);
    // White gives factor 255, which keeps the contrast; black gives 17 times that.
    if constexpr (op == IncContrast) return Blend(d, Contrast(d, 17 * 255 - 16 * s), weight);
    if constexpr (op == DecContrast) return Blend(d, Contrast(d, s), weight);
    // Ignores the weight and wraps around: 200 + 100 gives 44.
    if constexpr (op == AddAndOverflow) return d + s;
    if constexpr (op == LightenByContrast) {
        const int cut = Scale(s, weight);
        // A cut of 128 takes 100 to 200. A cut of 255 would divide by zero and so counts as full
        // brightness.
        return cut < 255 ? std::min(d * 255 / (255 - cut), 255) : 255;
    }
    if constexpr (op == DarkenByContrast) {
        const int cut = Scale(255 - s, weight);
        // The mirror image: a cut of 128 takes 200 to 144, and whatever is below the cut becomes
        // 0.
        return cut < 255 ? std::max((d - cut) * 255 / (255 - cut), 0) : 0;
    }
}

template <RColorOp op>
RColor Combine(RColor pixel, RColor color, int weight) {
    if constexpr (op == Copy) {
        color.alpha = weight;
        return color;
    } else if constexpr (op == Overlay) {
        // A fully transparent pixel has no visible colour to blend with, so it takes the new one
        // unmixed.
        if (pixel.alpha == 0) return Combine<Copy>(pixel, color, weight);
        pixel.alpha = std::min(pixel.alpha + weight, 255);
        return Combine<Alphablend>(pixel, color, weight);
    } else if constexpr (op == Color) {
        const RColor::HSV old = pixel.RGBToHSV();
        const RColor tinted = RColor::HSVToRGB(color.RGBToHSV().hue, old.saturation, old.value);
        return Combine<Alphablend>(pixel, tinted, weight);
    } else if constexpr (op == Lighten) {
        // Only the brightest channel is computed; the others follow in proportion.
        return WithValue(pixel, CombineChannel<Add>(Value(pixel), Value(color), weight));
    } else if constexpr (op == Darken) {
        return WithValue(pixel, CombineChannel<Subtract>(Value(pixel), 255 - Value(color), weight));
    } else {
        // Moves the alpha towards 255 by the weight: 0 at weight 128 becomes 128. The other
        // operations that end here keep the target's alpha.
        if (op == kSourceOver) pixel.alpha = BlendExactly<int>(pixel.alpha, 255, weight);
        return {CombineChannel<op>(pixel.blue, color.blue, weight),
                CombineChannel<op>(pixel.green, color.green, weight),
                CombineChannel<op>(pixel.red, color.red, weight), pixel.alpha};
    }
}

template <RColorOp op>
void BlendPixel(RColor& pixel, RColor color, int opacity) {
    pixel = Combine<op>(pixel, color, Scale(color.alpha, opacity));
}

// Nearly everything on the screen is drawn by these three, so they work on four pixels at a time.
template <RColorOp op>
constexpr bool kWorksInFours = op == Copy || op == Alphablend || op == kSourceOver;

using FourPixels [[gnu::vector_size(16)]] = uint32_t;
/// The same bits as halves of pixels: room for the product of two bytes.
using Halves [[gnu::vector_size(16)]] = uint16_t;

FourPixels LoadFour(const RColor* pixels) {
    FourPixels four;
    std::memcpy(&four, pixels, sizeof four);
    return four;
}

template <RColorOp op>
[[gnu::always_inline]] inline void BlendFour(RColor* pixels, FourPixels colors, uint8_t opacity) {
    constexpr uint32_t kAlpha = 0xFF000000;
    FourPixels weights = colors >> 24;
    // The same formula as Scale, and at most 256 * 254, which fits a half. Opacity 255 can skip it
    // because Scale then returns the alpha unchanged.
    if (opacity < 255) weights = FourPixels(Halves(weights + 1) * opacity >> 8);
    if constexpr (op == Copy) {
        colors = (colors & ~kAlpha) | weights << 24;
    } else {
        const FourPixels old = LoadFour(pixels);
        // Setting the alpha of `over` to 255 makes the blend treat alpha as Combine does for
        // kSourceOver. The weight is needed in both halves of a pixel.
        const auto under = Halves(old), over = Halves(colors | kAlpha),
                   weight = Halves(weights | weights << 16);
        constexpr auto blend = op == Alphablend ? Blend<Halves> : BlendExactly<Halves>;
        // Each half holds two channels, so the low bytes and the high bytes are blended separately
        // and joined again.
        colors =
            FourPixels(blend(under & 0xFF, over & 0xFF, weight) | blend(under >> 8, over >> 8, weight) << 8);
        if (op == Alphablend) colors = (colors & ~kAlpha) | (old & kAlpha);
    }
    std::memcpy(static_cast<void*>(pixels), &colors, sizeof colors);
}

template <RColorOp op>
void CombineSolid(RColor* pixels, int count, RColor color, uint8_t opacity) {
    int i = 0;
    if constexpr (kWorksInFours<op>) {
        RColor weighted = color;
        // The opacity is worked in once here, so BlendFour gets 255. The loop for the rest starts
        // from the unweighted colour and must apply it itself.
        weighted.alpha = Scale(color.alpha, opacity);
        const FourPixels colors = FourPixels{} + std::bit_cast<uint32_t>(weighted);
#pragma GCC unroll 4
        for (; i + 4 <= count; i += 4) BlendFour<op>(pixels + i, colors, 255);
    }
    for (; i < count; ++i) BlendPixel<op>(pixels[i], color, opacity);
}

template <RColorOp op>
void CombineCovered(RColor* pixels, int count, RColor color, const uint8_t* coverage) {
    for (int i = 0; i < count; ++i) BlendPixel<op>(pixels[i], color, coverage[i]);
}

template <RColorOp op>
void CombineSampled(RColor* pixels, int count, const RColor* colors, uint8_t opacity) {
    if (op == Copy && opacity == 255) {
        // Full opacity leaves each alpha as it is, so the bytes can be moved whole, even if the
        // two runs overlap.
        std::memmove(pixels, colors, count * sizeof(RColor));
        return;
    }
    int i = 0;
    if constexpr (kWorksInFours<op>)
        for (; i + 4 <= count; i += 4) BlendFour<op>(pixels + i, LoadFour(colors + i), opacity);
    for (; i < count; ++i) BlendPixel<op>(pixels[i], colors[i], opacity);
}

template <RColorOp op>
constexpr RCombiner kCombiner{&CombineSolid<op>, &CombineCovered<op>, &CombineSampled<op>};

// The table is indexed by distance from the first operation, so the values between these two must
// all be operations that Combine handles.
constexpr int kFirstOp = int(Alphablend), kLastOp = int(AddAndOverflow);

constexpr auto kCombiners = []<int... index>(std::integer_sequence<int, index...>) {
    return std::array{kCombiner<RColorOp(kFirstOp + index)>...};
}
(std::make_integer_sequence<int, kLastOp - kFirstOp + 1>());

}  // namespace

const RCombiner* RCombiner::Find(RColorOp op) {
    if (op == kSourceOver) return &kCombiner<kSourceOver>;
    return int(op) >= kFirstOp && int(op) <= kLastOp ? &kCombiners[int(op) - kFirstOp] : nullptr;
}
