/*
 * Paints an upright line at a stored number and lets the mouse drag it. Painting and hit tests go
 * through ToAxis and mappingX, and dragging goes back through FromAxis, so a subclass changes the
 * scale with those two methods alone. A press near the line sets GraphDragging, moves then write
 * the number, and the release clears the flag.
 */
#include "gui/graphs/line_graph.h"

#include "core/atomic_value.h"
#include "core/lock.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"

namespace {
constexpr int kGrabDistance = 3;
constexpr uint8_t kLineOpacity = 120, kEmphasisOpacity = 128;
}  // namespace

double RLineGraphVertical::GetValue() const {
    const RLocker locker(lock);
    return *value;
}

void RLineGraphVertical::Paint(RGraphEditor& editor, RDrawer& drawer) {
    if (!value) return;
    const double stored = GetValue();
    const RRect& plot = editor.GetPlotRect();
    const RClipScope clip(drawer, editor.GetPlotFrameRect());
    const auto drawLine = [&](int x, RColor tint) {
        drawer.FillRectangle({x, plot.top, x, plot.bottom}, tint);
    };

    const int x = mappingX.ToPaintedPixel(ToAxis(stored));
    const RColor tint = GetColor(drawer).Faded(kLineOpacity);
    drawLine(x, tint);
    if (HasFlag(GraphEmphasis))
        for (const int beside : {x - 1, x + 1}) drawLine(beside, tint.Faded(kEmphasisOpacity));
    if (HasFlag(GraphDragging)) editor.SetHoverText(editor.FormatX(stored));
}

bool RLineGraphVertical::IsNear(int x) const {
    return value && std::abs(x - mappingX.ToHitPixel(ToAxis(GetValue()))) <= kGrabDistance;
}

bool RLineGraphVertical::OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) {
    const int x = editor.ToOwn(event.Position()).x;
    const bool dragging = value && HasFlag(GraphDragging);
    if (event.kind == RSystemEvent::MouseMove && dragging) {
        {
            const RLocker locker(lock);
            // Clamped before the conversion, so a mouse beyond the mapped range leaves the line at
            // its end.
            WriteWhole(*value, FromAxis(mappedRange.x.Clamp(mappingX.ToValue(x))));
        }
        editor.Invalidate();
        // Fired after the lock is released, so that slow listeners do not hold up its other users.
        OnChange.Fire({this});
        return true;
    }
    const bool grabs = event.kind == RSystemEvent::LeftButtonDown && IsNear(x);
    if (!grabs && !(event.kind == RSystemEvent::LeftButtonUp && dragging)) return false;
    // Just a press or the end of a drag gets here, so grabs is also the new state.
    SetFlag(GraphDragging, grabs);
    editor.Invalidate();  // the label comes and goes
    return true;
}

std::optional<RStdCursor> RLineGraphVertical::GetCursor(const RGraphEditor&, RPoint point) const {
    if (HasFlag(GraphDragging) || IsNear(point.x)) return RStdCursor::ArrowLR;
    return {};
}

double RLineGraphVerticalLogFrequency::ToAxis(double stored) const {
    // 200 Hz is stored as about 2.301 and lies at (2.301 - 1.301) / 3, a third of the way.
    return kAudibleLogFrequencies.FractionOf(kAudibleLogFrequencies.Clamp(stored));
}

double RLineGraphVerticalLogFrequency::FromAxis(double place) const {
    return kAudibleLogFrequencies.Clamp(kAudibleLogFrequencies.At(place));
}
