/*
 * Manages the pixels of a bitmap together with its size and clip rectangle, which have to change
 * as one. Creating, assigning and resizing all end with a clip rectangle that covers the new
 * picture.
 */
#include "gui/raster/bitmap.h"

#include <cstring>
#include <utility>

#include "core/exception.h"
#include "gui/raster/alpha_mask.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/kernels/kernels.h"

RBitmap& RBitmap::operator=(const RBitmap& source) {
    Assign(source);
    return *this;
}

RBitmap& RBitmap::operator=(RBitmap&& source) noexcept {
    pixels = std::exchange(source.pixels, {});
    size = std::exchange(source.size, {});
    clip = std::exchange(source.clip, {});
    return *this;
}

void RBitmap::CreateDIB(int width, int height) {
    if (size == RPoint{width, height}) return;
    // The old picture goes first, so a failure below leaves an empty bitmap.
    Free();
    if (width < 1 || height < 1) return;
    if (IsTooLarge(width, height)) throw RException("Could not create system bitmap with direct access.");
    pixels.assign(static_cast<size_t>(width) * height, RColor{0, 0, 0, 0});
    size = {width, height};
    clip = GetRect();
}

void RBitmap::Free() {
    *this = RBitmap();
}

void RBitmap::Assign(const RBitmap& source) {
    pixels = source.pixels;
    size = source.size;
    clip = GetRect();
}

void RBitmap::Resize(int width, int height) {
    if (size == RPoint{width, height}) return;
    RBitmap scaled(width, height);
    RasterStretchBlt(scaled, scaled.GetRect(), *this, GetRect(), 255, RColorOp::Copy);
    // For 0 by 0 the old picture stays and only its clip rectangle is reset; 0 by 5 empties the
    // bitmap.
    if (width != 0 || height != 0) *this = std::move(scaled);
    clip = GetRect();
}

void RBitmap::CopyRect(const RRect& dest, const RBitmap& source, RPoint from) {
    // A source pixel lands at its own place plus (dx, dy). With dest.left 10 and from.x 3, source
    // column 0 falls on column 7. The 64-bit sums cannot overflow.
    const int64_t dx = int64_t{dest.left} - from.x, dy = int64_t{dest.top} - from.y;
    const RRect inside = dest.Intersection(clip);
    const int64_t left = std::max<int64_t>(inside.left, dx), top = std::max<int64_t>(inside.top, dy);
    const int64_t width = std::min<int64_t>(inside.right, dx + source.size.x - 1) - left + 1;
    const int64_t height = std::min<int64_t>(inside.bottom, dy + source.size.y - 1) - top + 1;
    if (width < 1) return;
    for (int64_t i = 0; i < height; i++) {
        // Within one bitmap, no row may be overwritten before it is read.
        const int64_t y = dy > 0 ? top + height - 1 - i : top + i;
        // When dy is 0 within one bitmap, both ranges may overlap in the same row, which memcpy
        // would not allow.
        std::memmove(GetRow(y) + left, source.GetRow(y - dy) + (left - dx), width * sizeof(RColor));
    }
}

void RBitmap::ToAlphaMask(RAlphaMask& mask) const {
    // This also drops the mask's spans, so BuildSpans has to be called again.
    mask.Create(size.x, size.y);
    std::ranges::transform(pixels, mask.GetRow(0), &RColor::alpha);
}
