/*
 * Renders a whole window once, then cuts the picture of each control out of that bitmap. Caption
 * buttons are cut out too where the style has a real control for them, and are otherwise painted
 * separately.
 */
#include "help/control_pictures.h"

#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/style/style.h"
#include "gui/style/style_drawer.h"

RControlPictures::RControlPictures(RControl& inWindow) {
    inWindow.GetRoot().RenderToBitmap(window);
}

RBitmap RControlPictures::Of(const RControl& control) const {
    // Where a control is cut off, the window shows something else.
    const RRect seen = control.GetVisibleRect().Intersection(control.GetOwnRect());
    if (window.IsEmpty() || !control.IsShown() || seen.IsEmpty()) return {};
    RBitmap picture(control.GetWidth(), control.GetHeight());
    // `seen` is in the control's own coordinates, so the origin moves it into the window's. Parts
    // that are cut off keep the new bitmap's initial content.
    picture.CopyRect(seen, window, control.GetWindowOrigin() + seen.TopLeft());
    return picture;
}

RBitmap RControlPictures::Of(const RControl& owner, const RCaptionButton& button) const {
    const RStyle& style = owner.GetStyle();
    if (const RButton* shown = style.GetCaptionButton(owner, button)) return Of(*shown);

    // No control stands for this button, so its content is drawn at its own size.
    const RPoint size = button.content->GetSize(RStyleDrawer(style));
    RBitmap picture(size.x, size.y);
    if (picture.IsEmpty()) return picture;
    RStyleDrawer drawer(style, &picture);
    button.content->Paint(drawer, picture.GetRect());
    return picture;
}
