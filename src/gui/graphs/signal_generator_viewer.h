#pragma once
#include <optional>

#include "gui/controls/control.h"

class RSignalGenerator;

/// One cycle of a generator's shape. With a phase it can be dragged sideways; the owner rebuilds the shape.
class RSignalGeneratorViewer : public RControl {
public:
    /// The generator outlives the viewer.
    RSignalGeneratorViewer(RControl* parent, const RString& name, const RSignalGenerator& generator);

    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    void OnCaptureLost() override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    double* phase = nullptr;  ///< in cycles, -1 to 1; other threads may use it meanwhile
    /// The user has moved the phase. It comes right after `OnNotify`.
    REvent<ROnNotifyParams> OnPhaseChanged;

private:
    double GetPhase() const;
    void SetPhase(double newPhase);
    void DragTo(RPoint point);

    const RSignalGenerator& generator;
    std::optional<RPoint> anchor;  // of a drag
};
