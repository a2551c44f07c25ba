/*
 * Stretches or repeats a part of one bitmap into another. Scaled and Repeated each map one axis:
 * the constructor works out `painted`, the target pixels to paint, and SourceAt then tells where
 * such a pixel reads. Stretch pairs two maps and samples between pixels through TapAt and Sample,
 * while RasterPatBlt reads whole pixels from two Repeated maps. Both end in PaintMapped, which
 * hands the combiner one row of a strip at a time. It writes to consecutive target pixels, so
 * `painted` has to lie within the clip.
 */
#include <algorithm>
#include <array>
#include <bit>

#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// Towards zero, and never further than any coordinate can be from another.
RCoordinate Truncate(float value) {
    constexpr float kFar = 0x1p40f;
    // Converting a float that the integer can't hold is undefined, hence the limits. The order of
    // the arguments turns a NaN into -kFar, since std::min and std::max return their first
    // argument when the comparison fails.
    return RCoordinate(std::max(-kFar, std::min(value, kFar)));
}

/// Some columns or some rows, both ends included.
struct Range {
    RCoordinate first = 0, last = -1;

    bool IsEmpty() const { return first > last; }
    Range Within(Range other) const { return {std::max(first, other.first), std::min(last, other.last)}; }
};

/// What a blit is asked to do along one axis.
struct Axis {
    Range target, clip, source;
    int sourceSize;
};

Axis Across(const RBitmap& target, const RRect& rect, const RBitmap& source, const RRect& area) {
    const RRect& clip = target.GetClipRect();
    return {{rect.left, rect.right}, {clip.left, clip.right}, {area.left, area.right}, source.GetWidth()};
}

Axis Down(const RBitmap& target, const RRect& rect, const RBitmap& source, const RRect& area) {
    const RRect& clip = target.GetClipRect();
    return {{rect.top, rect.bottom}, {clip.top, clip.bottom}, {area.top, area.bottom}, source.GetHeight()};
}

/// An axis on which the ends of the source meet the ends of the target.
class Scaled {
public:
    explicit Scaled(const Axis& axis) : start(axis.source.first) {
        // `painted` stays at its default, which is empty, so nothing gets painted.
        if (axis.target.IsEmpty() || axis.source.IsEmpty() || axis.sourceSize < 1) return;
        float end = axis.source.last;
        // A target of 0 to 9 and a source of 0 to 3 give a step of 1/3, and pixel 9 reads place 3.
        // A target of one pixel keeps step 0.
        if (axis.target.last > axis.target.first)
            step = (end - start) / (axis.target.last - axis.target.first);
        const float inverseStep = step != 0 ? 1 / step : 0;

        painted = axis.target.Within(axis.clip);
        // `start` and `end` follow `painted`, so that clipping doesn't shift the picture.
        start += (painted.first - axis.target.first) * step;
        end -= (axis.target.last - painted.last) * step;
        // What would come from outside the source is left out; the scale stays.
        if (start < 0) {
            // At step 0.5 a start of -3 skips 6 target pixels.
            painted.first -= Truncate(start * inverseStep);
            start = 0;
        }
        if (end >= axis.sourceSize) {
            // With 4 source pixels, start 0 and step 0.5, the target pixel 6 further on reads
            // place 3, the last one.
            const RCoordinate inside = Truncate((axis.sourceSize - 1 - start) * inverseStep);
            painted.last = std::min(painted.last, painted.first + inside);
        }
    }

    float SourceAt(RCoordinate at) const { return (at - painted.first) * step + start; }

    Range painted;

private:
    float start, step = 0;
};

/// An axis on which the source comes again and again, counted from the target's unclipped start.
class Repeated {
public:
    explicit Repeated(const Axis& axis)
        : tile(axis.source.Within({0, axis.sourceSize - 1})), origin(axis.target.first) {
        // An empty tile must leave `painted` empty, or SourceAt could divide by 0.
        if (!tile.IsEmpty()) painted = axis.target.Within(axis.clip);
    }

    // No painted pixel lies before `origin`, so the remainder isn't negative. With origin 10 and a
    // tile of 2 to 4, pixel 17 reads 2 + 7 % 3, which is 3.
    int SourceAt(RCoordinate at) const { return tile.first + (at - origin) % (tile.last - tile.first + 1); }

    Range painted;

private:
    Range tile;
    RCoordinate origin;
};

/// A place on one axis of the source: `fraction` of the way from pixel `index` to the next.
struct Tap {
    int index;
    uint8_t fraction;
};

Tap TapAt(float place, int size) {
    // The index stops one short of the end, so that a next pixel exists. Of 4 pixels, place 3
    // becomes index 2 with fraction 255.
    const int index = std::clamp<RCoordinate>(Truncate(place), 0, std::max(size - 2, 0));
    return {index, uint8_t(Truncate((place - index) * 255))};
}

/// Two channels at a time.
RColor Mix(RColor from, RColor to, uint32_t fraction) {
    constexpr uint32_t kEven = 0x00FF00FF;
    const auto a = std::bit_cast<uint32_t>(from), b = std::bit_cast<uint32_t>(to);
    // Each channel has 16 bits to itself, and 255 * 255 fits. The weights add up to 255 but the
    // sum is divided by 256, so 200 mixed with 200 comes out as 199.
    const uint32_t even = (a & kEven) * (255 - fraction) + (b & kEven) * fraction;
    const uint32_t odd = (a >> 8 & kEven) * (255 - fraction) + (b >> 8 & kEven) * fraction;
    return std::bit_cast<RColor>((even >> 8 & kEven) | (odd & ~kEven));
}

RColor Sample(const RBitmap& source, Tap x, Tap y) {
    const auto inRow = [&](int row) {
        const RColor* left = &source.At(x.index, row);
        return source.GetWidth() > 1 ? Mix(left[0], left[1], x.fraction) : left[0];
    };
    return Mix(inRow(y.index), source.GetHeight() > 1 ? inRow(y.index + 1) : source.At(x.index, 0),
               y.fraction);
}

/// Paints `read(column(x), row(y))`. It goes in upright strips, so that each column is worked out once.
template <class Column, class Row, class Read>
void PaintMapped(RBitmap& target, Range columns, Range rows, uint8_t opacity, RColorOp op, Column column,
                 Row row, Read read) {
    constexpr int kStripWidth = 256;
    const RCombiner* combiner = RCombiner::Find(op);
    if (!combiner) return;
    std::array<decltype(column(0)), kStripWidth> sourceColumns;
    std::array<RColor, kStripWidth> colors;
    // 600 columns make strips of 256, 256 and 88.
    for (RCoordinate left = columns.first; left <= columns.last; left += kStripWidth) {
        const int width = std::min<RCoordinate>(kStripWidth, columns.last - left + 1);
        for (int i = 0; i < width; ++i) sourceColumns[i] = column(left + i);
        for (RCoordinate y = rows.first; y <= rows.last; ++y) {
            const auto sourceRow = row(y);
            for (int i = 0; i < width; ++i) colors[i] = read(sourceColumns[i], sourceRow);
            combiner->sampled(&target.At(left, y), width, colors.data(), opacity);
        }
    }
}

template <class AcrossMap, class DownMap>
void Stretch(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity, RColorOp op) {
    const AcrossMap across(Across(target, rect, source, area));
    const DownMap down(Down(target, rect, source, area));
    // A Repeated axis yields whole places, so its fraction is 0, or 255 on the last pixel of the
    // bitmap, where TapAt steps back by one.
    PaintMapped(
        target, across.painted, down.painted, opacity, op,
        [&](RCoordinate x) { return TapAt(across.SourceAt(x), source.GetWidth()); },
        [&](RCoordinate y) { return TapAt(down.SourceAt(y), source.GetHeight()); },
        [&](Tap x, Tap y) { return Sample(source, x, y); });
}

}  // namespace

RColor RBitmap::SampleBilinear(float x, float y) const {
    // The bitmap must hold at least one pixel, as index 0 is read even when the size is 0.
    return Sample(*this, TapAt(x, GetWidth()), TapAt(y, GetHeight()));
}

void RasterStretchBlt(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                      RColorOp op) {
    Stretch<Scaled, Scaled>(target, rect, source, area, opacity, op);
}

void RasterStretchBltH(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                       RColorOp op) {
    Stretch<Scaled, Repeated>(target, rect, source, area, opacity, op);
}

void RasterStretchBltV(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                       RColorOp op) {
    Stretch<Repeated, Scaled>(target, rect, source, area, opacity, op);
}

void RasterPatBlt(RBitmap& target, RRect rect, const RBitmap& pattern, RRect area, uint8_t opacity,
                  RColorOp op) {
    // Without Mix the pattern's pixels reach the combiner unchanged.
    const Repeated across(Across(target, rect, pattern, area)), down(Down(target, rect, pattern, area));
    PaintMapped(
        target, across.painted, down.painted, opacity, op, [&](RCoordinate x) { return across.SourceAt(x); },
        [&](RCoordinate y) { return pattern.GetRow(down.SourceAt(y)); },
        [](int x, const RColor* row) { return row[x]; });
}
