/*
 * Checks the raster kernels pixel by pixel against slow models. The main tests paint a copy of a
 * noisy bitmap, then Holds compares it with the untouched original: inside the clip a lambda says
 * what each pixel should be, mostly through ReferencePixel, and outside nothing may change. Areas
 * and shapes run through operation numbers 0 to 17, so one expectation has to fit each blend rule.
 * Smaller tests pin exact values, pen movement and line clipping, and the last one feeds extreme
 * coordinates and checks only what lies outside the clip.
 */
#include "gui/raster/kernels/kernels.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <functional>

#include "gui/raster/alpha_mask.h"
#include "pixel_reference.h"

namespace {

using enum RColorOp;

constexpr RColor kWhite{255, 255, 255, 255};

/// Counts from None to one past the last: the two ends must draw nothing.
constexpr int kOpsToTry = 18;

RColor Grey(uint8_t level, uint8_t alpha = 255) {
    return {level, level, level, alpha};
}

/// Whether `painted` holds `expected(x, y, old pixel)` inside its clip rectangle, and the old pixels outside.
testing::AssertionResult Holds(const RBitmap& painted, const RBitmap& old,
                               const std::function<RColor(int, int, RColor)>& expected) {
    for (int y = 0; y < old.GetHeight(); ++y)
        for (int x = 0; x < old.GetWidth(); ++x) {
            // The clip is read from `painted`, so a test sets it on the target before painting.
            const RColor wanted =
                painted.GetClipRect().Contains({x, y}) ? expected(x, y, old.At(x, y)) : old.At(x, y);
            if (painted.At(x, y) != wanted)
                return testing::AssertionFailure()
                       << x << ',' << y << " is " << testing::PrintToString(painted.At(x, y)) << ", not "
                       << testing::PrintToString(wanted);
        }
    return testing::AssertionSuccess();
}

RBitmap Clipped(const RBitmap& bitmap, RRect clip) {
    RBitmap copy = bitmap;
    copy.SetClipRect(clip);
    return copy;
}

TEST(ColorOps, GiveTheKnownValues) {
    // Blue comes first in a color, then green, red and alpha. A blend divides by 256 though its
    // weights add up to 255, so even full opacity loses a level: 255 * 255 / 256 = 254 and 100 *
    // 255 / 256 = 99. The second case has weight 0 and gets the same 254 and 99 from the pixel
    // alone.
    const struct {
        RColorOp op;
        RColor pixel, color, result;
    } cases[] = {
        {Alphablend, Grey(7, 9), {255, 100, 0, 255}, {254, 99, 0, 9}},
        {Alphablend, {255, 100, 0, 9}, Grey(77, 0), {254, 99, 0, 9}},
        {Overlay, Grey(50, 0), Grey(200, 100), Grey(200, 100)},
        {Overlay, Grey(0, 200), Grey(0, 40), Grey(0, 240)},
        {Color, {0, 0, 200, 9}, {255, 0, 0, 255}, {199, 1, 0, 9}},
        {Color, {0, 0, 200, 9}, {0, 255, 0, 255}, {0, 199, 0, 9}},
        {Lighten, {10, 20, 40, 9}, Grey(40), {20, 40, 80, 9}},
        {Lighten, Grey(0), {10, 90, 30, 255}, Grey(90)},
        {Difference, {150, 100, 0, 9}, {100, 150, 0, 255}, {0, 49, 0, 9}},
        {IncContrast, Grey(135), {0, 255, 0, 255}, {254, 134, 254, 255}},
        {DecContrast, Grey(10), {0, 255, 0, 255}, {126, 9, 126, 255}},
        {LightenByContrast, Grey(0), kWhite, kWhite},
        {DarkenByContrast, kWhite, Grey(0), Grey(0)},
        {AddAndOverflow, Grey(200), Grey(100, 0), Grey(44)},
    };
    for (const auto& c : cases) {
        RBitmap bitmap(1, 1);
        bitmap.At(0, 0) = c.pixel;
        // The fill takes no opacity, so the weight comes from the color's alpha: alpha 40 gives 41
        // * 255 / 256 = 40, and Overlay raises 200 to 240.
        RasterFillRect(bitmap, bitmap.GetRect(), c.color, c.op);
        EXPECT_EQ(bitmap.At(0, 0), c.result) << int(c.op);
    }
}

// Here the blend is expected to divide by 255 and to round, so a full weight gives the source's
// value exactly and a weight of 0 keeps the old one. Alpha moves towards 255 by the same weight.
TEST(ColorOps, SourceOverRoundsAndLosesNothing) {
    const RBitmap old = NoisyBitmap(63, 60, 1), source = NoisyBitmap(63, 60, 2);
    for (const int opacity : {255, 100, 0}) {
        RBitmap target = old;
        RasterBitBlt(target, target.GetRect(), source, {}, opacity, kSourceOver);
        EXPECT_TRUE(Holds(target, old, [&](int x, int y, RColor d) {
            const RColor s = source.At(x, y);
            // Ranges from 0 to 255: alpha 255 at opacity 100 gives 256 * 100 / 256 = 100, and
            // opacity 0 gives 0 for each alpha.
            const int weight = (s.alpha + 1) * opacity / 256;
            const auto over = [&](int from, int to) {
                // From 10 to 20 with weight 100 the sum is 13.92, which becomes 14 where
                // truncation would give 13.
                return uint8_t(std::lround(from + (to - from) * weight / 255.0));
            };
            return RColor{over(d.blue, s.blue), over(d.green, s.green), over(d.red, s.red),
                          over(d.alpha, 255)};
        }));
    }
}

/// For places inside a source of at least two by two pixels.
RColor ReferenceSample(const RBitmap& source, float x, float y) {
    // Keeps ix + 1 and iy + 1 inside the source. In the last column the cell starts one pixel
    // earlier and the fraction becomes 1, so the whole weight falls on the right-hand neighbour,
    // which is that last pixel. A source one pixel wide would give ix = -1.
    const int ix = std::min(int(x), source.GetWidth() - 2), iy = std::min(int(y), source.GetHeight() - 2);
    const int fx = int((x - ix) * 255), fy = int((y - iy) * 255);
    RColor sample;
    for (const auto channel : {&RColor::blue, &RColor::green, &RColor::red, &RColor::alpha}) {
        const auto row = [&](int at) {
            // Each direction truncates once, so white is dimmed twice: 255 * 255 / 256 = 254 along
            // the row, then 254 * 255 / 256 = 253 between the rows.
            return (source.At(ix + 1, at).*channel * fx + source.At(ix, at).*channel * (255 - fx)) / 256;
        };
        sample.*channel = (row(iy + 1) * fy + row(iy) * (255 - fy)) / 256;
    }
    return sample;
}

TEST(Kernels, AreasMatchTheReferenceInEveryOperation) {
    // Wider than a strip; the steps of the stretches are exact, 1/8 across and 2 down.
    const RBitmap old = NoisyBitmap(300, 16, 1), source = NoisyBitmap(280, 30, 2);
    // Steps are measured from first to last pixel: the 288 columns from 3 to 291 cover the 36 from
    // 5 to 41, and 12 rows cover 24. The clip cuts `rect` on the left, top and bottom but reaches
    // past it on the right, so both limits are tested.
    const RRect rect{3, 1, 291, 13}, clip{6, 3, 298, 11}, area{5, 4, 41, 28}, rows{5, 4, 41, 6};
    const RColor color{20, 140, 230, 200};
    const int opacity = 170;
    RAlphaMask mask, glyph;
    source.ToAlphaMask(mask);
    source.ToAlphaMask(glyph);
    // With spans, pixels of coverage 0 are left out. In `mask` they still go through the
    // operation, where Alphablend turns 200 into 200 * 255 / 256 = 199. That is why the
    // expectations for "mask" and "spans" differ below.
    glyph.BuildSpans();

    for (int number = 0; number < kOpsToTry; ++number) {
        const auto op = RColorOp(number);
        // Paints a fresh clipped copy for each call, so no kernel sees the pixels of another.
        // `expected` gets the position relative to the corner of `rect` and is asked only inside
        // it; elsewhere the old pixel must remain.
        const auto check = [&](const char* name, auto paint, auto expected) {
            RBitmap target = Clipped(old, clip);
            paint(target);
            EXPECT_TRUE(
                Holds(target, old,
                      [&](int x, int y, RColor d) {
                          return rect.Contains({x, y}) ? expected(RPoint{x, y} - rect.TopLeft(), d) : d;
                      }))
                << name << " in operation " << number;
        };
        check(
            "fill", [&](RBitmap& t) { RasterFillRect(t, rect, color, op); },
            [&](RPoint, RColor d) { return ReferencePixel(op, d, color, 255); });
        // Both offsets leave part of `rect` without a source pixel: {-5, -3} its first 5 columns
        // and 3 rows, {2, 22} what follows after 30 - 22 = 8 rows or 280 - 2 = 278 columns.
        for (const RPoint from : {RPoint{-5, -3}, RPoint{2, 22}}) {
            const auto shows = [&](RPoint p) { return source.GetRect().Contains(p + from); };
            const auto at = [&](RPoint p) { return source.At(p.x + from.x, p.y + from.y); };
            for (const int strength : {opacity, 255})
                check(
                    "blit", [&](RBitmap& t) { RasterBitBlt(t, rect, source, from, strength, op); },
                    [&](RPoint p, RColor d) {
                        return shows(p) ? ReferencePixel(op, d, at(p), strength) : d;
                    });
            // The coverage takes the place of the opacity and multiplies the color's own alpha:
            // coverage 128 gives (200 + 1) * 128 / 256 = 100.
            check(
                "mask", [&](RBitmap& t) { RasterAlphaMask(t, rect, mask, from, color, op); },
                [&](RPoint p, RColor d) { return shows(p) ? ReferencePixel(op, d, color, at(p).alpha) : d; });
            check(
                "spans", [&](RBitmap& t) { RasterAlphaMask(t, rect, glyph, from, color, op); },
                [&](RPoint p, RColor d) {
                    return shows(p) && at(p).alpha ? ReferencePixel(op, d, color, at(p).alpha) : d;
                });
        }
        // The tile is 37 pixels wide and 3 high, both edges included. It repeats from the corner
        // of `rect`, not of the clip, so p.x = 40 shows column 5 + 3 = 8 again.
        check(
            "pattern", [&](RBitmap& t) { RasterPatBlt(t, rect, source, rows, opacity, op); },
            [&](RPoint p, RColor d) {
                return ReferencePixel(op, d, source.At(5 + p.x % 37, 4 + p.y % 3), opacity);
            });
        // The sampled alpha is scaled by `opacity` just like the alpha of a plain source pixel.
        const auto sampled = [&](RColor d, float x, float y) {
            return ReferencePixel(op, d, ReferenceSample(source, 5 + x, 4 + y), opacity);
        };
        check(
            "stretch", [&](RBitmap& t) { RasterStretchBlt(t, rect, source, area, opacity, op); },
            [&](RPoint p, RColor d) { return sampled(d, p.x / 8.0f, p.y * 2); });
        // One direction is stretched and the other repeated: here the rows start again after 3, in
        // "down" the columns start again after 37.
        check(
            "across", [&](RBitmap& t) { RasterStretchBltH(t, rect, source, rows, opacity, op); },
            [&](RPoint p, RColor d) { return sampled(d, p.x / 8.0f, p.y % 3); });
        check(
            "down", [&](RBitmap& t) { RasterStretchBltV(t, rect, source, area, opacity, op); },
            [&](RPoint p, RColor d) { return sampled(d, p.x % 37, p.y * 2); });
    }
}

TEST(Kernels, StretchLeavesOutWhatLiesBeyondTheSource) {
    RBitmap source(3, 1), target(13, 1);
    RasterFillRect(source, source.GetRect(), kWhite, Copy);
    // The 12 steps across the target cover 6 source columns, half a column each, so x = 4 falls on
    // column 0 and x = 8 on column 2. Places before and after these have no source pixel and must
    // stay transparent.
    RasterStretchBlt(target, target.GetRect(), source, {-2, 0, 4, 0}, 255, Copy);
    // White arrives as 253 after the two truncations of the sampling, and Copy stores alpha 254 *
    // 255 / 256 = 253.
    for (int x = 0; x < 13; ++x)
        EXPECT_EQ(target.At(x, 0), x >= 4 && x <= 8 ? Grey(253, 253) : Grey(0, 0)) << x;

    // A single column has no right-hand neighbour to mix in. Half way down the fraction is 127 of
    // 255, and 255 * 127 / 256 = 126.
    RBitmap column(1, 2);
    column.At(0, 1) = kWhite;
    EXPECT_EQ(column.SampleBilinear(0, 0.5f), Grey(126, 126));
}

/// The coverage of each pixel, row by row; `_` is not touched.
using Picture = std::vector<std::vector<int>>;
// A 0 is not the same as `_`: it stands for a pixel that is visited with no weight, and the blends
// still take a level off it.
constexpr int _ = -1, X = 255;

// AddAndOverflow ignores coverage, so a pixel visited twice has the color added twice and misses
// its expected value. This catches shapes whose parts overlap at joins and corners, while the
// other operations check the coverage numbers.
TEST(Kernels, ShapesCombineEachPixelOnceWithItsCoverage) {
    using Draw = void (*)(RBitmap&, RColor, RColorOp);
// Yields two initializers: the call as text for the failure message, and a lambda that makes it.
// The lambda captures nothing, so it converts to the plain pointer `Draw`. The variadic part lets
// braced points with commas pass through.
#define DRAW(kernel, ...) \
#kernel " " #__VA_ARGS__, [](RBitmap & t, RColor c, RColorOp op) { kernel(t, __VA_ARGS__, c, op); }
    using Points = std::vector<RPoint>;
    // Two neighbours across a slanted line share 255 between them, as 170 and 85 do on a line that
    // falls 1 row in 3 columns. Swapped corners, ends at INT_MIN and radii larger than their box
    // are among the cases.
    const struct {
        const char* name;
        Draw draw;
        Picture picture;
    } cases[] = {
        {DRAW(RasterRectangle, {3, 2, 0, 0}), {{X, X, X, X}, {X, _, _, X}, {X, X, X, X}}},
        {DRAW(RasterRectangle, {0, 0, 2, 0}), {{X, X, X}}},
        {DRAW(RasterRectangle, {0, 0, 0, 2}), {{X}, {X}, {X}}},
        {DRAW(RasterLine, {3, 1}, {0, 0}), {{X, 170, 85, _}, {_, 85, 170, X}}},
        {DRAW(RasterLine, {0, 2}, {1, 0}), {{_, X}, {128, 127}, {X}}},
        {DRAW(RasterLine, {INT_MIN, INT_MIN}, {2, 2}), {{X}, {_, X}, {_, _, X}}},
        {DRAW(RasterLine, {-10, 5}, {5, -10}), {}},
        {DRAW(RasterLineF, {1, 1}, {-1e9, 1}), {{}, {X, X}}},
        {DRAW(RasterLineF, {0.5, 1}, {0.5, 0}), {{128, 127}, {128, 127}}},
        {DRAW(RasterCircle, {1, 1}, 1), {{0, X, 0}, {X, _, X}, {0, X, 0}}},
        {DRAW(RasterCircle, {0, 3}, 3),
         {{X, 211, 60},
          {_, 44, 195, 60},
          {_, _, 44, 211},
          {_, _, _, X},
          {_, _, 44, 211},
          {_, 44, 195, 60},
          {X, 211, 60}}},
        {DRAW(RasterCircle, {0, 0}, 5),
         {{_, _, _, _, _, X},
          {_, _, _, _, 26, 229},
          {_, _, _, _, 107, 148},
          {_, _, _, _, X, 0},
          {_, 26, 107, X, 0},
          {X, 229, 148, 0}}},
        {DRAW(RasterFillCircle, {1, 1}, 0), {}},
        {DRAW(RasterFillCircle, {2, 2}, 2),
         {{_, 194, X, 194}, {194, X, X, X, 194}, {X, X, X, X, X}, {194, X, X, X, 194}, {_, 194, X, 194}}},
        {DRAW(RasterFillCircle, {3, -10}, 10), {{142, 204, 242, X, 242, 204, 142}}},
        {DRAW(RasterRoundRectangle, {0, 0, 6, 4}, 50),
         {{_, 186, X, X, X, 186},
          {186, 69, _, _, _, 69, 186},
          {X, _, _, _, _, _, X},
          {186, 69, _, _, _, 69, 186},
          {_, 186, X, X, X, 186}}},
        {DRAW(RasterFillRoundRectangle, {0, 0, 1, 1}, 3), {{X, X}, {X, X}}},
        {DRAW(RasterFillRoundRectangle, {0, 0, 3, 3}, 1),
         {{149, X, X, 149}, {X, X, X, X}, {X, X, X, X}, {149, X, X, 149}}},
        {DRAW(RasterFillRoundRectangle, {0, -6, 9, 3}, 4),
         {{223, X, X, X, X, X, X, X, X, 223},
          {134, X, X, X, X, X, X, X, X, 134},
          {0, X, X, X, X, X, X, X, X, 0},
          {_, _, 134, 223, X, X, 223, 134}}},
        {DRAW(RasterFillPolygon, Points{{1, 0}, {2, 2}, {0, 2}}), {{_, X}, {_, X}, {X, X, X}}},
        {DRAW(RasterFillPolygon, Points{{0, 0}, {3, 0}}), {}},
        {DRAW(RasterFillPolygon, Points{{0, 0}, {2, 2}, {4, 1}, {6, 2}, {8, 0}, {8, 3}, {0, 3}}),
         {{X, _, _, _, _, _, _, _, X},
          {X, X, _, _, X, _, _, X, X},
          {X, X, X, X, X, X, X, X, X},
          {X, X, X, X, X, X, X, X, X}}},
    };
#undef DRAW
    // Larger than each picture, so paint that strays past a shape shows up as a changed pixel.
    const RBitmap old = NoisyBitmap(12, 9, 3);
    const RColor color{20, 140, 230, 255};
    for (const auto& c : cases)
        for (int number = 0; number < kOpsToTry; ++number) {
            RBitmap target = old;
            c.draw(target, color, RColorOp(number));
            ASSERT_TRUE(Holds(target, old,
                              [&](size_t x, size_t y, RColor d) {
                                  // Rows and entries that a picture leaves out count as `_`, so
                                  // `{}` means that nothing is drawn.
                                  const int coverage =
                                      y < c.picture.size() && x < c.picture[y].size() ? c.picture[y][x] : _;
                                  return coverage == _ ? d
                                                       : ReferencePixel(RColorOp(number), d, color, coverage);
                              }))
                << c.name << " in operation " << number;
        }
}

TEST(Kernels, OnlyTheOuterRowsOfADiscFadeAllAlong) {
    // With the clip ending at row 20, pixel (7, 19) is full; when row 19 is the last visible one,
    // it holds 191. Its neighbour (8, 19) has 98 in both cases. The coverage here depends on where
    // the clip ends, not only on the disc.
    for (const auto& [clipBottom, coverage] : {std::pair{20, 255}, {19, 191}}) {
        RBitmap target = Clipped(RBitmap(21, 21), {0, 0, 20, clipBottom});
        RasterFillCircle(target, {0, 0}, 20, kWhite, Copy);
        // For an opaque color Copy stores 256 * coverage / 256 in alpha, so the coverage can be
        // read from there.
        EXPECT_EQ(target.At(7, 19).alpha, coverage);
        EXPECT_EQ(target.At(8, 19).alpha, 98);
    }
}

TEST(Kernels, LinesFromThePenMoveIt) {
    RBitmap target(8, 8);
    const RColor one = Grey(1);
    // Each visit adds 1 whatever the coverage, so red counts how often a pixel was painted. The
    // repeated first point makes a segment of no length, which paints nothing, or (0, 0) would
    // hold 2. (3, 0) does hold 2, as the end of one segment and the start of the next.
    RasterPolyLine(target, std::vector<RPoint>{{0, 0}, {0, 0}, {3, 0}, {3, 20}}, one, AddAndOverflow);
    EXPECT_EQ(target.pen, (RPoint{3, 20}));
    EXPECT_EQ(target.At(0, 0).red, 1);
    EXPECT_EQ(target.At(3, 0).red, 2);
    EXPECT_EQ(target.At(0, 1).red, 0);
    // With None the call paints nothing and also leaves the pen where it was.
    RasterLineTo(target, {5, 5}, one, None);
    EXPECT_EQ(target.pen, (RPoint{3, 20}));

    target.penF = {5, 5};
    RasterLineToF(target, {5, 5}, one, AddAndOverflow);
    EXPECT_EQ(target.At(5, 5).red, 0);
    // The pen takes the end that was asked for, 30, although the bitmap stops at column 7.
    RasterLineToF(target, {30, 5}, one, AddAndOverflow);
    EXPECT_EQ(target.At(7, 5).red, 1);
    EXPECT_EQ(target.penF.x, 30);
}

TEST(Kernels, TwoColorLineAlternatesAtFullWeight) {
    RBitmap target(3, 2);
    RasterLineTwoColor(target, {0, 0}, {2, 1}, Grey(101), Grey(201));
    // Full weight turns 101 into 101 * 255 / 256 = 100 and 201 into 200, and leaves alpha at 0. In
    // the middle column the line passes between two rows, so both pixels are painted, one in each
    // color, with no sharing of coverage.
    const int expected[2][3] = {{100, 200, 0}, {0, 100, 200}};
    EXPECT_TRUE(Holds(target, RBitmap(3, 2), [&](int x, int y, RColor) { return Grey(expected[y][x], 0); }));
}

TEST(Kernels, SmoothLineHasNoHoleWhenRepaintedColumnByColumn) {
    RBitmap target(20, 12);
    for (int x = 0; x < 20; ++x) {
        // Both edges belong to a clip, so each pass may paint exactly one column. A line whose
        // rounding changed with the clip would leave gaps or doubled weight where the passes meet.
        target.SetClipRect({x, 0, x, 11});
        RasterLineF(target, {-3.3, 1.2}, {25, 9.7}, kWhite, Add);
        int ink = 0;
        for (int y = 0; y < 12; ++y) ink += target.At(x, y).red;
        // Adding white adds the coverage itself, so the sum is the line's weight in this column:
        // 250 to 280, about one full pixel spread over neighbouring rows.
        EXPECT_NEAR(ink, 265, 15) << x;
    }
}

TEST(ClipLine, CutsAtTheEdges) {
    RPointF a{20, 20}, b{-10, -10};
    ASSERT_TRUE((RRect{0, 0, 9, 9}.ClipLineF(a, b)));
    // The ends come back from left to right, though `a` started at the far right.
    EXPECT_EQ((std::vector{a.x, a.y, b.x, b.y}), (std::vector<double>{0, 0, 9, 9}));
    // The line does meet x = 4, yet a rectangle whose left and right coincide counts as a miss
    // here.
    EXPECT_FALSE((RRect{4, 0, 4, 9}.ClipLineF(a, b)));

    // The line crosses 60 rows while it moves 6 columns. Row 10 comes after 20 rows, at 2 + 2 = 4,
    // and row 0 after 30, at 2 + 3 = 5.
    RPoint c{2, 30}, d{8, -30};
    ASSERT_TRUE((RRect{0, 0, 9, 10}.ClipLine(c, d)));
    EXPECT_EQ(c, (RPoint{4, 10}));
    EXPECT_EQ(d, (RPoint{5, 0}));
}

TEST(Kernels, StayInsideTheClipWhateverTheCoordinates) {
    std::mt19937 random(4);
    const auto number = [&] {
        constexpr int kOdd[] = {INT_MIN, INT_MIN + 1, -1 << 30, -50000,      -300,
                                300,     46341,       1 << 30,  INT_MAX - 1, INT_MAX};
        // Two of three draws lie from -5 to 24, around the 20 by 20 target, so that plenty of
        // paint lands. The rest are extremes whose differences can leave the range of int.
        return random() % 3 ? int(random() % 30) - 5 : kOdd[random() % std::size(kOdd)];
    };
    const auto real = [&] {
        constexpr double kOdd[] = {NAN, INFINITY, -INFINITY, 1.7e308, -1.7e308, 1e160, -1e20, 5e-324};
        // One draw in four is an odd value; the others add quarters of a pixel to number(), which
        // may itself be extreme.
        return random() % 4 ? number() + random() % 4 / 4.0 : kOdd[random() % std::size(kOdd)];
    };
    const auto point = [&] { return RPoint{number(), number()}; };
    const auto rect = [&] { return RRect{number(), number(), number(), number()}; };

    const RBitmap old = NoisyBitmap(20, 20, 5), sources[] = {NoisyBitmap(9, 7, 6), NoisyBitmap(1, 1, 7), {}};
    const RRect clips[] = {
        {4, 5, 14, 13}, {7, 7, 7, 7}, old.GetRect(), {9, 9, 3, 3}, {INT_MAX, 0, INT_MIN, 5}};
    // The 5 clips, 3 sources and 2 kinds of mask have no common factor, so 3000 rounds meet each
    // of the 30 combinations 100 times.
    for (int round = 0; round < 3000; ++round) {
        RBitmap target = Clipped(old, clips[round % std::size(clips)]);
        const RBitmap& source = sources[round % std::size(sources)];
        const RColor color = Grey(77);
        const RColorOp op = AddAndOverflow;
        RAlphaMask mask;
        source.ToAlphaMask(mask);
        if (round % 2) mask.BuildSpans();

        RasterFillRect(target, rect(), color, op);
        RasterRectangle(target, rect(), color, op);
        RasterFillPolygon(target, std::vector{point(), point(), point(), point()}, color, op);
        RasterBitBlt(target, rect(), source, point(), 255, op);
        RasterAlphaMask(target, rect(), mask, point(), color, op);
        for (const auto blit : {RasterPatBlt, RasterStretchBlt, RasterStretchBltH, RasterStretchBltV})
            blit(target, rect(), source, rect(), 255, op);
        RasterLine(target, point(), point(), color, op);
        RasterLineTwoColor(target, point(), point(), color, color);
        RasterLineF(target, {real(), real()}, {real(), real()}, color, op);
        for (const auto circle : {RasterCircle, RasterFillCircle})
            circle(target, point(), number(), color, op);
        for (const auto box : {RasterRoundRectangle, RasterFillRoundRectangle})
            box(target, rect(), number(), color, op);
        // Inside the clip the expectation is the painted pixel itself, which is met whatever was
        // drawn. Only a change outside the clip fails the round.
        ASSERT_TRUE(Holds(target, old, [&](int x, int y, RColor) { return target.At(x, y); })) << round;
    }
}

}  // namespace
