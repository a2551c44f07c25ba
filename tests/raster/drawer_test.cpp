/*
 * Runs the painting operations of RDrawer on small bitmaps and looks at the pixels. Two tests take
 * every operation from one list: the first compares a drawer that has an origin with one that
 * paints at the moved place, the second throws extreme rectangles at a clip. The others work out
 * single results by hand, for alignment, fills, transparency and gradients. Rectangles include
 * their right and bottom edges.
 */
#include <gtest/gtest.h>

#include <functional>

#include "failure_message.h"
#include "gui/raster/bitmap_drawer.h"
#include "pixel_reference.h"
#include "test_fonts.h"

namespace {

constexpr RColor kClear{0, 0, 0, 0}, kPaint{40, 90, 250, 200};

bool Same(const RBitmap& a, const RBitmap& b) {
    return std::ranges::equal(a.GetPixels(), b.GetPixels());
}

// The smallest rectangle around all pixels that differ from kClear, which a new bitmap is expected
// to hold. It starts from the empty rectangle, so an unpainted bitmap gives that. Gaps inside the
// area do not show.
RRect PaintedArea(const RBitmap& bitmap) {
    RRect area;
    for (int y = 0; y < bitmap.GetHeight(); y++)
        for (int x = 0; x < bitmap.GetWidth(); x++)
            if (bitmap.At(x, y) != kClear) area = area.Union({x, y, x, y});
    return area;
}

/// Every operation that paints, each into a rectangle.
std::vector<std::function<void(RDrawer&, RRect, RColorOp)>> Operations() {
    // Static, because the functions returned below use the picture and the font long after this
    // one has returned.
    static const RBitmap picture = NoisyBitmap(9, 8, 2);
    static const RFont font = PixelFont();
    static constexpr RRect area{1, 2, 6, 6};
    // Three corners make a triangle. The last two operations capture this local by copy, for the
    // same reason.
    const auto corners = [](RRect r) {
        return std::vector<RPoint>{{r.left, r.top}, {r.right, r.top}, {r.left, r.bottom}};
    };
    return {
        [](RDrawer& d, RRect r, RColorOp op) { d.PatBlt(r, picture, area, 200, op); },
        [](RDrawer& d, RRect r, RColorOp op) {
            d.BitBlt(r, picture, {1, 2}, 200, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) { d.StretchBlt(r, picture, area, 200, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.StretchBltH(r, picture, area, 200, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.StretchBltV(r, picture, area, 200, op); },
        [](RDrawer& d, RRect r, RColorOp op) {
            d.AlignedBitBlt(r, picture, area, RImageFlags::FillWidth, 200, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) { d.AlphaMask(r, font.GetGlyph(u'a').mask, {}, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) {
            // The blanks matter, as justifying needs gaps to widen.
            d.AlignedTextOut(font, r, "a b c", RTextFlags::Justify, kPaint, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) {
            // The drawer remembers the point of MoveTo, so the two calls belong together.
            d.MoveTo(r.TopLeft()), d.LineTo({r.right, r.bottom}, kPaint, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) {
            // Adding 0.0 turns the whole number into a double, which braces would refuse to do by
            // themselves.
            d.MoveToF({r.left + 0.5, r.top + 0.0}), d.LineToF({r.right + 0.0, r.bottom + 0.5}, kPaint, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) { d.Rectangle(r, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.FillRectangle(r, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) {
            d.FillRectangleGradient(r, kPaint, {}, RGradientDirection::Vertical, op);
        },
        [](RDrawer& d, RRect r, RColorOp op) { d.RoundRectangle(r, 4, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.FillRoundRectangle(r, 4, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.Circle(r.TopLeft(), 4, kPaint, op); },
        [](RDrawer& d, RRect r, RColorOp op) { d.FillCircle(r.TopLeft(), 4, kPaint, op); },
        [=](RDrawer& d, RRect r, RColorOp op) { d.PolyLine(corners(r), kPaint, op); },
        [=](RDrawer& d, RRect r, RColorOp op) { d.FillPolygon(corners(r), kPaint, op); },
    };
}

TEST(Drawer, WithAnOriginPaintsTheSameElsewhere) {
    const RBitmap before = NoisyBitmap(40, 40, 1);
    const RRect rect{2, 3, 28, 26}, clip{3, 1, 25, 30};
    const RPoint origin{5, 7};
    for (int index = 0; const auto& paint : Operations()) {
        RBitmap direct = before, moved = before;
        RDrawerToRBitmap one(direct), parent(moved);
        RDrawer other(parent, origin);
        // The drawer with the origin takes the clip in its own coordinates, the direct one in
        // those of the bitmap: {3, 1, 25, 30} against {8, 8, 30, 37}.
        one.SetClipRect(clip.Moved(origin));
        other.SetClipRect(clip);
        ASSERT_EQ(other.GetClipRect(), clip);
        // What is left of 40 by 40 beyond the origin: 40 - 5 and 40 - 7.
        ASSERT_EQ(other.GetSize(), (RPoint{35, 33}));

        // Neither None nor a value outside the enumeration may paint.
        for (const RColorOp nothing : {RColorOp::None, RColorOp{17}}) paint(one, rect, nothing);
        EXPECT_TRUE(Same(direct, before)) << index;
        paint(one, rect.Moved(origin), RColorOp::Alphablend);
        paint(other, rect, RColorOp::Alphablend);
        // Without this, an operation that paints nothing at all would pass the comparison below.
        EXPECT_FALSE(Same(direct, before)) << index;
        EXPECT_TRUE(Same(direct, moved)) << index++;
    }
}

TEST(Drawer, StaysInsideTheClipWhateverTheRectangle) {
    const RRect clip{10, 10, 19, 19};
    RBitmap bitmap(30, 30);
    bitmap.SetClipRect(clip);
    RDrawerToRBitmap parent(bitmap);
    RDrawer moved(parent, {3, -3});
    // The rectangles cover the whole range of int, the same inside out, and places close to
    // INT_MAX, where adding an origin or a width would overflow.
    for (const auto& paint : Operations())
        for (const RRect& rect : {RRect{INT_MIN, INT_MIN, INT_MAX, INT_MAX},
                                  {INT_MAX, INT_MAX, INT_MIN, INT_MIN},
                                  {5, 5, INT_MAX, 25},
                                  {INT_MAX - 1, 12, INT_MAX, 14},
                                  {25, 25, 5, 5}})
            for (const RColorOp op : {RColorOp::Alphablend, RColorOp::Copy}) {
                paint(parent, rect, op);
                paint(moved, rect, op);
            }
    // Moved by {3, -3} this is {9, 10}, one column left of the clip, so it must not show. The area
    // equal to the clip then proves that nothing lies outside.
    moved.SetPixel({6, 13}, kPaint);
    EXPECT_EQ(PaintedArea(bitmap), clip);
    // One further right becomes {10, 10}, the first pixel inside.
    moved.SetPixel({7, 13}, kPaint);
    EXPECT_EQ(parent.GetPixel({10, 10}), kPaint);
    // Reading outside the clip gives opaque black, though the bitmap itself holds a clear pixel
    // there.
    EXPECT_EQ(moved.GetPixel({6, 13}), (RColor{0, 0, 0, 255}));
}

TEST(Drawer, AlignsAndShrinksPictures) {
    RBitmap picture(41, 21);
    std::ranges::fill(picture.GetPixels(), kPaint);
    using enum RImageFlags;
    // The first rectangle is 101 wide, so a centered width of 41 leaves 30 on either side and
    // covers 30 to 70. With opposite edges both asked for, left and top win. In a square of 21 the
    // picture shrinks to 21 by 11, rows 5 to 15. In a width of 1 the height would be about half a
    // pixel, and nothing is painted.
    const struct {
        RRect dest;
        RImageFlags flags;
        RRect painted;
    } cases[] = {
        {{0, 0, 100, 100}, Center, {30, 40, 70, 60}},
        {{0, 0, 100, 100}, Right | Bottom, {60, 80, 100, 100}},
        {{1, 2, 100, 100}, Left | Right | Top | Bottom, {1, 2, 41, 22}},
        {{0, 0, 100, 100}, FillWidth | FillHeight, {0, 0, 100, 100}},
        {{0, 0, 20, 20}, Center, {0, 5, 20, 15}},
        {{0, 0, 100, 10}, Center, {40, 0, 60, 10}},
        {{5, 0, 5, 100}, Center, {}},
    };
    for (const auto& c : cases) {
        RBitmap bitmap(110, 110);
        RDrawerToRBitmap(bitmap).AlignedBitBlt(c.dest, picture, picture.GetRect(), c.flags);
        EXPECT_EQ(PaintedArea(bitmap), c.painted) << &c - cases;
    }
}

TEST(Drawer, FillsStretchOrRepeatInEachDirection) {
    // Blue tells the column and green the row; the ring around the area must not shine in.
    RBitmap picture(4, 4);
    std::ranges::fill(picture.GetPixels(), RColor{255, 255, 255, 255});
    for (const int y : {0, 1})
        for (const int x : {0, 1}) picture.At(x + 1, y + 1) = {uint8_t(200 * x), uint8_t(200 * y), 77, 255};
    // Two columns stretched to four are sampled at their centers: the second lies a quarter of the
    // way from 0 to 200 and gives 50.
    const uint8_t stretched[] = {0, 50, 150, 200}, repeated[] = {0, 200, 0, 200};
    using enum RBitmapFill;
    for (const RBitmapFill fill : {Stretch, HPattern, VPattern, Pattern}) {
        RBitmap bitmap(4, 4);
        RDrawerToRBitmap(bitmap).FillWithBitmap(bitmap.GetRect(), picture, {1, 1, 2, 2}, fill);
        // HPattern repeats across and stretches down, VPattern the other way round.
        const uint8_t* across = fill == HPattern || fill == Pattern ? repeated : stretched;
        const uint8_t* down = fill == VPattern || fill == Pattern ? repeated : stretched;
        for (int y = 0; y < 4; y++)
            for (int x = 0; x < 4; x++) EXPECT_EQ(bitmap.At(x, y), (RColor{across[x], down[y], 77, 255}));
    }
    // The unknown layout has to be refused even though the rectangle is empty.
    EXPECT_EQ(
        FailureMessage([&] { RDrawerToRBitmap(picture).FillWithBitmap({}, picture, {}, RBitmapFill{4}); }),
        "Invalid bitmap layout flags specified for processing.");
}

TEST(Drawer, TransparentPixelsNeitherDarkenNorLeaveAFringe) {
    const RColor white{255, 255, 255, 255};
    // The right pixel of the picture stays clear, which is black with alpha 0. Were colors mixed
    // without regard to alpha, that black would leave grey pixels in the stretched row.
    RBitmap picture(2, 1), bitmap(8, 2);
    picture.At(0, 0) = white;
    RDrawerToRBitmap drawer(bitmap);
    drawer.FillRectangle(bitmap.GetRect(), white);
    drawer.StretchBlt({0, 0, 7, 0}, picture, picture.GetRect());
    drawer.BitBlt({0, 1, 7, 1}, picture);
    for (const RColor pixel : bitmap.GetPixels()) EXPECT_EQ(pixel, white);
}

TEST(Drawer, GradientCountsFromTheUnclippedEdge) {
    // The rectangle starts at -1, so column 0 is already a quarter of the way along: 255 * 3 / 4
    // gives 191. Counted from the clipped edge, it would still be pure blue.
    RBitmap bitmap(4, 1);
    RDrawerToRBitmap(bitmap).FillRectangleGradient({-1, 0, 3, 0}, {255, 0, 0, 255}, {0, 255, 0, 255},
                                                   RGradientDirection::Horizontal, RColorOp::Copy);
    EXPECT_EQ(bitmap.At(0, 0), (RColor{191, 62, 0, 254}));
    EXPECT_EQ(bitmap.At(3, 0), (RColor{0, 254, 0, 254}));
}

}  // namespace
