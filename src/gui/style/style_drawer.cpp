/*
 * Answers a drawing routine's questions about fonts, colours, icons and measures by passing them
 * to the style, together with the control and the draw state where these matter. The control may
 * be missing, so whatever depends on it has a fallback. The draw state starts as the control's own
 * and, once changed, affects colours and opacity from the next call on.
 */
#include "gui/style/style_drawer.h"

#include "gui/controls/control.h"
#include "gui/style/style.h"

RStyleDrawer::RStyleDrawer(const RControl& control, RBitmap* target)
    : style(control.GetStyle()), control(&control), drawState(control.GetDrawState()) {
    SetTarget(target);
    if (control.flags.textShadow) SetTextShadowOpacity(style.GetTextShadowAlpha(control));
}

RStyleDrawer::RStyleDrawer(const RStyle& style, RBitmap* target) : style(style), drawState(kDrawEnabled) {
    SetTarget(target);
}

const RBitmap* RStyleDrawer::GetIcon(RStdIcon icon) const {
    const RBitmap* usual = style.GetIcon(icon);
    if (!usual || !control || !control->flags.paintedOverSelection) return usual;
    // Icons are of the text's colour, so they too would vanish on a ground that is as bright.
    RBitmap& inverted = invertedIcons.emplace_front(*usual);
    for (RColor& pixel : inverted.GetPixels()) pixel = pixel.Inverted();
    // The list keeps each copy as long as the drawer lives and never moves one, so pointers handed
    // out earlier stay valid.
    return &inverted;
}

const RBitmap* RStyleDrawer::GetBitmap(RStdBitmap bitmap) const {
    return style.GetBitmap(bitmap);
}

const RFont& RStyleDrawer::GetFont(RStdFont font) const {
    if (font == RStdFont::OfControl) font = control ? control->GetStdFont() : RStdFont::Normal;
    return style.GetFont(font);
}

RColor RStyleDrawer::GetColor(RStdColor color) const {
    return style.GetColor(color, control, drawState);
}

int RStyleDrawer::GetMetric(RStdMetric metric) const {
    return style.GetMetric(metric);
}

uint8_t RStyleDrawer::GetOpacity() const {
    return static_cast<uint8_t>(
        GetMetric(drawState & kDrawEnabled ? RStdMetric::AlphaEnabled : RStdMetric::AlphaDisabled));
}

int RStyleDrawer::ScaleX(int value) const {
    return style.ScaleX(value);
}

int RStyleDrawer::ScaleY(int value) const {
    return style.ScaleY(value);
}
