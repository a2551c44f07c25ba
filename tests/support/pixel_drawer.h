#pragma once
#include "gui/raster/bitmap.h"
#include "gui/raster/bitmap_drawer.h"
#include "gui/style/style.h"
#include "test_fonts.h"

/// A look whose numbers are easy to reckon with, on a black picture of 200 by 100. Lines are 12 high, bold
/// ones 20; icons are 16 by 16 and green, bitmaps 40 by 40 and blue; every metric is 3.
class PixelDrawer : public RDrawerToRBitmap {
public:
    static constexpr RColor kBlack{}, kWhite{255, 255, 255}, kRed{.red = 255}, kGreen{.green = 255},
        kBlue{.blue = 255};

    PixelDrawer() {
        SetTarget(&picture);
        std::ranges::fill(icon.GetPixels(), kGreen);
        std::ranges::fill(bitmap.GetPixels(), kBlue);
        Erase();
    }
    void Erase() { std::ranges::fill(picture.GetPixels(), kBlack); }
    /// The rectangle around the pixels that are about this colour, and from the row `top` on.
    RRect Find(RColor color, int top = 0) const {
        RRect found;
        for (int y = top; y < picture.GetHeight(); y++)
            for (int x = 0; x < picture.GetWidth(); x++) {
                const RColor pixel = picture.At(x, y);
                const int distance =
                    std::max({std::abs(pixel.blue - color.blue), std::abs(pixel.green - color.green),
                              std::abs(pixel.red - color.red)});
                if (distance < 24) found = found.Union({x, y, x, y});
            }
        return found;
    }
    /// What `Find` gives for a word of normal letters whose line begins at `corner`.
    static RRect Word(RPoint corner, int letters) {
        return {corner.x + 1, corner.y + 9, corner.x + 10 * letters - 7, corner.y + 9};
    }

    const RBitmap* GetIcon(RStdIcon) const override { return &icon; }
    const RBitmap* GetBitmap(RStdBitmap) const override { return &bitmap; }
    const RFont& GetFont(RStdFont font) const override { return font == RStdFont::Bold ? bold : normal; }
    RColor GetColor(RStdColor color) const override {
        return color == RStdColor::Text ? kWhite : color == RStdColor::Red ? kRed : kBlue;
    }
    int GetMetric(RStdMetric) const override { return 3; }
    uint8_t GetOpacity() const override { return 255; }
    int ScaleX(int value) const override { return value; }
    int ScaleY(int value) const override { return value; }

    RBitmap picture{200, 100};

private:
    RBitmap icon{16, 16}, bitmap{40, 40};
    RFont normal = PixelFont(12), bold = PixelFont(20);
};
