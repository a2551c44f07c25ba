/*
 * Measures and places controls in a row or a column, either as a strip off one edge or over the
 * whole area. Both passes start from a thickness, because plastic controls derive their length
 * from it, and then sum up fixed lengths and ratios. Arranging divides the free length by ratio;
 * computing the size goes the other way, from the sizes of the controls to the length they need.
 * Along and Across swap the axes, so the same code serves both directions.
 */
#include "gui/layout/side_layout.h"

#include "gui/style/style.h"
#include "xml/xml_attributes.h"

std::vector<RControl*> RLayoutSideBase::GetVisibleControls() const {
    std::vector<RControl*> visible;
    for (RControl* control : controls)
        if (control->IsVisible()) visible.push_back(control);
    return visible;
}

bool RLayoutSideBase::TakesShare(const RControl& control) const {
    // Collapsing takes a control's height, not its width.
    return Along(control.layoutRatio) != 0 && !(isColumn && control.IsCollapsed());
}

int RLayoutSideBase::GetThickness(SizeComputer sizeOf) const {
    int thickness = 0;
    for (const RControl* control : GetVisibleControls())
        thickness = std::max(thickness, Across(sizeOf(*control)));
    return thickness;
}

RLayoutSideBase::Sums RLayoutSideBase::Measure(int thickness, SizeComputer sizeOf) const {
    Sums sums;
    for (RControl* control : GetVisibleControls()) {
        const int ratio = Along(control->layoutRatio);
        if (control->flags.plastic) {
            const int length =
                control->ComputePlasticExtent(!isColumn, thickness - 2 * Across(control->layoutBorder));
            // Written to the control even when only sizes are being computed, so the length
            // belongs to the thickness that was measured last.
            Along(control->size) = length;
            (ratio != 0 ? sums.plasticWithRatio : sums.plasticWithoutRatio) += length;
            sums.ratios += ratio;
        } else if (TakesShare(*control)) {
            sums.ratios += ratio;
        } else {
            sums.fixed += Along(sizeOf(*control));
        }
        // The last control gets a spacing too, which GetLength and ArrangeStack take back. Three
        // fixed controls of 20 with a spacing of 4 add up to 72 here, and to a length of 68 there.
        sums.fixed += GetExtraSpace(*control) + GetSpacing();
    }
    return sums;
}

int RLayoutSideBase::GetLength(int fixed, int ratios, SizeComputer sizeOf) const {
    // Each sharing control asks for the free length at which its part equals its size, and the
    // largest demand wins. With sizes 30 and 40 and ratios 1 and 3, the demands are 120 and 53;
    // 120 then gives them 30 and 90.
    int shared = 0;
    for (const RControl* control : GetVisibleControls())
        if (TakesShare(*control) && !control->flags.plastic)
            shared =
                std::max(shared, RatioShare(Along(sizeOf(*control)), ratios, Along(control->layoutRatio)));
    return std::max(fixed + shared - GetSpacing(), 0);
}

void RLayoutSideBase::ArrangeStack(const RRect& area, int fixed, int ratios) const {
    const int spacing = GetSpacing();
    RPoint corner = area.TopLeft(), cell = area.Size();
    // Adds back the spacing that was counted behind the last control. In a length of 100, one
    // fixed control of 20 and two sharing ones with a spacing of 4 make fixed 32, which leaves 72
    // to share.
    int free = std::max(0, Along(cell) - fixed + spacing);
    for (RControl* control : GetVisibleControls()) {
        if (TakesShare(*control)) {
            Along(cell) = RatioShare(free, Along(control->layoutRatio), ratios);
            // Taking each share out of both totals passes the rounding on to the controls that
            // follow, so no pixel is lost. A free length of 100 for three equal ratios becomes 33,
            // 33 and 34.
            free -= Along(cell);
            ratios -= Along(control->layoutRatio);
        } else {
            Along(cell) = Along(control->GetCurrentSize());
        }
        control->PlaceInRect(RRect::FromSize(corner, cell));
        Along(corner) += Along(cell) + spacing + GetExtraSpace(*control);
    }
}

int RLayoutSideBase::AddStrip(RLayoutNeeds& needs, int thickness, int length) const {
    const int spacing = GetSpacing();
    // The strip covers part of what the rest had to provide across it. With a thickness of 20 and
    // a spacing of 4, a rest of 30 shrinks to 6 and the gap is 0; a rest of 22 shrinks to 0 and
    // leaves a gap of 2; a rest of 0 leaves the full 4.
    const int rest = Across(needs.rest) - (thickness + spacing);
    Across(needs.strips) += thickness + spacing;
    Across(needs.rest) = std::max(rest, 0);
    Along(needs.rest) = std::max(Along(needs.rest), length);
    return std::max(0, std::min(-rest, spacing));
}

uint8_t RLayoutSideBase::GetStretchOfControls() const {
    uint8_t directions = 0;
    for (const RControl* control : controls) directions |= GetStretchOf(*control);
    return directions;
}

RLayoutSide::RLayoutSide(Edge edge) : RLayoutSideBase(edge == Edge::Left || edge == Edge::Right), edge(edge) {
    if (edge < Edge::Left || edge > Edge::Bottom) throw RException("Invalid side-layout direction.");
}

/// Alone in its strip, a plastic control makes the strip as thick as it needs at the strip's length.
void RLayoutSide::FitLonePlasticControl(RPoint room) const {
    // Hidden controls count here as well. The result goes into minimalSize because both size
    // computers read a plastic control's size from there, so this has to run before GetThickness.
    if (controls.size() != 1) return;
    RControl& control = *controls.front();
    if (control.flags.plastic && control.IsVisible())
        Across(control.minimalSize) = control.ComputePlasticExtent(isColumn, Along(room));
}

RRect RLayoutSide::Arrange(const RRect& area) {
    FitLonePlasticControl(area.Size());
    const int thickness = GetThickness(CurrentSizeComputer);
    const Sums sums = Measure(thickness, CurrentSizeComputer);
    // With nothing visible, no spacing is taken either, and the next layout gets the whole area.
    if (thickness < 1) return area;

    const int taken = thickness + GetSpacing();
    RRect strip = area, rest = area;
    switch (edge) {
        case Edge::Left:
            // Right and bottom edges are inclusive: from 10, a thickness of 20 ends at 29, and
            // with a spacing of 4 the rest begins at 34.
            strip.right = area.left + thickness - 1;
            rest.left += taken;
            break;
        case Edge::Top:
            strip.bottom = area.top + thickness - 1;
            rest.top += taken;
            break;
        case Edge::Right:
            strip.left = area.right - thickness + 1;
            rest.right -= taken;
            break;
        case Edge::Bottom:
            strip.top = area.bottom - thickness + 1;
            rest.bottom -= taken;
            break;
    }
    ArrangeStack(strip, sums.fixed, sums.ratios);
    return rest;
}

void RLayoutSide::ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const {
    // There is no area yet to give the strip's length, so the owner's scaled minimal client size
    // stands in for it.
    if (sizeOf == MinimalSizeComputer)
        FitLonePlasticControl(GetOwner().GetStyle().Scale(GetOwner().minimalClientSize));
    const int thickness = GetThickness(sizeOf);
    const Sums sums = Measure(thickness, sizeOf);
    if (thickness < 1) return;

    const int gap =
        AddStrip(needs, thickness, GetLength(sums.fixed + sums.plasticWithoutRatio, sums.ratios, sizeOf));
    if (isColumn) {
        (edge == Edge::Left ? needs.gapLeft : needs.gapRight) = gap;
        // The column borders on the strips above and below it, so their spacing is now needed even
        // if the rest stays empty.
        needs.gapTop = needs.gapBottom = 0;
    } else {
        (edge == Edge::Top ? needs.gapTop : needs.gapBottom) = gap;
        needs.gapLeft = needs.gapRight = 0;
    }
}

// A strip can grow only along its edge; its thickness follows from its controls.
uint8_t RLayoutSide::GetStretchFlags() const {
    return GetStretchOfControls() & (isColumn ? kStretchY : kStretchX);
}

void RLayoutClient::LoadControlFromXml(RControl& control, const RXmlItem& item) {
    SetExtraSpace(control, AttributeOr(item, "space", GetExtraSpace(control)));
}

RRect RLayoutClient::Arrange(const RRect& area) {
    const Sums sums = Measure(Across(area.Size()), CurrentSizeComputer);
    ArrangeStack(area, sums.fixed + sums.plasticWithoutRatio, sums.ratios);
    return {};
}

void RLayoutClient::ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const {
    // Without controls the needs stay as they are. If all controls are hidden, no strip is added,
    // but the gaps are still cleared.
    if (controls.empty()) return;
    if (!GetVisibleControls().empty()) {
        const int thickness = GetThickness(sizeOf);
        const Sums sums = Measure(thickness, sizeOf);
        // Plastic controls with a ratio count at their measured length, because GetLength leaves
        // them out of the shared part.
        const int fixed = sums.fixed + sums.plasticWithRatio + sums.plasticWithoutRatio;
        AddStrip(needs, thickness, GetLength(fixed, sums.ratios, sizeOf));
    }
    needs.ClearGaps();
}
