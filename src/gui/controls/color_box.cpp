/*
 * Fills a rectangle, with round corners if it has a radius, behind an optional caption; its own
 * opacity fades the fill and not the caption.
 */
#include "gui/controls/color_box.h"

#include "gui/raster/drawer.h"

RColorBox::RColorBox(RControl* parent, const RString& name, RContentDataPtr content, bool stretch)
    : RControlContent(parent, name, RControlType::NoBackground, std::move(content)) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
    if (!stretch) layoutRatio.x = 0;
}

void RColorBox::SetOpacity(uint8_t newOpacity) {
    if (std::exchange(opacity, newOpacity) != newOpacity) Invalidate();
}

RPoint RColorBox::GetContentSize() const {
    // Without a caption one pixel each way is asked for, so a bare patch still has a size.
    return GetContent()->IsEmpty() ? RPoint{1, 1} : RControlContent::GetContentSize();
}

void RColorBox::DrawContent(RDrawer& drawer) {
    const RRect box = GetFrameRect().Grown(-margin, -margin);
    // The box's own opacity comes on top of the drawer's.
    const RColor fill =
        explicitColor.value_or(drawer.GetColor(color)).Faded(opacity).Faded(drawer.GetOpacity());
    if (radius == 0)
        drawer.FillRectangle(box, fill);
    else
        drawer.FillRoundRectangle(box, radius, fill);
    RControlContent::DrawContent(drawer);
}
