#pragma once
#include <cstdint>

#include "core/object.h"
#include "gui/raster/geometry.h"

/// What colour pictures and masks share. An empty image is 0 by 0.
class RBaseBitmap : public RObject {
public:
    /// Files announce their own size, so no image may be larger than this.
    static constexpr int64_t kMostPixels = 1 << 25;
    static bool IsTooLarge(int64_t width, int64_t height) {
        return width > kMostPixels || height > kMostPixels || width * height > kMostPixels;
    }

    int GetWidth() const { return size.x; }
    int GetHeight() const { return size.y; }
    RPoint GetSize() const { return size; }
    RRect GetRect() const { return RRect::FromSize({}, size); }
    bool IsEmpty() const { return size.x < 1; }

protected:
    RPoint size;
};
