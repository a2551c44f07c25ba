/*
 * Lays a stretched or repeated part of a bitmap over a target. RasterStretchOver turns the visible
 * columns into Taps once, then walks down the rows. Two ScaledRow buffers keep source rows already
 * scaled across, so that neighbouring target rows can share them. Between does the mixing, first
 * across in Load and then between the two rows, and the kSourceOver combiner paints the result.
 */
#include "gui/raster/kernels/stretch_over.h"

#include <cstring>

#include "gui/raster/bitmap.h"
#include "gui/raster/kernels/color_ops.h"
#include "gui/raster/kernels/kernels.h"

namespace {

/// `weight` / 256 of the way from a to b. A colour counts as much as it is opaque, or transparent pixels
/// would leave a fringe.
RColor Between(RColor a, RColor b, int weight) {
    if (a == b) return a;
    const auto mix = [](int x, int y, int part) {
        // The 128 rounds, and equal values come back unchanged.
        return static_cast<uint8_t>((x * (256 - part) + y * part + 128) >> 8);
    };
    // Half way from an opaque colour to a fully transparent one, `part` is 0: the colour stays and
    // alpha becomes 128. A cover of 0 can't be divided by, so there `weight` is used.
    const int cover = a.alpha * (256 - weight) + b.alpha * weight;
    const int part = a.alpha == b.alpha || cover == 0 ? weight : b.alpha * weight * 256 / cover;
    return {mix(a.blue, b.blue, part), mix(a.green, b.green, part), mix(a.red, b.red, part),
            mix(a.alpha, b.alpha, weight)};
}

/// The two source columns, or rows, between which a place of the target lies.
struct Tap {
    int first, second, weight;
};

/// One direction of a fill.
struct Axis {
    int64_t targetFirst, targetLast;
    int sourceFirst, sourceCount;
    bool repeats;

    Tap At(int place) const {
        const int64_t offset = place - targetFirst;
        if (repeats) {
            const int index = sourceFirst + static_cast<int>(offset % sourceCount);
            return {index, index, 0};
        }
        // Measured between pixel centres: with 4 source pixels over 8, place 1 gives 0.25, so a
        // weight of 64, and place 0 gives -0.25, which is held at 0.
        const double centre = (offset + 0.5) * sourceCount / (targetLast - targetFirst + 1) - 0.5;
        const int64_t steps =
            static_cast<int64_t>(std::clamp<double>(centre, 0, sourceCount - 1) * 256 + 0.5);
        const int index = sourceFirst + static_cast<int>(steps / 256), weight = steps % 256;
        // A place held at the last pixel has weight 0, so `second` stays within the source.
        return {index, weight ? index + 1 : index, weight};
    }
};

/// A row of the source, scaled across.
struct ScaledRow {
    void Load(const RBitmap& source, int y, std::span<const Tap> columns) {
        // Goes by the row number alone, so a ScaledRow has to keep to one source and one set of
        // columns.
        if (y == row) return;
        row = y;
        pixels.resize(columns.size());
        std::ranges::transform(columns, pixels.begin(), [from = source.GetRow(y)](const Tap& tap) {
            return Between(from[tap.first], from[tap.second], tap.weight);
        });
    }

    int row = -1;
    std::vector<RColor> pixels;
};

}  // namespace

void RasterStretchOver(RBitmap& target, const RRect& rect, const RBitmap& source, const RRect& area,
                       RBitmapFill fill, uint8_t opacity) {
    // An area that reaches beyond the source is cut first, and what remains is spread over the
    // whole of `rect`.
    const RRect shown = rect.Intersection(target.GetClipRect()), used = area.Intersection(source.GetRect());
    if (shown.IsEmpty() || used.IsEmpty()) return;
    const bool tiles = fill == RBitmapFill::Pattern;
    const Axis across{rect.left, rect.right, used.left, used.Width(), tiles || fill == RBitmapFill::HPattern};
    const Axis down{rect.top, rect.bottom, used.top, used.Height(), tiles || fill == RBitmapFill::VPattern};

    std::vector<Tap> columns(shown.Width());
    for (int x = shown.left; x <= shown.right; x++) columns[x - shown.left] = across.At(x);

    const RCombiner& over = *RCombiner::Find(kSourceOver);
    ScaledRow upper, lower;
    std::vector<RColor> mixed(columns.size());
    for (int y = shown.top; y <= shown.bottom; y++) {
        const Tap tap = down.At(y);
        // From rows 0 and 1 to rows 1 and 2, row 1 changes hands and only row 2 is loaded.
        if (lower.row == tap.first) std::swap(upper, lower);
        upper.Load(source, tap.first, columns);
        const RColor* row = upper.pixels.data();
        if (tap.weight != 0) {
            lower.Load(source, tap.second, columns);
            // The middle of a frame is mostly even.
            if (std::memcmp(row, lower.pixels.data(), mixed.size() * sizeof(RColor)) != 0) {
                for (size_t i = 0; i < mixed.size(); i++)
                    mixed[i] = Between(row[i], lower.pixels[i], tap.weight);
                row = mixed.data();
            }
        }
        over.sampled(&target.At(shown.left, y), shown.Width(), row, opacity);
    }
}
