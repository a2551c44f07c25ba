/*
 * Collects the areas that need painting and supplies what painting asks of a control.
 * `InvalidateRect` clips an area, notes it in `dirtyRect` and passes it to the native window,
 * which paints later unless `UpdateWindow` forces it. Draw state and colours are derived from
 * focus, hover and pressed buttons at the time of the call.
 */
#include <cassert>

#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/controls/renderer.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "gui/window/window_system.h"

void RControl::InvalidateRect(const RRect& area) {
    const RRect part = area.Intersection(visibleRect);
    if (!IsLaidOut() || part.IsEmpty() || !IsShown()) return;
    // An `Empty` control leaves the repaint to its parent, in the parent's coordinates, and keeps
    // no dirty area itself.
    if (parent && controlType == RControlType::Empty)
        return parent->InvalidateRect(part.Moved(GetOffsetInParent()));
    // Recorded even without a native window, so painting into a bitmap can work from it.
    dirtyRect = dirtyRect.Union(part);
    RNativeWindow* native = GetNativeWindow();
    if (!native) return;
    assert(&native->GetSystem() == RWindowSystem::CurrentOrNull() &&
           "controls are touched by their own editor only");
    native->Invalidate(part.Moved(windowOrigin));
}

void RControl::UpdateWindow() {
    if (IsLaidOut() && root->window) root->window->native.UpdateNow();
}

void RControl::RepaintNow() {
    Invalidate();
    UpdateWindow();
}

uint8_t RControl::GetDrawState() const {
    uint8_t state = 0;
    if (IsEnabled()) state |= kDrawEnabled;
    if (HasFocus()) state |= kDrawFocused;
    // Bound to `hoverRedraw` because `HandleItself` repaints on enter and leave under that flag;
    // without it a highlight could stay on screen.
    if (hovered && flags.hoverRedraw) state |= kDrawHighlighted;
    if (IsLeftPressed() && flags.showsPressedState) state |= kDrawClicked;
    return state;
}

RColor RControl::GetColor(RStdColor color) const {
    return GetStyle().GetColor(color, this, GetDrawState());
}

void RControl::DrawBackground(RDrawer& drawer) {
    if (!parent && backgroundBitmap)
        return drawer.BitBlt(GetOwnRect(), *backgroundBitmap, {}, 255, RColorOp::Copy);
    GetStyle().DrawFrame(*this, drawer);
}

void RControl::ReleaseRendering() {
    const RWeakPtr<RControl> self = this;
    layer.reset();
    hovered = false;
    DispatchEvent({.kind = RSystemEvent::Hidden});
    // `self` is tested before `children` on each round, since the `Hidden` event or a child's
    // handlers may delete this control.
    for (int i = 0; self && i < children.Count(); i++)
        if (children[i]->visible) children[i]->ReleaseRendering();
}

void RControl::RenderToBitmap(RBitmap& target) {
    if (!IsLaidOut()) root->PrepareForDisplay();
    if (root->window) return root->window->native.RenderToBitmap(target);
    target.CreateDIB(root->GetWidth(), root->GetHeight());
    // Marks the whole root as dirty, so the picture does not depend on what was painted before.
    root->Invalidate();
    RRenderer::PaintWindow(*root, target);
    // Makes the picture opaque, whatever alpha the drawing left in it.
    for (RColor& pixel : target.GetPixels()) pixel.alpha = 255;
}
