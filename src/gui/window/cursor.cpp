/*
 * Turns a bitmap into a shared pointer image with one 32-bit value per pixel; an empty picture
 * leaves `image` null, which means the arrow.
 */
#include "gui/window/cursor.h"

#include "gui/raster/bitmap.h"
#include "gui/window/display_geometry.h"

RCursor::RCursor(const RBitmap& picture, RPoint hotspot, uint8_t alphaThreshold) {
    if (picture.IsEmpty()) return;
    // The hotspot is forced into the picture: in 16 by 16, (20, -3) becomes (15, 0).
    platform::CursorImage made{picture.GetWidth(), picture.GetHeight(),
                               ToDisplay(Max({}, Min(hotspot, picture.GetSize() - RPoint{1, 1})))};
    for (const RColor& pixel : picture.GetPixels())
        made.pixels.push_back(
            pixel.alpha < alphaThreshold ? 0 : 0xFF000000 | pixel.red << 16 | pixel.green << 8 | pixel.blue);
    image = std::make_shared<platform::CursorImage>(std::move(made));
}

RCursor RCursor::Invisible() {
    return RCursor(RBitmap(1, 1), {});
}
