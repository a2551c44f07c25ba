/*
 * Fills a rectangle or draws its outline one pixel wide through an RBrush, with the right column
 * and the bottom row counted as part of it.
 */
#include "gui/raster/kernels/brush.h"
#include "gui/raster/kernels/kernels.h"

void RasterFillRect(RBitmap& target, RRect rect, RColor color, RColorOp op) {
    RBrush(target, color, op).Fill(rect.left, rect.top, rect.right, rect.bottom);
}

void RasterRectangle(RBitmap& target, RRect rect, RColor color, RColorOp op) {
    const RBrush brush(target, color, op);
    const RCoordinate left = std::min(rect.left, rect.right), right = std::max(rect.left, rect.right);
    const RCoordinate top = std::min(rect.top, rect.bottom), bottom = std::max(rect.top, rect.bottom);
    brush.FillRow(left, right, top);
    if (bottom > top) brush.FillRow(left, right, bottom);
    // The corners came with the rows, so a blending op doesn't count them twice.
    brush.FillColumn(left, top + 1, bottom - 1);
    if (right > left) brush.FillColumn(right, top + 1, bottom - 1);
}
