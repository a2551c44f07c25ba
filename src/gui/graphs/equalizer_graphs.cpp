/*
 * Draws an equalizer's response column by column and turns a held mouse button into a listening
 * band. The curve reads its frequencies from the mapping that the editor last set, while listening
 * works on fractions of the whole axes. GraphDragging marks a listening in progress and changes
 * along with pointerListening, which is written under settingsLock together with the Update that
 * follows.
 */
#include "gui/graphs/equalizer_graphs.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"
#include "values/formatters.h"

void EqShapeGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    const REqualizerProcessor::Sections sections = equalizer.GetSections();
    const RRect& plot = editor.GetPlotRect();
    const RClipScope clip(drawer, plot);
    const RColor line = GetColor(drawer), fill = line.Faded(fillOpacity);
    const int base = mappingY.ToPaintedPixel(baseline);
    // Zoomed in, the curve may lie millions of pixels away.
    const RGraphRange rows{plot.top - 2.0, plot.bottom + 2.0};

    for (int x = plot.left; x <= plot.right; x++) {
        // A column stands for a base-10 logarithm, so a value of 3 asks for the gain at 1000 Hz.
        // Gains beyond the mapped range are drawn at its edge.
        const double gain = mappedRange.y.Clamp(sections.GainAt(std::pow(10.0, mappingX.ToValue(x))));
        const RPointF point{static_cast<double>(x), rows.Clamp(mappingY.ToPixel(gain))};
        const int y = RoundToPixel(point.y);
        if (y != base) drawer.FillRectangle({x, std::min(y, base), x, std::max(y, base)}, fill);
        if (x == plot.left)
            drawer.MoveToF(point);
        else
            drawer.LineToF(point, line);
    }
}

void RAutoListenGraph::Paint(RGraphEditor& editor, RDrawer&) {
    if (!HasFlag(GraphDragging)) return;
    const double hertz = equalizer.listenFrequency;
    editor.SetHoverText(FormatFrequency(hertz) + "\n" + FormatNoteWithCents(hertz));
}

bool RAutoListenGraph::OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) {
    const RPoint point = editor.ToOwn(event.Position());
    const bool begins = event.kind == RSystemEvent::LeftButtonDown && editor.GetPlotRect().Contains(point) &&
                        (ListensWithoutShift() || event.Holds(RModifier::Shift));
    if (begins || (event.kind == RSystemEvent::MouseMove && HasFlag(GraphDragging)))
        ListenAt(editor.GetFractionsAt(point));
    else if (event.kind == RSystemEvent::LeftButtonUp && HasFlag(GraphDragging))
        StopListening();
    else
        return false;
    editor.Invalidate();
    return true;
}

bool RAutoListenGraph::ListensWithoutShift() const {
    const RLocker lock(equalizer.settingsLock);
    return equalizer.autoListen;
}

void RAutoListenGraph::ListenAt(RPointF fractions) {
    constexpr RGraphRange kWhole;
    SetFlag(GraphDragging);
    const RLocker lock(equalizer.settingsLock);
    equalizer.pointerListening = true;
    // A drag may leave the plot, so both fractions are held within 0 and 1; x = 0 gives the lowest
    // audible frequency and x = 1 the highest.
    equalizer.listenFrequency = std::pow(10.0, kAudibleLogFrequencies.At(kWhole.Clamp(fractions.x)));
    equalizer.listenWidth = kWhole.Clamp(fractions.y);
    equalizer.Update();
}

void RAutoListenGraph::StopListening() {
    // Release, lost capture and the destructor all lead here, so a call without a listening in
    // progress must do nothing.
    if (!HasFlag(GraphDragging)) return;
    SetFlag(GraphDragging, false);
    const RLocker lock(equalizer.settingsLock);
    equalizer.pointerListening = false;
    equalizer.Update();
}
