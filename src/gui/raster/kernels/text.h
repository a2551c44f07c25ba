#pragma once
#include "core/color.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RBitmap;
class RFont;

/// Paints the lines that begin in `rect`, each in full: only the target's clip rectangle cuts glyphs.
void RasterTextOut(RBitmap& target, const RRect& rect, const RString& text, const RFont& font,
                   RTextFlags flags, RColor color, RColorOp op);
