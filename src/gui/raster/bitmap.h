#pragma once
#include <span>
#include <vector>

#include "core/color.h"
#include "gui/raster/base_bitmap.h"

class RAlphaMask;

/// A picture of 32-bit pixels whose colours are not multiplied by their alpha: rows from the top, without
/// gaps. A copy has pixels of its own.
class RBitmap : public RBaseBitmap {
public:
    RBitmap() = default;
    RBitmap(int width, int height) { CreateDIB(width, height); }
    RBitmap(const RBitmap& source) : RBaseBitmap() { Assign(source); }
    RBitmap(RBitmap&& source) noexcept { *this = std::move(source); }
    RBitmap& operator=(const RBitmap& source);
    RBitmap& operator=(RBitmap&& source) noexcept;

    /// New pixels are transparent black. Nothing happens when the size is this already; a side below 1
    /// empties the bitmap. Throws for more than `kMostPixels`.
    void CreateDIB(int width, int height);
    void Free();
    /// The copy may be painted all over, whatever the source's clip rectangle is.
    void Assign(const RBitmap& source);
    /// Rescales the picture; 0 by 0 leaves it as it is.
    void Resize(int width, int height);

    RColor* GetRow(int y) { return pixels.data() + static_cast<ptrdiff_t>(y) * size.x; }
    const RColor* GetRow(int y) const { return pixels.data() + static_cast<ptrdiff_t>(y) * size.x; }
    /// The place has to lie in the bitmap.
    RColor& At(int x, int y) { return GetRow(y)[x]; }
    const RColor& At(int x, int y) const { return GetRow(y)[x]; }
    std::span<RColor> GetPixels() { return pixels; }
    std::span<const RColor> GetPixels() const { return pixels; }

    /// Nothing is painted outside it, and it never reaches beyond the bitmap. It may be empty.
    const RRect& GetClipRect() const { return clip; }
    void SetClipRect(const RRect& rect) { clip = rect.Intersection(GetRect()); }

    /// Replaces pixels, alpha included; `from` is the source's pixel for the top left corner.
    void CopyRect(const RRect& dest, const RBitmap& source, RPoint from);
    void ToAlphaMask(RAlphaMask& mask) const;
    /// The colour between pixels, up to two steps darker than they are. The bitmap must not be empty.
    RColor SampleBilinear(float x, float y) const;
    /// Replaces the pixels of a line by the colour, with the line's coverage in their alpha.
    void DrawAntialiasedLine(RPoint from, RPoint to, RColor color);

    // Filters (bitmap_colors.cpp). Those that change colours leave alpha alone.
    void FlipVertical();
    /// Mixes every inner pixel with its four neighbours; `amount` is 0 to 1.
    void Soften(float amount);
    /// Inside the clip rectangle. A `contrast` of 255 and a `brightness` of 0 change nothing.
    void ChangeContrast(int contrast, int brightness);
    void ChangeSaturation(int offset, float factor);
    /// Every pixel takes the hue of `color`, as strongly as its alpha says.
    void Colorize(RColor color);
    void ColorizeWithSaturation(RColor color);

    /// Where the next line starts; all drawers that paint into this bitmap share them.
    RPoint pen;
    RPointF penF;

private:
    std::vector<RColor> pixels;
    RRect clip;
};

/// What `RBitmap::Colorize` and `RBitmap::ColorizeWithSaturation` do to one pixel.
RColor Colorized(RColor pixel, RColor color, bool withSaturation);
