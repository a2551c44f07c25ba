/*
 * Paints the pictures and colour rectangles of textured elements. The draw state picks an image
 * and an alpha through one table of precedence; the image then picks a frame that fits the
 * rectangle, paints it in nine parts or centred, and lays its fill and outline over it. The
 * element's alpha fades picture, fill and outline alike, on top of the alpha each has itself.
 */
#include "gui/raster/drawer.h"
#include "gui/style/textured_element.h"

namespace {
/// A side of a picture or of a rectangle in three: the first corner, the middle, the last corner.
struct Thirds {
    // Both ends are inclusive, so the fourth start lies one past the last pixel. From 0 to 9 with
    // a corner of 3 the starts are 0, 3, 7 and 10, and the parts 0-2, 3-6 and 7-9.
    Thirds(int first, int last, int corner) : starts{first, first + corner, last + 1 - corner, last + 1} {}
    int starts[4];
};
constexpr int kMiddle = 1;

RRect GetPart(const Thirds& x, const Thirds& y, int column, int row) {
    return {x.starts[column], y.starts[row], x.starts[column + 1] - 1, y.starts[row + 1] - 1};
}

uint8_t ScaleAlpha(uint8_t alpha, uint8_t by) {
    return RColor{.alpha = alpha}.Faded(by).alpha;
}
}  // namespace

void DrawNinePart(RDrawer& drawer, const RRect& dest, const RBitmap& picture, const RNinePartLayout& layout,
                  uint8_t alpha, RColorOp op) {
    if (picture.IsEmpty()) return;
    if (dest.Size() == picture.GetSize()) return drawer.BitBlt(dest, picture, {}, alpha, op);

    const RPoint corner = layout.corner;
    const Thirds toX(dest.left, dest.right, corner.x), toY(dest.top, dest.bottom, corner.y);
    const Thirds fromX(0, picture.GetWidth() - 1, corner.x), fromY(0, picture.GetHeight() - 1, corner.y);
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            const RRect to = GetPart(toX, toY, column, row), from = GetPart(fromX, fromY, column, row);
            // A corner of 0 leaves the outer parts empty, and a side no longer than its two
            // corners has no middle.
            if (to.IsEmpty() || from.IsEmpty()) continue;
            if (row != kMiddle && column != kMiddle) {
                drawer.BitBlt(to, picture, from.TopLeft(), alpha, op);
            } else {
                // Row equals column only in the centre here, as the corners went the other way.
                // The middle row holds the left and right edges.
                const RBitmapFill fill = row == column    ? layout.fill
                                         : row == kMiddle ? layout.vfill
                                                          : layout.hfill;
                drawer.FillWithBitmap(to, picture, from, fill, alpha, op);
            }
        }
    }
}

// Takes the first frame that fits, not the best, so frames with a larger minimal size have to
// stand before smaller ones. When none fits, the callers still paint the colour rectangle.
const RTexturedStyleFrame* RTexturedStyleImage::FindFrame(const RRect& rect) const {
    for (const RTexturedStyleFrame& frame : frames) {
        const RPoint least = frame.geometry.minimalSize;
        if (least.x <= rect.Width() && least.y <= rect.Height()) return &frame;
    }
    return nullptr;
}

void RTexturedStyleImage::Draw(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha) const {
    if (const RTexturedStyleFrame* frame = FindFrame(rect))
        DrawNinePart(drawer, rect, frame->bitmap, frame->geometry.layout,
                     ScaleAlpha(paint.alpha, elementAlpha), paint.op);
    DrawColorRectangle(drawer, rect.Grown(-paint.rectangleBorder.x, -paint.rectangleBorder.y), elementAlpha,
                       gradient);
}

void RTexturedStyleImage::DrawAligned(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha) const {
    if (const RTexturedStyleFrame* frame = FindFrame(rect))
        drawer.AlignedBitBlt(rect, frame->bitmap, frame->bitmap.GetRect(), RImageFlags::Center,
                             ScaleAlpha(paint.alpha, elementAlpha), paint.op);
    // Unlike `Draw`, this uses neither the rectangle's border nor the gradient.
    DrawColorRectangle(drawer, rect, elementAlpha, 0);
}

void RTexturedStyleImage::DrawColorRectangle(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha,
                                             int gradientStep) const {
    // A round fill takes no gradient step, so rounded corners win over a gradient.
    const bool round = paint.cornerSize >= 1;
    if (paint.color.alpha != 0) {
        const RColor fill = paint.color.Faded(elementAlpha);
        if (round) {
            drawer.FillRoundRectangle(rect, paint.cornerSize, fill, paint.op);
        } else if (gradientStep == 0) {
            drawer.FillRectangle(rect, fill, paint.op);
        } else {
            drawer.FillRectangleBevel(rect, fill, gradientStep, paint.op);
        }
    }
    if (paint.rectangleColor.alpha != 0) {
        const RColor outline = paint.rectangleColor.Faded(elementAlpha);
        if (round)
            drawer.RoundRectangle(rect, paint.cornerSize, outline, paint.op);
        else
            drawer.Rectangle(rect, outline, paint.op);
    }
}

namespace {
using State = RTexturedStyleElement::State;

/// The first state whose bits are all set wins.
constexpr struct {
    State state;
    // Further bits may be set as well, so an entry has to stand before those whose bits it
    // includes, and Disabled, which asks for none, has to be last.
    uint8_t bits;
} kPrecedence[] = {
    {State::ClickedHighlighted, kDrawEnabled | kDrawClicked | kDrawHighlighted},
    {State::Clicked, kDrawEnabled | kDrawClicked},
    {State::FocusedHighlighted, kDrawEnabled | kDrawFocused | kDrawHighlighted},
    {State::Focused, kDrawEnabled | kDrawFocused},
    {State::Highlighted, kDrawEnabled | kDrawHighlighted},
    {State::Normal, kDrawEnabled},
    {State::Disabled, 0},
};
}  // namespace

// A state without a picture falls through to the next match: enabled, clicked and highlighted
// tries ClickedHighlighted, Clicked, Highlighted, Normal and Disabled in turn.
const RTexturedStyleImage& RTexturedStyleElement::ChooseImage(uint8_t state) const {
    for (const auto& [candidate, bits] : kPrecedence)
        if ((state & bits) == bits && images[candidate]) return *images[candidate];
    return GetNormal();
}

// Stops at the first match whether or not it has a picture, so image and alpha can come from
// different states: a clicked element without a clicked picture still gets the clicked alpha.
uint8_t RTexturedStyleElement::ChooseAlpha(uint8_t state) const {
    for (const auto& [candidate, bits] : kPrecedence)
        if ((state & bits) == bits) return alphas[candidate];
    return alphas[State::Disabled];
}

void RTexturedStyleElement::Draw(RDrawer& drawer, const RRect& rect, uint8_t state) const {
    ChooseImage(state).Draw(drawer, rect, ChooseAlpha(state));
}

void RTexturedStyleElement::DrawAligned(RDrawer& drawer, const RRect& rect, uint8_t state) const {
    ChooseImage(state).DrawAligned(drawer, rect, ChooseAlpha(state));
}
