/*
 * Plots one cycle of a generator as a filled curve and, when given a phase, turns mouse input into
 * phase changes. Drags, the wheel and double clicks end in SetPhase, which stores the value under
 * the generator's lock and then informs listeners. The anchor exists only during a drag and marks
 * the point from which movement is measured. Without a phase the control leaves its events to the
 * base class and just shows the curve.
 */
#include "gui/graphs/signal_generator_viewer.h"

#include <cmath>

#include "dsp/shapes/signal_generator.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"

namespace {
constexpr int kHeight = 92, kMargin = 5;
constexpr uint8_t kAxisOpacity = 80, kFillOpacity = 100, kCurveOpacity = 200;
constexpr double kPhasePerNotch = 0.01;
}  // namespace

RSignalGeneratorViewer::RSignalGeneratorViewer(RControl* parent, const RString& name,
                                               const RSignalGenerator& generator)
    : RControl(parent, name, RControlType::NoBackground), generator(generator) {
    flags.tabStop = false;
}

RPoint RSignalGeneratorViewer::GetContentSize() const {
    return {1, GetStyle().ScaleY(kHeight)};
}

void RSignalGeneratorViewer::DrawContent(RDrawer& drawer) {
    const RRect& frame = GetFrameRect();
    if (frame.IsEmpty()) return;
    const RColor color = drawer.GetColor(RStdColor::Shape);
    const RRect plot = frame.Grown(-kMargin, -kMargin);
    const int middle = (frame.top + frame.bottom) / 2, amplitude = plot.Height() / 2;
    drawer.FillRectangle({plot.left, middle, plot.right, middle}, color.Faded(kAxisOpacity));
    if (plot.Width() <= 0 || amplitude <= 0) return;

    for (int x = plot.left; x <= plot.right; x++) {
        const double value = generator.LookupLinear(static_cast<double>(x - plot.left) / plot.Width());
        // A value of -1 falls on the bottom of the plot, 0 one amplitude above it and 1 two
        // amplitudes above.
        const RPointF point{static_cast<double>(x), plot.bottom - amplitude * (value + 1)};
        if (x == plot.left) drawer.MoveToF(point);
        const int row = static_cast<int>(std::floor(point.y + 0.5));
        drawer.FillRectangle({x, std::min(row, middle), x, std::max(row, middle)}, color.Faded(kFillOpacity));
        drawer.LineToF(point, color.Faded(kCurveOpacity));
    }
}

double RSignalGeneratorViewer::GetPhase() const {
    const RLocker locker(generator.GetLock());
    return *phase;
}

void RSignalGeneratorViewer::SetPhase(double newPhase) {
    {
        const RLocker locker(generator.GetLock());  // a block may be rebuilding the shape
        WriteWhole(*phase, std::clamp(newPhase, -1.0, 1.0));
    }
    // A handler may delete this viewer during Notify, and then the event, a member of it, must not
    // be touched. The lock is already released, so handlers don't run under it.
    const RWeakPtr<RControl> self = this;
    Notify();
    if (self) OnPhaseChanged.Fire({this});
}

void RSignalGeneratorViewer::DragTo(RPoint point) {
    // Putting the cursor back can cause a move to the anchor itself, which must not count as
    // dragging.
    if (point == *anchor) return;
    const double distance = point.x - anchor->x;
    // As long as the cursor can be put back the anchor stays, so the screen's edge doesn't stop a
    // drag; otherwise the anchor follows the cursor.
    if (!SetMousePosition(*anchor)) anchor = point;
    // In a frame 200 wide a move by 50 adds a quarter of a cycle; the maximum avoids dividing by
    // 0.
    SetPhase(GetPhase() + distance / std::max(GetFrameRect().Width(), 1));
}

bool RSignalGeneratorViewer::OnSystemEvent(const RSystemEvent& event) {
    if (!phase) return RControl::OnSystemEvent(event);
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            anchor = ToOwn(event.Position());
            return true;
        case RSystemEvent::LeftButtonUp:
            anchor.reset();
            return true;
        case RSystemEvent::LeftDoubleClick:
            SetPhase(0);
            return true;
        case RSystemEvent::MouseWheel:
            SetPhase(GetPhase() + WheelDeltaToSteps(event.wheelDelta) * kPhasePerNotch);
            return true;
        case RSystemEvent::MouseMove:
            if (!anchor) break;
            DragTo(ToOwn(event.Position()));
            return true;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}

void RSignalGeneratorViewer::OnCaptureLost() {
    // A drag can also end without a button-up event, and later moves must not continue it.
    anchor.reset();
    RControl::OnCaptureLost();
}

RStdCursor RSignalGeneratorViewer::GetCursorAt(RPoint point, const RCursor*& custom) const {
    if (anchor) return RStdCursor::Hollow;
    return phase ? RStdCursor::ArrowLR : RControl::GetCursorAt(point, custom);
}
