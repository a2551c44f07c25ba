/*
 * Keeps the list of controls that a layout places, along with the link from each control back to
 * it, and supplies the size, spacing and stretch rules that derived layouts measure with. A
 * control belongs to one layout at a time, so adding it first takes it out of the previous one.
 */
#include "gui/layout/layout.h"

#include "gui/raster/saturate.h"
#include "gui/style/style.h"
#include "xml/xml_item.h"

// Without a ratio along an axis, a control that is not plastic cannot go below its present size.
// With a minimum width of 20, a width of 50 and a border of 3, it needs 56, but only 26 when it
// has a horizontal ratio.
RPoint RLayout::MinimalSizeComputer(const RControl& control) {
    RPoint size = control.minimalSize;
    if (!control.flags.plastic && control.layoutRatio.x == 0) size.x = std::max(size.x, control.GetWidth());
    if (!control.flags.plastic && control.layoutRatio.y == 0) size.y = std::max(size.y, control.size.y);
    size = size + control.layoutBorder + control.layoutBorder;
    return {size.x, control.IsCollapsed() ? 0 : size.y};
}

RPoint RLayout::CurrentSizeComputer(const RControl& control) {
    return (control.flags.plastic ? control.minimalSize : control.GetCurrentSize()) + control.layoutBorder +
           control.layoutBorder;
}

// Each removal shortens the list, which ends the loop.
RLayout::~RLayout() {
    while (!controls.empty()) RLayout::RemoveControl(*controls.back());
}

void RLayout::Insert(RControl& control) {
    AddControl(control);
    // Layout classes use these fields differently, as extra space or as spans, so old values must
    // not carry over.
    control.layoutData = {};
}

void RLayout::AddControl(RControl& control) {
    if (control.placingLayout) control.placingLayout->RemoveControl(control);  // or that one would outlive it
    control.layoutManaged = true;
    control.placingLayout = this;
    if (defaultBorder.x >= 0) control.layoutBorder.x = defaultBorder.x;
    if (defaultBorder.y >= 0) control.layoutBorder.y = defaultBorder.y;
    controls.push_back(&control);
}

void RLayout::RemoveControl(RControl& control) {
    // Throws before the links change, so a control of another layout keeps its own.
    if (!std::erase(controls, &control)) throw RException("Index out of range.");
    control.layoutManaged = false;
    control.placingLayout = nullptr;
}

void RLayout::LoadFromXml(const RXmlItem& item) {
    for (const auto& [key, field] : {std::pair{"layoutspace", &space},
                                     {"deflayoutborderx", &defaultBorder.x},
                                     {"deflayoutbordery", &defaultBorder.y}})
        if (const RString* text = item.FindAttribute(key)) *field = static_cast<int>(text->ToInteger());
}

int RLayout::GetSpacing() const {
    return controls.empty() ? 0 : controls.front()->GetStyle().GetMetric(RStdMetric::DefLayoutSpace) + space;
}

uint8_t RLayout::GetStretchOf(const RControl& control) {
    if (!control.IsVisible()) return 0;
    const int allowed =
        (control.layoutRatio.x > 0 ? kStretchX : 0) | (control.layoutRatio.y > 0 ? kStretchY : 0);
    return allowed ? control.GetResizableDirections() & allowed : 0;
}

// Multiplies in 64 bits, so 100000 * 50000 does not overflow before the division. Fractions are
// dropped: a third of 100 is 33.
int RatioShare(int length, int part, int whole) {
    return whole > 0 ? Saturated(int64_t{length} * part / whole) : 0;
}
