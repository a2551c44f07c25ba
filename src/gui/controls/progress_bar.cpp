/*
 * Turns a value into a percentage and repaints as little as a change allows. The normalized
 * position feeds both the text and the bar's edge, and SetValue compares them before and after to
 * choose what to invalidate. As the position is not limited, numbers pass through Truncated on
 * their way to int.
 */
#include "gui/controls/progress_bar.h"

#include <cmath>

#include "gui/controls/content_data.h"
#include "xml/xml_attributes.h"

namespace {
// Casting NaN or a number outside the range of int is undefined, hence the test and the clamp.
int Truncated(double number) {
    return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, INT_MIN, INT_MAX));
}
}  // namespace

RProgressBar::RProgressBar(RControl* parent, const RString& name, double minimum, double maximum)
    : RControl(parent, name, RControlType::ProgressBar), minimum(minimum), maximum(maximum), value(minimum) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
    layoutRatio.y = 0;
}

double RProgressBar::GetNormalizedPosition() const {
    return minimum == maximum ? 1 : (value - minimum) / (maximum - minimum);
}

RString RProgressBar::GetText() const {
    // Rounds halves up: 12.5 shows as 13%.
    return RString::FromInteger(Truncated(std::floor(GetNormalizedPosition() * 100 + 0.5))) + "%";
}

void RProgressBar::SetValue(double newValue) {
    if (newValue == value) return;
    // Reads `value` when called, so the earlier edge must be taken before the assignment.
    const auto edge = [&] { return Truncated((GetWidth() - 1) * GetNormalizedPosition()); };
    const RString earlierText = GetText();
    const int earlierEdge = edge();
    value = newValue;
    // A new text may change anywhere around the centre, so everything is repainted; otherwise the
    // strip between the two edges is enough, whichever way the bar moved.
    if (GetText() != earlierText) return Invalidate();
    InvalidateRect({std::min(earlierEdge, edge()), 0, std::max(earlierEdge, edge()), GetHeight() - 1});
}

void RProgressBar::Load(const RXmlItem& element) {
    RControl::Load(element);
    ReadAttribute(element, "mmin", minimum);
    ReadAttribute(element, "mmax", maximum);
    ReadAttribute(element, "value", value);
}

void RProgressBar::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(
        info, "Progress-bar",
        "Progressbar shows state during a time consuming operation. The operation shall finish when the "
        "percentage reaches 100%.");
}

void RProgressBar::DrawContent(RDrawer& drawer) {
    RContent::CreateText(GetText(), kCenteredCaptionText)->Paint(drawer, GetFrameRect());
}
