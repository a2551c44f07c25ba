#pragma once
#include <functional>

#include "core/event.h"
#include "gui/graphs/equalizer_graphs.h"

/// The bands of an equalizer as points that the user drags, widens and switches. It writes the bands, and
/// leaves it to whoever hears `OnBandChanged` to update the equalizer.
class REqualizerBandGraph final : public REqualizerGraph {
public:
    using REqualizerGraph::REqualizerGraph;

    /// As a release of the button does.
    void EndDrag();

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override;
    void OnCaptureLost(RGraphEditor&) override { EndDrag(); }
    std::optional<RStdCursor> GetCursor(const RGraphEditor& editor, RPoint point) const override;
    void Describe(RXmlItem& info) const override;
    bool StoreXML(RXmlItem& item) const override;
    void LoadXML(const RXmlItem& item) override;

    /// With the band's index, and without a lock held. It also comes when the band is let go.
    REvent<ROnItemParams<int>> OnBandChanged;
    /// Posted.
    REvent<ROnItemParams<int>> OnBandRightClick;

    bool notifiesAtOnce = true;  ///< in a drag; or else when the button is released
    /// The handles above and below a band with gain.
    struct {
        bool shown = false, upper = true, lower = true;
    } dynamicGain;
    std::function<RString(const RBandPoint& band)> pointText;  ///< while dragged, in place of the editor's

private:
    using Bands = decltype(REqualizerProcessor::bands);
    enum class Handle { Point, Width, DynamicGain };
    struct Hit {
        Handle handle;
        int band;
        bool isLeft = false;  // of the point
    };

    Bands CopyBands() const;
    void PaintBand(RDrawer& drawer, const RBandPoint& band, int index) const;
    void PaintDynamicGain(RDrawer& drawer, double gain, RPoint center, int radius, RColor tint) const;
    RString GetDragText(const RGraphEditor& editor, const RBandPoint& band) const;

    std::optional<Hit> HitTest(RPoint point) const;
    bool BeginDrag(std::optional<Hit> hit, RPoint point);
    void ContinueDrag(RGraphEditor& editor, RPoint point, const RSystemEvent& event);
    bool OnDoubleClick(std::optional<Hit> hit, RPoint point);
    bool OnWheel(const Hit& hit, const RSystemEvent& event);
    void ResetHandle(const Hit& hit);
    void Change(int band, const std::function<void(RBandPoint&)>& change);

    std::optional<Hit> drag;
    RPoint anchor;
    std::optional<int> rightPressed;  // the band
};
