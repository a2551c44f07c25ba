/*
 * Draws a direction as a line from the centre of a circle and lets the user turn it with the left
 * button. Mouse input, loading and saved state all go through `SetVector`, which normalizes,
 * writes through the reference and repaints. Only the mouse path also posts a notification. A
 * guarded reference is neither normalized when bound nor stored or restored with the control's
 * state.
 */
#include "gui/controls/vector_editor.h"

#include <cmath>

#include "core/string_scan.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr int kSide = 64;
constexpr int kHubRadius = 3;
constexpr uint8_t kCircleOpacity = 120;

RPointF Normalized(RPointF vector) {
    const double length = std::hypot(vector.x, vector.y);
    // (3, 4) has length 5 and becomes (0.6, 0.8). A zero vector stays zero, which avoids dividing
    // by zero.
    return length > 0 ? RPointF{vector.x / length, vector.y / length} : RPointF();
}
}  // namespace

RVector2DEditor::RVector2DEditor(RControl* parent, const RString& name, RValueRef<RPointF> vector)
    : RControl(parent, name, RControlType::Control), vector(std::move(vector)) {}

void RVector2DEditor::SetVector(RPointF direction) {
    vector.set(Normalized(direction));
    Invalidate();
}

void RVector2DEditor::BindVector(RValueRef<RPointF> place) {
    vector = std::move(place);
    // A guarded place is not written merely because it was bound, so it may hold a vector of
    // another length.
    if (!vector.IsGuarded()) vector.set(Normalized(vector.get()));
    Invalidate();
}

RPointF RVector2DEditor::ParseVector(const RString& text) {
    RPointF read;
    for (const char* pattern : {"{0},{1}", "{0};{1}"}) {
        RStringScan scan(pattern, text);
        scan >> read.x >> read.y;
        // The semicolon is tried only if the comma did not yield both numbers. Whatever is not
        // read keeps its initial 0.
        if (scan.GetFieldCount() == 2) break;
    }
    return read;
}

RPoint RVector2DEditor::GetCenter() const {
    const RRect& area = GetFrameRect();
    return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
}

RPoint RVector2DEditor::GetContentSize() const {
    return GetStyle().Scale({kSide, kSide});
}

void RVector2DEditor::DrawContent(RDrawer& drawer) {
    const RColor color = drawer.GetColor(RStdColor::Shape);
    const RPoint center = GetCenter();
    const int radius = std::min(GetFrameRect().Width(), GetFrameRect().Height()) / 2;
    for (const int circle : {kHubRadius, radius}) drawer.Circle(center, circle, color.Faded(kCircleOpacity));
    // Normalized again because a bound place can hold any length, and the line must end on the
    // circle.
    const RPointF direction = Normalized(vector.get());
    drawer.MoveTo(center);
    drawer.LineTo({static_cast<int>(center.x + radius * direction.x),
                   static_cast<int>(center.y + radius * (yUp ? -direction.y : direction.y))},
                  color);
}

bool RVector2DEditor::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind != RSystemEvent::LeftButtonDown && event.kind != RSystemEvent::MouseMove)
        return RControl::OnSystemEvent(event);
    // Pressing and moving share this path, so a click without a drag sets the direction too. An
    // offset of (30, 40) from the centre gives (0.6, 0.8), or (0.6, -0.8) with `yUp`. Pointing
    // exactly at the centre gives zero.
    if (IsLeftPressed()) {
        const RPoint offset = ToOwn(event.Position()) - GetCenter();
        SetVector({static_cast<double>(offset.x), static_cast<double>(yUp ? -offset.y : offset.y)});
        PostNotify();
    }
    return true;
}

void RVector2DEditor::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(info, "Vector editor", "Vector editor is a simple control used to specify a 2D vector.",
                 {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

void RVector2DEditor::Load(const RXmlItem& element) {
    RControl::Load(element);
    if (const RString* text = element.FindAttribute("value")) SetVector(ParseVector(*text));
}

bool RVector2DEditor::StoreState(RXmlItem& state) const {
    const bool stored = RControl::StoreState(state);
    if (vector.IsGuarded()) return stored;
    state.SetAttribute("x", GetVector().x);
    state.SetAttribute("y", GetVector().y);
    return true;
}

void RVector2DEditor::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    if (vector.IsGuarded()) return;
    // A missing attribute keeps the present component, and the pair is then normalized together.
    SetVector({AttributeOr(state, "x", GetVector().x), AttributeOr(state, "y", GetVector().y)});
}
