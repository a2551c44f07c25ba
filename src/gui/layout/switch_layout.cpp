/*
 * Keeps several pages in one place with one of them in view. `ShowOnly` changes nothing but
 * visibility, and `Arrange` finds its page by that visibility alone. The size and the stretch
 * directions come from all pages, hidden ones too, so they do not depend on which page is shown.
 */
#include "gui/layout/switch_layout.h"

#include <algorithm>

void RLayoutSwitch::ShowOnly(const RControl* control, bool refresh) {
    if (controls.empty()) return;
    GetOwner().WithoutLayout([&] {
        for (RControl* page : controls) page->SetVisible(page == control);
    });
    if (refresh) GetOwner().Refresh();
}

RRect RLayoutSwitch::Arrange(const RRect& area) {
    const auto shown = std::ranges::find_if(controls, &RControl::IsVisible);
    if (shown == controls.end()) return area;

    RControl& control = **shown;
    const RRect own = RRect::FromSize(area.TopLeft(), control.GetCurrentSize());
    RRect cell = area, rest = area;
    // A ratio of 0 keeps the page's own width: in an area from 0 to 100, a page 40 wide with a
    // spacing of 5 gets 0 to 40 and leaves 45 to 100. A wider page is cut at 100 and leaves no
    // width.
    if (control.layoutRatio.x == 0) {
        cell.right = std::min(area.right, own.right);
        rest.left = std::min(area.right, own.right + GetSpacing());
    }
    if (control.layoutRatio.y == 0) {
        cell.bottom = std::min(area.bottom, own.bottom);
        rest.top = std::min(area.bottom, own.bottom + GetSpacing());
    }
    control.PlaceInRect(cell);
    return control.layoutRatio.x > 0 && control.layoutRatio.y > 0 ? RRect{} : rest;
}

void RLayoutSwitch::ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const {
    RPoint largest;
    // The height has to be final before the second loop, because a plastic page derives its width
    // from it.
    for (const RControl* page : controls) largest.y = std::max(largest.y, sizeOf(*page).y);
    for (const RControl* page : controls) {
        const int width = page->flags.plastic ? page->ComputePlasticExtent(true, largest.y) : sizeOf(*page).x;
        largest.x = std::max(largest.x, width);
    }
    needs.rest = Max(needs.rest, largest);
    needs.ClearGaps();
}

uint8_t RLayoutSwitch::GetStretchFlags() const {
    uint8_t directions = 0;
    for (const RControl* page : controls) directions |= page->GetResizableDirections();
    return directions;
}
