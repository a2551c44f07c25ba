#include "gui/controls/renderer.h"

#include "gui/style/style_drawer.h"

void RRenderer::PaintWindow(RControl& root, RBitmap& picture) {
    picture.SetClipRect(picture.GetRect());
    RRenderer(picture).PaintTree(root, nullptr, {});
}

/// `stale` is what has changed under the control, in the window's coordinates.
void RRenderer::PaintTree(RControl& control, const RControl::Layer* under, RRect stale) {
    const RRect dirty = std::exchange(control.dirtyRect, {});
    if (!control.visible || control.GetOwnRect().IsEmpty()) return;
    const RPoint origin = control.windowOrigin;
    const RRect place = control.visibleRect.Moved(origin);
    stale = stale.Intersection(place).Union(dirty.Moved(origin).Intersection(place));

    if (place.IsEmpty()) {
        control.layer.reset();  // scrolled away, and so is everything within it
    } else if (!under || control.controlType != RControlType::Empty) {
        // A control that fails leaves the others to be seen.
        Guarded("RRenderer::PaintTree", [&] {
            stale = PrepareLayer(control, stale);
            if (!stale.IsEmpty()) Render(control, under, stale.Moved(-origin));
        });
        under = control.layer.get();
        if (under) Compose(*under, stale);
    }
    for (int i = 0; i < control.children.Count(); i++) PaintTree(*control.children[i], under, stale);
    control.OnPaint.Fire({&control});
}

/// Gives what has to be painted: everything when the layer is new or has moved.
RRect RRenderer::PrepareLayer(RControl& control, RRect stale) {
    if (!control.layer) control.layer = std::make_unique<RControl::Layer>();
    RControl::Layer& layer = *control.layer;
    const RRect place = control.visibleRect.Moved(control.windowOrigin);
    const RPoint size = control.GetCurrentSize();
    if (layer.place == place && layer.origin == control.windowOrigin && layer.picture.GetSize() == size)
        return stale;
    layer.picture.CreateDIB(size.x, size.y);
    layer.origin = control.windowOrigin;
    return layer.place = place;
}

void RRenderer::Render(RControl& control, const RControl::Layer* under, const RRect& area) {
    RBitmap& target = control.layer->picture;
    target.SetClipRect(area);
    RStyleDrawer drawer(control, &target);
    if (under)
        target.CopyRect(area, under->picture, area.TopLeft() + control.windowOrigin - under->origin);
    else
        drawer.FillRectangle(area, RColor{}, RColorOp::Copy);
    control.DrawBackground(drawer);
    if (!control.collapsed) control.DrawContent(drawer);
}

/// Also puts the layer back on top wherever an earlier control was painted over it.
void RRenderer::Compose(const RControl::Layer& layer, const RRect& renewed) {
    const auto covers = [&](const RRect& area) { return area.Intersection(renewed) == renewed; };
    if (!renewed.IsEmpty() && std::none_of(overpainted.begin(), overpainted.end(), covers))
        overpainted.push_back(renewed);
    for (const RRect& area : overpainted)
        if (const RRect part = area.Intersection(layer.place); !part.IsEmpty())
            picture.CopyRect(part, layer.picture, part.TopLeft() - layer.origin);
}
