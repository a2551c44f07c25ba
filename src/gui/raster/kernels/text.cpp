/*
 * Paints a text glyph by glyph: RTextLayout hands out each item with its pen position, and the
 * glyph's mask is painted there in the text colour.
 */
#include "gui/raster/kernels/text.h"

#include "gui/raster/font.h"
#include "gui/raster/kernels/kernels.h"
#include "gui/raster/text_layout.h"

void RasterTextOut(RBitmap& target, const RRect& rect, const RString& text, const RFont& font,
                   RTextFlags flags, RColor color, RColorOp op) {
    RTextLayout(font, text, rect, flags).ForEachItem([&](int, const RTextItem& item, RPoint pen) {
        const RGlyph& glyph = font.GetGlyph(item.character);
        if (glyph.mask.IsEmpty()) return;
        // The offset places the mask relative to the pen.
        const RRect place = SaturatedSum(glyph.mask.GetRect().Moved(glyph.offset), pen.x, pen.y);
        RasterAlphaMask(target, place, glyph.mask, {}, color, op);
    });
}
