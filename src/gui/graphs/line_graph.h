#pragma once
#include "core/event.h"
#include "gui/graphs/graph.h"

class RSynchronizer;

/// An upright line that marks a place on the x axis, and can be dragged along it.
class RLineGraphVertical : public RGraphWithRanges {
public:
    void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override;
    std::optional<RStdCursor> GetCursor(const RGraphEditor& editor, RPoint point) const override;

    double* value = nullptr;        ///< without one there is no line
    RSynchronizer* lock = nullptr;  ///< held to read and write it, where blocks and loads use it too
    REvent<ROnNotifyParams> OnChange;

protected:
    /// Between the value and its place, 0 to 1.
    virtual double ToAxis(double stored) const { return stored; }
    virtual double FromAxis(double place) const { return place; }

private:
    double GetValue() const;
    bool IsNear(int x) const;
};

/// Its value is the decimal logarithm of an audible frequency.
class RLineGraphVerticalLogFrequency : public RLineGraphVertical {
protected:
    double ToAxis(double stored) const override;
    double FromAxis(double place) const override;
};
