#pragma once
#include "gui/raster/bitmap.h"
#include "gui/raster/kernels/color_ops.h"

/// Wide enough for sums and differences of any coordinates that callers may pass.
using RCoordinate = int64_t;

/// Puts one colour into a bitmap by one operation, and keeps to the clip rectangle.
class RBrush {
public:
    RBrush(RBitmap& target, RColor color, RColorOp op)
        : target(target),
          combiner(RCombiner::Find(op)),
          color(color),
          clip(combiner ? target.GetClipRect() : RRect{}) {}

    /// Empty if the operation draws nothing.
    const RRect& GetClipRect() const { return clip; }

    void Plot(RCoordinate x, RCoordinate y, uint8_t coverage = 255) const {
        if (x >= clip.left && x <= clip.right && y >= clip.top && y <= clip.bottom)
            combiner->solid(target.GetRow(y) + x, 1, color, coverage);
    }

    /// All four edges are included; reversed edges enclose nothing.
    void Fill(RCoordinate left, RCoordinate top, RCoordinate right, RCoordinate bottom) const {
        left = std::max<RCoordinate>(left, clip.left);
        right = std::min<RCoordinate>(right, clip.right);
        bottom = std::min<RCoordinate>(bottom, clip.bottom);
        if (left > right) return;
        for (RCoordinate y = std::max<RCoordinate>(top, clip.top); y <= bottom; ++y)
            combiner->solid(target.GetRow(y) + left, right - left + 1, color, 255);
    }

    void FillRow(RCoordinate left, RCoordinate right, RCoordinate y) const { Fill(left, y, right, y); }
    void FillColumn(RCoordinate x, RCoordinate top, RCoordinate bottom) const { Fill(x, top, x, bottom); }

private:
    RBitmap& target;
    const RCombiner* combiner;
    RColor color;
    RRect clip;
};
