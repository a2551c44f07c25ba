/*
 * Times the program's own bitmap drawer: fills and blits of a million pixels beside the same work
 * done by pixman, then a thousand text labels on their own. In Areas both sides write to the same
 * target memory, and each row hands Compare one function for either side.
 */
#include <pixman.h>

#include <cstdio>
#include <memory>
#include <random>

#include "bench.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/bitmap_drawer.h"
#include "gui/raster/font.h"

namespace {

constexpr int kSide = 1000;

/// pixman's view of the same pixels.
using Image = std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>;

Image ImageOf(RBitmap& bitmap) {
    // The image borrows the bitmap's pixels, so the bitmap must outlive it, have sides of kSide
    // and keep its rows without gaps, as the stride is given as kSide pixels.
    auto* bits = reinterpret_cast<uint32_t*>(bitmap.GetRow(0));
    return {pixman_image_create_bits(PIXMAN_a8r8g8b8, kSide, kSide, bits, kSide * sizeof(RColor)),
            &pixman_image_unref};
}

void Areas() {
    RBitmap target(kSide, kSide), source(kSide, kSide);
    // The default seed gives the same pixels in each run.
    std::mt19937 random;
    // Alpha runs from 64 to 191, neither clear nor opaque, so blending has real work at each
    // pixel. The colours stay below it, as premultiplied ones must.
    for (RColor& pixel : source.GetPixels()) pixel = {20, 40, 60, uint8_t(64 + random() % 128)};
    RDrawerToRBitmap drawer(target);
    const RRect all = target.GetRect();
    const Image to = ImageOf(target), from = ImageOf(source);

    const auto row = [](const char* name, auto ours, auto theirs) {
        std::printf("%-18s", name);
        Compare(ours, theirs);
        std::printf("\n");
    };
    const auto fill = [&](pixman_op_t op, uint16_t alpha) {
        // pixman wants 16-bit premultiplied channels, red first. Red 0x1000 matches the 16 that
        // comes third in the drawer's {48, 32, 16, 255}. The blended fill gives the drawer 96 at
        // alpha 128, which premultiplied is again 48, or 0x3000.
        const pixman_color_t color{0x1000, 0x2000, 0x3000, alpha};
        const pixman_box32_t box{0, 0, kSide, kSide};
        pixman_image_fill_boxes(op, to.get(), &color, 1, &box);
    };
    const auto blit = [&](pixman_op_t op) {
        pixman_image_composite32(op, from.get(), nullptr, to.get(), 0, 0, 0, 0, 0, 0, kSide, kSide);
    };
    std::printf("%-18s %10s %8s %6s\n", "1000 x 1000 pixels", "us", "pixman", "ratio");
    row(
        "fill",
        [&] {
            drawer.FillRectangle(all, {48, 32, 16, 255});
        },
        [&] { fill(PIXMAN_OP_SRC, 0xFFFF); });
    row(
        "blended fill",
        [&] {
            drawer.FillRectangle(all, {96, 64, 32, 128});
        },
        [&] { fill(PIXMAN_OP_OVER, 0x8000); });
    row(
        "copy", [&] { drawer.BitBlt(all, source, {}, 255, RColorOp::Copy); }, [&] { blit(PIXMAN_OP_SRC); });
    row(
        "blended blit", [&] { drawer.BitBlt(all, source, {}); }, [&] { blit(PIXMAN_OP_OVER); });
}

void Labels() {
    RFont font;
    font.LoadSystemFont("Inter", false, false, true);
    font.SetSize(12);
    RBitmap target(kSide, kSide);
    RDrawerToRBitmap drawer(target);
    drawer.SetTextShadowOpacity(0);
    const RString texts[] = {"Frequency", "Resonance", "Gain", "440.0 Hz", "-12.00 dB"};
    const double time = Microseconds([&] {
        // Ten columns of 100 pixels and a hundred rows 9 pixels apart. The last label ends at 891
        // + 18 = 909, inside the bitmap, so none is clipped away.
        for (int i = 0; i < 1000; ++i)
            drawer.AlignedTextOut(font, RRect::FromSize({i % 10 * 100, i / 10 * 9}, {100, 18}), texts[i % 5],
                                  RTextFlags::Center | RTextFlags::Middle, {230, 230, 230, 255});
    });
    // Microseconds for a thousand labels, which is also nanoseconds for one.
    std::printf("%-18s %10.2f\n", "1000 short labels", time);
}

void Raster() {
    Areas();
    Labels();
}

Topic raster{"raster", &Raster};

}  // namespace
