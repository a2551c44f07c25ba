/*
 * Keeps the view, from `start` to `start + pageSize`, within a range of real numbers and lets a
 * scroll bar and up to three buttons change it. Changes from code, from the buttons and from the
 * bar all end in UpdateScrollBar, which first limits the values and then passes them on to the
 * bar, the buttons and the bound variables. The bar counts in whole units, so values are scaled on
 * the way there and back. CreateParts must come before the first update, which needs the bar.
 */
#include "gui/controls/zoomer.h"

#include <cmath>

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"
#include "xml/xml_attributes.h"

namespace {
/// The bar runs from 0 to this, whatever the range is.
constexpr int kLastUnit = (1 << 30) - 1;

/// Also for what an absurd range gives: an infinite number, or none at all.
int ToUnits(double value) {
    // A number that is none fails the comparison and gives 0, as negative ones do. Infinity is cut
    // to 1 << 30, which still fits an int; converting it directly would be undefined.
    return value > 0 ? static_cast<int>(std::min(value, kLastUnit + 1.0)) : 0;
}
}  // namespace

RZoomer::RZoomer(RControl* parent, const RString& name, ROrientation orientation, double minimum,
                 double maximum, uint8_t buttons, double minimalPageSize)
    : RControl(parent, name, RControlType::Empty),
      minimum(minimum),
      maximum(maximum),
      minimalPageSize(minimalPageSize),
      start(minimum),
      pageSize(maximum - minimum) {
    flags.tabStop = false;
    CreateParts(orientation, buttons);
    UpdateScrollBar();
}

void RZoomer::CreateParts(ROrientation orientation, uint8_t buttons) {
    // The bar must be there before the buttons, as AddButton asks it for its direction.
    scrollBar = &AddClient<RScrollBar>("ScrollBar", orientation);
    scrollBar->OnNotify.Connect(this, &RZoomer::OnScroll);
    // The first one stands outermost.
    if (buttons & kZoomDefault)
        defaultButton = AddButton("ZoomDefault", RStdIcon::ZoomDefault, &RZoomer::OnZoomDefault);
    if (buttons & kZoomOut) zoomOutButton = AddButton("ZoomOut", RStdIcon::ZoomOut, &RZoomer::OnZoomOut);
    if (buttons & kZoomIn) zoomInButton = AddButton("ZoomIn", RStdIcon::ZoomIn, &RZoomer::OnZoomIn);
}

RButton* RZoomer::AddButton(const char* name, RStdIcon icon,
                            void (RZoomer::*handler)(const ROnClickParams&)) {
    const auto edge = scrollBar->IsVertical() ? RLayoutSide::Edge::Bottom : RLayoutSide::Edge::Right;
    RButton& button = AddLayout<RLayoutSide>(edge).Add<RButton>(name, icon);
    button.OnClick.Connect(this, handler);
    button.SetControlType(RControlType::NoBackground);
    button.flags.useParentHelp = true;
    button.flags.tabStop = false;
    button.layoutPlacement = RAlignment::Center;
    return &button;
}

void RZoomer::UpdateScrollBar(bool notify) {
    const double range = maximum - minimum;
    // The page is limited first, because the last possible start depends on it. In 0 to 1 with a
    // page of 0.5, a start of 0.8 becomes 0.5. If the range is smaller than the minimal page, the
    // page exceeds it and the view starts at the minimum.
    pageSize = std::max(minimalPageSize, std::min(range, pageSize));
    start = std::max(minimum, std::min(maximum - pageSize, start));

    // An empty range would divide by zero, so it is scaled as if it were 1 long.
    const double scale = (std::abs(range) < 1e-50 ? 1 : 1 / range) * kLastUnit;
    // Rounded, and at least one unit. A quarter of the range is 268435455.75 units and becomes
    // 268435456.
    const int page = std::max(ToUnits(pageSize * scale + 0.5), 1);
    scrollBar->SetRange(0, kLastUnit, ToUnits((start - minimum) * scale), page);
    scrollBar->lineStep = ToUnits(lineFraction * pageSize * scale);

    if (zoomInButton) zoomInButton->SetEnabled(pageSize > minimalPageSize);
    for (RButton* button : {zoomOutButton, defaultButton})
        if (button) button->SetEnabled(pageSize < range);
    // The bound variables are written before the notification is posted, so its receivers find the
    // new values there.
    if (boundStart) *boundStart = start;
    if (boundEnd) *boundEnd = start + pageSize;
    if (!notify) return;
    PostNotify();
    if (view) view->Invalidate();
}

void RZoomer::SetRange(double newMinimum, double newMaximum, double newPosition, double newPageSize,
                       bool notify) {
    minimum = newMinimum;
    maximum = newMaximum;
    start = newPosition;
    pageSize = newPageSize;
    UpdateScrollBar(notify);
}

void RZoomer::SetPosition(double newPosition, bool notify) {
    // The present value changes nothing and raises no notification, even when one is asked for.
    if (newPosition != start) SetRange(minimum, maximum, newPosition, pageSize, notify);
}

void RZoomer::SetPageSize(double newPageSize, bool notify) {
    if (newPageSize != pageSize) SetRange(minimum, maximum, start, newPageSize, notify);
}

void RZoomer::SetZoom(double fraction, bool notify) {
    const double page = (maximum - minimum) * fraction;
    // In 0 to 10 with the view from 2 to 6, a fraction of 0.5 gives a page of 5 around 4, so from
    // 1.5 to 6.5. Near the ends the limits shift the centre.
    SetRange(minimum, maximum, GetCenter() - page / 2, page, notify);
}

void RZoomer::Scale(double factor, double fixed, bool notify) {
    // The distance from `fixed` to the start shrinks with the page. With a view from 0 to 1, 0.25
    // fixed and a factor of 0.8, the start becomes 0.05 and the page 0.8, and 0.25 still lies a
    // quarter into the view, unless the limits move it.
    SetRange(minimum, maximum, fixed - (fixed - start) * factor, pageSize * factor, notify);
}

void RZoomer::OnScroll(const ROnNotifyParams&) {
    // The inverse of the scaling in UpdateScrollBar. The product is already a double when it is
    // divided, so no fraction is lost.
    start = minimum + (maximum - minimum) * scrollBar->GetPosition() / kLastUnit;
    UpdateScrollBar(true);
}

void RZoomer::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(
        info, "Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ",
        {"<control>Plus (+) button</control> zooms-in.", "<control>Minus (-) button</control> zooms-out.",
         "<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out."});
}

void RZoomer::Load(const RXmlItem& element) {
    DeleteChildren();  // the parts lie along the direction
    // Asking for all buttons renews every pointer to a part; with fewer, some would still point to
    // deleted buttons.
    CreateParts(AttributeOr(element, "vertical", true) ? ROrientation::Vertical : ROrientation::Horizontal,
                kAllButtons);
    RControl::Load(element);
    // Set before SetRange, which limits the page by it.
    minimalPageSize = AttributeOr(element, "minpagesize", 0.1);
    SetRange(AttributeOr(element, "mmin", 0.0), AttributeOr(element, "mmax", 1.0),
             AttributeOr(element, "position", 0.0), AttributeOr(element, "pagesize", 1.0));
}

bool RZoomer::StoreState(RXmlItem& state) const {
    RControl::StoreState(state);
    state.SetAttribute("mmin", minimum);
    state.SetAttribute("mmax", maximum);
    // LoadState reads this same name, while the element in Load calls it `position`.
    state.SetAttribute("pos", start);
    state.SetAttribute("pagesize", pageSize);
    return true;
}

// What the state lacks keeps its present value. The minimal page is not stored, so a stored page
// is limited by the one set now.
void RZoomer::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    SetRange(AttributeOr(state, "mmin", minimum), AttributeOr(state, "mmax", maximum),
             AttributeOr(state, "pos", start), AttributeOr(state, "pagesize", pageSize));
}
