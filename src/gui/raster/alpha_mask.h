#pragma once
#include <optional>
#include <vector>

#include "core/color.h"
#include "gui/raster/base_bitmap.h"

class RBitmap;
class RStream;

/// One byte of coverage for each pixel, 0 for none: a glyph or an icon that is painted in any colour.
class RAlphaMask : public RBaseBitmap {
public:
    /// A run of covered pixels in one row; both columns belong to it.
    struct Span {
        int row, first, last;
        friend bool operator==(const Span&, const Span&) = default;
    };

    /// Without coverage and without spans. Throws for more than `kMostPixels`.
    void Create(int width, int height);

    uint8_t* GetRow(int y) { return coverage.data() + static_cast<ptrdiff_t>(y) * size.x; }
    const uint8_t* GetRow(int y) const { return coverage.data() + static_cast<ptrdiff_t>(y) * size.x; }
    uint8_t& At(int x, int y) { return GetRow(y)[x]; }
    uint8_t At(int x, int y) const { return GetRow(y)[x]; }

    /// With spans, pixels without coverage are not touched when the mask is painted. Call it after the last
    /// change.
    void BuildSpans();
    /// Ordered by row, then column; null before `BuildSpans`.
    const std::vector<Span>* GetSpans() const { return spans ? &*spans : nullptr; }

    void ToTintedBitmap(RBitmap& target, RColor color) const;
    /// The pixels of at least this coverage, as rectangles one row high: the shape of a window.
    std::vector<RRect> CreateRegion(uint8_t threshold) const;

    // Mask files (mask_file.cpp). A failure throws and leaves the mask as it was.
    void Load(RStream& stream);
    void LoadFromMemory(const void* data, int byteCount);

private:
    std::vector<Span> FindSpans(uint8_t threshold) const;

    std::vector<uint8_t> coverage;
    std::optional<std::vector<Span>> spans;
};
