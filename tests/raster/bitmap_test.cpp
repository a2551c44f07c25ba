/*
 * Checks what a bitmap does to its own pixels: keeping them or not when its size is set, copying
 * within itself, filtering colors and turning into an alpha mask. The tests build small pictures
 * and compare single pixels with values worked out beforehand or with an untouched copy.
 * Rectangles include their right and bottom edges, and colors are written blue, green, red, alpha.
 */
#include <gtest/gtest.h>

#include "failure_message.h"
#include "gui/raster/alpha_mask.h"
#include "pixel_reference.h"

namespace {

RBitmap Even(RPoint size, RColor color) {
    RBitmap bitmap(size.x, size.y);
    std::ranges::fill(bitmap.GetPixels(), color);
    return bitmap;
}

TEST(Bitmap, KeepsItsPixelsUntilItsSizeChanges) {
    RBitmap bitmap = Even({100, 50}, {255, 255, 255, 255});
    bitmap.SetClipRect({-5, -5, 1000, 10});
    EXPECT_EQ(bitmap.GetClipRect(), (RRect{0, 0, 99, 10}));
    // Neither the size it already has nor an empty one may touch the pixels.
    bitmap.CreateDIB(100, 50);
    bitmap.Resize(0, 0);
    EXPECT_EQ(bitmap.At(99, 49), (RColor{255, 255, 255, 255}));
    // Resize scales the picture, and rounding takes white from 255 to 253. CreateDIB with a new
    // size further down starts from zeros instead.
    bitmap.Resize(7, 3);
    EXPECT_EQ(bitmap.GetClipRect(), (RRect{0, 0, 6, 2}));
    EXPECT_EQ(bitmap.At(6, 2), (RColor{253, 253, 253, 253}));
    bitmap.CreateDIB(3, 7);
    EXPECT_EQ(bitmap.At(2, 6), (RColor{0, 0, 0, 0}));
    // 65536 times 65536 is 2^32, which wraps to 0 in 32 bits. After the failure the clip is empty.
    EXPECT_EQ(FailureMessage([&] { bitmap.CreateDIB(65536, 65536); }),
              "Could not create system bitmap with direct access.");
    EXPECT_EQ(bitmap.GetClipRect(), RRect());
}

TEST(Bitmap, CopiesWhatLiesInBothAlsoOntoItself) {
    const RRect clip{1, 2, 9, 8};
    // One rectangle has its right edge left of its left one and so is empty; another spans the
    // whole range of int.
    for (const RRect& dest : {RRect{-10, -10, 5, 5}, {3, 4, 99, 99}, {5, 5, 4, 9}, {INT_MIN, 0, INT_MAX, 7}})
        for (const RPoint from : {RPoint{0, 0}, {-2, 3}, {8, -1}, {INT_MIN, 1}}) {
            const RBitmap before = NoisyBitmap(12, 12, 1);
            RBitmap bitmap = before;
            bitmap.SetClipRect(clip);
            bitmap.CopyRect(dest, bitmap, from);
            for (int y = 0; y < 12; y++)
                for (int x = 0; x < 12; x++) {
                    // In 64 bits, as x minus INT_MIN does not fit an int. With left 3 and from -2,
                    // x = 5 reads column 0, while x = 4 would read -1 and keeps its pixel.
                    const int64_t sx = int64_t{x} - dest.left + from.x, sy = int64_t{y} - dest.top + from.y;
                    const bool copied = clip.Contains({x, y}) && dest.Contains({x, y}) && sx >= 0 &&
                                        sx < 12 && sy >= 0 && sy < 12;
                    ASSERT_EQ(bitmap.At(x, y), copied ? before.At(sx, sy) : before.At(x, y));
                }
        }
}

TEST(Bitmap, FiltersGiveTheKnownColors) {
    const RColor pixel{50, 100, 200, 77}, blue{255, 0, 0, 255};
    // Contrast 255 leaves the contrast alone and 510 doubles the distance from 127: 100 gives 73,
    // while 50 and 200 end at 0 and 255. In every case but Soften the alpha stays 77.
    const struct {
        std::function<void(RBitmap&)> filter;
        RColor result;
    } cases[] = {
        {[](RBitmap& b) { b.ChangeContrast(255, 10); }, {60, 110, 210, 77}},
        {[](RBitmap& b) { b.ChangeContrast(510, 0); }, {0, 73, 255, 77}},
        {[](RBitmap& b) {
             // This clip holds just the corner pixel, so the one in the middle must not change.
             b.SetClipRect({0, 0, 0, 0}), b.ChangeContrast(0, 0);
         },
         pixel},
        {[](RBitmap& b) { b.ChangeSaturation(-255, 1); }, {200, 200, 200, 77}},
        {[](RBitmap& b) { b.ChangeSaturation(5, 0.5f); }, {121, 147, 200, 77}},
        {[](RBitmap& b) {
             b.Colorize({255, 0, 0, 0});
         },
         {49, 99, 199, 77}},
        {[&](RBitmap& b) { b.Colorize(blue); }, {199, 50, 49, 77}},
        {[&](RBitmap& b) { b.ColorizeWithSaturation(blue); }, {199, 1, 0, 77}},
        {[](RBitmap& b) {
             // The black middle takes on about half of its neighbours' color: 200 gives 99.
             b.At(1, 1) = {0, 0, 0, 77}, b.Soften(0.5f);
         },
         {23, 49, 99, 76}},
    };
    for (const auto& c : cases) {
        RBitmap bitmap = Even({3, 3}, pixel);
        c.filter(bitmap);
        EXPECT_EQ(bitmap.At(1, 1), c.result) << &c - cases;
    }
}

TEST(AlphaMask, GivesSpansRegionAndTintedPicture) {
    RBitmap bitmap(6, 2);
    for (int x = 0; const uint8_t alpha : {0, 99, 100, 0, 0, 255}) bitmap.At(x++, 1).alpha = alpha;
    RAlphaMask mask;
    bitmap.ToAlphaMask(mask);
    EXPECT_EQ(mask.GetSpans(), nullptr);
    mask.BuildSpans();
    // A span is row, first and last column: alphas 99 and 100 share one, 255 stands alone. The
    // region wants at least 100, so column 1 drops out.
    EXPECT_EQ(*mask.GetSpans(), (std::vector<RAlphaMask::Span>{{1, 1, 2}, {1, 5, 5}}));
    EXPECT_EQ(mask.CreateRegion(100), (std::vector<RRect>{{2, 1, 2, 1}, {5, 1, 5, 1}}));
    mask.ToTintedBitmap(bitmap, {1, 2, 3, 127});
    // Alpha 100 times 127 / 255 is 49.8, rounded to 50.
    EXPECT_EQ(bitmap.At(2, 1), (RColor{1, 2, 3, 50}));
}

}  // namespace
