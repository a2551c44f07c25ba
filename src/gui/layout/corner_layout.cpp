/*
 * Arranges controls around the rim of an area and returns the middle that is left. Targets are of
 * two kinds: edges lead to one of four stacks, corners to a slot in an array. ComputeEdgeSizes
 * turns the minimal sizes of both into the thickness of the four edges, and Arrange as well as
 * ComputeSize build on it. Corners are placed before the stacks, because an occupied corner pushes
 * the stacks next to it away.
 */
#include "gui/layout/corner_layout.h"

#include <algorithm>

#include "core/name_table.h"
#include "gui/style/style.h"
#include "xml/xml_item.h"

namespace {
// The index of a name is cast to Target, so the order must match: corner0 is TopLeft and bottom is
// Bottom.
constexpr const char* kTargets[] = {"corner0", "corner1", "corner2", "corner3",
                                    "left",    "top",     "right",   "bottom"};

RLayoutNeeds GetMinimalNeeds(const RLayout& stack) {
    RLayoutNeeds needs;
    stack.ComputeSize(needs, RLayout::MinimalSizeComputer);
    return needs;
}
}  // namespace

RLayout* RLayoutCorner::GetStack(Target target) {
    switch (target) {
        case Target::Left:
            return &left;
        case Target::Top:
            return &top;
        case Target::Right:
            return &right;
        case Target::Bottom:
            return &bottom;
        default:
            return nullptr;
    }
}

void RLayoutCorner::Insert(RControl& control, Target target) {
    if (RLayout* stack = GetStack(target)) return stack->Insert(control);
    // The old control leaves before the new one is added; the other way round, inserting a control
    // into the corner it already has would take it out again.
    if (RControl* replaced = GetCorner(target)) RemoveControl(*replaced);
    AddControl(control);
    control.layoutPlacement = RAlignment::Center;
    corners[static_cast<size_t>(target)] = &control;
}

void RLayoutCorner::RemoveControl(RControl& control) {
    RLayout::RemoveControl(control);
    // Frees the slot, so that later arrangements don't touch a control that has left; a control
    // that is in no corner matches nothing here.
    std::ranges::replace(corners, &control, nullptr);
}

void RLayoutCorner::LoadControlFromXml(RControl& control, const RXmlItem& item) {
    const int found = RNameTable(kTargets).Find(item.GetRequiredAttribute("target"), -1);
    // Throws before the control is inserted, so a wrong name leaves the layout as it was.
    if (found < 0) throw RException("Invalid target for corner layout.");
    const auto target = static_cast<Target>(found);
    Insert(control, target);
    if (RLayout* stack = GetStack(target)) stack->LoadControlFromXml(control, item);
}

RLayoutCorner::Edges RLayoutCorner::ComputeEdgeSizes() const {
    const auto corner = [this](Target target) {
        const RControl* control = GetCorner(target);
        return control ? control->minimalSize : RPoint{};
    };
    const RPoint topLeft = corner(Target::TopLeft), topRight = corner(Target::TopRight);
    const RPoint bottomLeft = corner(Target::BottomLeft), bottomRight = corner(Target::BottomRight);
    const RLayoutNeeds l = GetMinimalNeeds(left), t = GetMinimalNeeds(top);
    const RLayoutNeeds r = GetMinimalNeeds(right), b = GetMinimalNeeds(bottom);
    // A stack 20 wide between corners 32 and 10 wide makes the left edge 32. An empty corner
    // counts as 0.
    return {.left = std::max({l.strips.x, topLeft.x, bottomLeft.x}),
            .top = std::max({t.strips.y, topLeft.y, topRight.y}),
            .right = std::max({r.strips.x, topRight.x, bottomRight.x}),
            .bottom = std::max({b.strips.y, bottomLeft.y, bottomRight.y}),
            .length = {std::max(t.rest.x, b.rest.x), std::max(l.rest.y, r.rest.y)}};
}

RRect RLayoutCorner::Arrange(const RRect& area) {
    const int spacing = GetOwner().GetStyle().GetMetric(RStdMetric::DefLayoutSpace) + space;
    const Edges edges = ComputeEdgeSizes();
    // Right and bottom still belong to a rectangle, hence the steps by 1 below: with area.left 0
    // and a left edge of 32, that edge covers 0 to 31 and inner starts at 32.
    const RRect inner{area.left + edges.left, area.top + edges.top, area.right - edges.right,
                      area.bottom - edges.bottom};

    // Each gives the distance that the stacks keep from its corner.
    const auto place = [&](Target target, const RRect& cell) {
        RControl* control = GetCorner(target);
        if (control) control->PlaceInRect(cell);
        return control ? spacing : 0;
    };
    const int topLeft = place(Target::TopLeft, {area.left, area.top, inner.left - 1, inner.top - 1});
    const int topRight = place(Target::TopRight, {inner.right + 1, area.top, area.right, inner.top - 1});
    const int bottomLeft =
        place(Target::BottomLeft, {area.left, inner.bottom + 1, inner.left - 1, area.bottom});
    const int bottomRight =
        place(Target::BottomRight, {inner.right + 1, inner.bottom + 1, area.right, area.bottom});

    left.Arrange({area.left, inner.top + topLeft, inner.left - 1, inner.bottom - bottomLeft});
    top.Arrange({inner.left + topLeft, area.top, inner.right - topRight, inner.top - 1});
    right.Arrange({inner.right + 1, inner.top + topRight, area.right, inner.bottom - bottomRight});
    bottom.Arrange({inner.left + bottomLeft, inner.bottom + 1, inner.right - bottomRight, area.bottom});

    // An edge without thickness gets no gap, so the middle then reaches the border of the area.
    const auto gap = [spacing](int thickness) { return thickness > 0 ? spacing : 0; };
    return {inner.left + gap(edges.left), inner.top + gap(edges.top), inner.right - gap(edges.right),
            inner.bottom - gap(edges.bottom)};
}

void RLayoutCorner::ComputeSize(RLayoutNeeds& needs, SizeComputer) const {
    using enum Target;
    const auto count = [this](Target a, Target b) { return (GetCorner(a) ? 1 : 0) + (GetCorner(b) ? 1 : 0); };
    const RPoint spacings{std::max(count(TopLeft, BottomLeft), count(TopRight, BottomRight)),
                          std::max(count(TopLeft, TopRight), count(BottomLeft, BottomRight))};
    const Edges edges = ComputeEdgeSizes();
    const RPoint frame{edges.left + edges.right + spacings.x * GetSpacing(),
                       edges.top + edges.bottom + spacings.y * GetSpacing()};
    needs.strips = needs.strips + frame;
    // What remains must still hold the longest stack, even if the frame takes more than there was.
    needs.rest = Max(needs.rest - frame, edges.length);
    needs.ClearGaps();
}

// Corner controls have no say here: they add no direction in which the layout may grow.
uint8_t RLayoutCorner::GetStretchFlags() const {
    return left.GetStretchFlags() | top.GetStretchFlags() | right.GetStretchFlags() |
           bottom.GetStretchFlags();
}
