/*
 * Holds coverage row by row without gaps and turns it into runs, window regions or a tinted
 * picture.
 */
#include "gui/raster/alpha_mask.h"

#include "core/exception.h"
#include "gui/raster/bitmap.h"

void RAlphaMask::Create(int width, int height) {
    if (width < 1 || height < 1) width = height = 0;
    // This throws before anything has changed, so the old mask survives.
    if (IsTooLarge(width, height)) throw RException("Could not create system bitmap with alpha.");
    coverage.assign(static_cast<size_t>(width) * height, 0);
    size = {width, height};
    spans.reset();
}

std::vector<RAlphaMask::Span> RAlphaMask::FindSpans(uint8_t threshold) const {
    std::vector<Span> found;
    for (int y = 0; y < size.y; y++)
        for (int x = 0; x < size.x; x++) {
            if (At(x, y) < threshold) continue;
            // The run ends at its last covered pixel: with threshold 1, a row 0 5 9 0 7 gives
            // columns 1 to 2 and 4 to 4.
            const int first = x;
            while (x + 1 < size.x && At(x + 1, y) >= threshold) x++;
            found.push_back({y, first, x});
        }
    return found;
}

void RAlphaMask::BuildSpans() {
    spans = FindSpans(1);
}

std::vector<RRect> RAlphaMask::CreateRegion(uint8_t threshold) const {
    std::vector<RRect> region;
    for (const Span& span : FindSpans(threshold))
        region.push_back({span.first, span.row, span.last, span.row});
    return region;
}

void RAlphaMask::ToTintedBitmap(RBitmap& target, RColor color) const {
    target.CreateDIB(size.x, size.y);
    // One pass from row 0 fills the whole target, as neither image has gaps. With alpha 128, a
    // coverage of 200 becomes 129 * 200 >> 8 = 100.
    std::ranges::transform(coverage, target.GetRow(0), [color](uint8_t covered) {
        return RColor{color.blue, color.green, color.red,
                      static_cast<uint8_t>((color.alpha + 1) * covered >> 8)};
    });
}
