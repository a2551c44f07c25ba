/*
 * Paints a bound row of numbers as bars and lets mouse strokes rewrite them. Painting and mouse
 * handling each build a fresh Geometry from the editor's plot and view, so both share one mapping
 * between pixels and bars, and both give up when it is not usable. The numbers and their count
 * belong to someone else and are accessed under `lock`. A stroke goes bar by bar through the
 * virtual SetBar, with an event after each; the step sequencer hooks in there to store a step type
 * before the level.
 */
#include "gui/graphs/bar_graph.h"

#include <cmath>
#include <vector>

#include "dsp/shapes/signal_generator.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"

namespace {
constexpr uint8_t kEvenOpacity = 100, kOddOpacity = 80;
}  // namespace

/// Bars fill whole pixels, so the range spans one pixel more than in other graphs.
struct RBarGraph::Geometry {
    // With 16 values and a plot of 200 pixels that shows half of the x range, the whole range is
    // 400 pixels wide and a bar 25. The count is read once here, so one paint or mouse event works
    // with the same number throughout.
    Geometry(const RGraphEditor& editor, const RBarGraph& graph)
        : plot(editor.GetPlotRect()),
          view(editor.GetView()),
          values(graph.valueRange),
          count(graph.GetCount()),
          whole{plot.Width() / view.x.Span(), plot.Height() / view.y.Span()},
          barWidth(whole.x / std::max(count, 1)),
          scale(whole.y / values.Span()),
          narrowestBar(graph.narrowestBar) {}

    bool IsUsable() const {
        // An empty value range makes the scale infinite, which the last test rejects.
        return count > 0 && barWidth > 0 && barWidth >= narrowestBar && std::isfinite(barWidth * scale);
    }
    int LeftOf(int index) const {
        return plot.left + TruncateToPixel(index * barWidth - whole.x * view.x.minimum);
    }
    int RowOf(double value) const {
        return plot.bottom - TruncateToPixel((value - values.minimum) * scale - whole.y * view.y.minimum);
    }
    int IndexAt(int x) const {
        return TruncateToPixel((x + whole.x * view.x.minimum - plot.left) / barWidth);
    }
    double ValueAt(int y) const {
        return values.Clamp(values.maximum - (y - plot.top + whole.y * (1 - view.y.maximum)) / scale);
    }

    RRect plot;
    RGraphArea view;
    RGraphRange values;
    int count;
    RPointF whole;  // the size of the whole range, in pixels
    double barWidth, scale, narrowestBar;
};

void RBarGraph::Bind(std::span<float> newValues, int& newCount) {
    values = newValues;
    count = &newCount;
}

int RBarGraph::GetCount() const {
    const RLocker locker(lock);
    return count ? std::clamp(*count, 0, static_cast<int>(values.size())) : 0;
}

void RBarGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    const Geometry geometry(editor, *this);
    if (!geometry.IsUsable()) return;
    const RRect& plot = geometry.plot;
    const RClipScope clip(drawer, plot);
    const RColor tint = GetColor(drawer);
    const int base = geometry.RowOf(baseValue);

    std::vector<float> shown(geometry.count);
    {
        // Held only for the copy, so that drawing does not keep other threads waiting.
        const RLocker locker(lock);
        std::copy_n(values.begin(), shown.size(), shown.begin());
    }
    for (int i = 0; i < geometry.count; i++) {
        const float value = shown[i];
        const int row = geometry.RowOf(value);
        const RRect bar{geometry.LeftOf(i), std::max(std::min(row, base), plot.top),
                        geometry.LeftOf(i + 1) - 1, std::min(std::max(row, base), plot.bottom)};
        if (bar.IsEmpty() || !std::isfinite(value)) continue;
        drawer.FillRectangle(bar, tint.Faded(i % 2 == 0 ? kEvenOpacity : kOddOpacity));
        if (HasFlag(GraphEditable)) drawer.Rectangle(bar, tint);
    }
}

bool RBarGraph::OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) {
    const uint8_t buttons = event.kind == RSystemEvent::MouseMove ? editor.GetPressedButtons()
                            : event.IsButtonDown()                ? event.GetButton()
                                                                  : 0;
    const Geometry geometry(editor, *this);
    if (!(buttons & (RModifier::LeftButton | RModifier::RightButton)) || !geometry.IsUsable()) return false;

    const RPoint point = editor.ToOwn(event.Position());
    if (event.IsButtonDown()) lastPoint = point;
    const RPoint start = std::exchange(lastPoint, point);
    editor.Invalidate();

    // A fast stroke passes several bars between two events; they follow the straight line.
    const int from = geometry.IndexAt(start.x), to = geometry.IndexAt(point.x);
    // The bar where the stroke came from is already set and is left out: from 2 to 5 gives 3 to 5,
    // and from 5 to 2 gives 2 to 4. Without a change of bar, only that one is set again.
    const int first = std::max(std::min(from + 1, to), 0);
    const int last = std::min(std::max(from - 1, to), geometry.count - 1);
    // A handler of the event may destroy this graph; the loop then ends before it touches a
    // member.
    const RWeakPtr<RGraph> self = this;
    for (int index = first; index <= last && self; index++) {
        // The target bar takes the pointer's own height, which also avoids dividing by zero when
        // `from` equals `to`.
        const int y = index == to ? point.y : start.y + (point.y - start.y) * (index - from) / (to - from);
        SetBar(index, buttons & RModifier::LeftButton ? geometry.ValueAt(y) : baseValue);
        OnItemChange.Fire({this, index});
    }
    return true;
}

void RBarGraph::SetBar(int index, double value) {
    const RLocker locker(lock);
    WriteWhole(values[index], static_cast<float>(value));
}

void RStepSequencerGraph::SetBar(int index, double value) {
    if (generator && stepType >= 0 && index < RShapeSettings::Steps::kCapacity) {
        {
            // Released before the event fires, so handlers run outside this lock; the base class
            // takes it again for the level.
            const RLocker locker(lock);
            WriteWhole(generator->settings.steps.types[index], static_cast<int8_t>(stepType));
        }
        OnStepTypeChange.Fire({this, index});
    }
    RBarGraph::SetBar(index, value);
}
