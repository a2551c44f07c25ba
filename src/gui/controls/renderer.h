#pragma once
#include <vector>

#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"

/// A control as it was painted last, on what lies under it and without its children.
struct RControl::Layer {
    RBitmap picture;
    RRect place;  ///< of the visible part, in the window
    RPoint origin;
};

/// One pass that brings a window's picture up to date. Every control that paints keeps a picture of its own,
/// so that a child can be painted again without its parent.
class RRenderer {
public:
    static void PaintWindow(RControl& root, RBitmap& picture);

private:
    explicit RRenderer(RBitmap& picture) : picture(picture) {}
    void PaintTree(RControl& control, const RControl::Layer* under, RRect stale);
    static RRect PrepareLayer(RControl& control, RRect stale);
    static void Render(RControl& control, const RControl::Layer* under, const RRect& area);
    void Compose(const RControl::Layer& layer, const RRect& renewed);

    RBitmap& picture;
    std::vector<RRect> overpainted;
};
