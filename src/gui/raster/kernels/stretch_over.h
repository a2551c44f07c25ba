#pragma once
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RBitmap;

/// Stretches or repeats `area` of the source and lays it over the target. Unlike `RasterStretchBlt` it loses
/// nothing of an even colour and lets no pixel outside the area shine in, so the parts of a frame meet
/// without a seam.
void RasterStretchOver(RBitmap& target, const RRect& rect, const RBitmap& source, const RRect& area,
                       RBitmapFill fill, uint8_t opacity);
