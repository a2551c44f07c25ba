#pragma once
#include <memory>

#include "gui/raster/geometry.h"

class RBitmap;
namespace platform {
struct CursorImage;
}

/// A picture for the mouse pointer. Copies share it, and all editors can show it.
class RCursor {
public:
    /// The desktop's own arrow.
    RCursor() = default;
    /// Pixels whose alpha is below the threshold are clear, all others opaque.
    RCursor(const RBitmap& picture, RPoint hotspot, uint8_t alphaThreshold = 128);
    static RCursor Invisible();

    /// Null for the desktop's arrow.
    const std::shared_ptr<const platform::CursorImage>& GetImage() const { return image; }

private:
    std::shared_ptr<const platform::CursorImage> image;
};
