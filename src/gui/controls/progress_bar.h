#pragma once
#include "gui/controls/control.h"

/// Shows how far some work has come, as a bar and a percentage.
class RProgressBar : public RControl {
public:
    RProgressBar(RControl* parent, const RString& name, double minimum = 0, double maximum = 100);

    double GetValue() const { return value; }
    void SetValue(double newValue);
    /// 0 at the minimum and 1 at the maximum, not limited; 1 when both are the same.
    double GetNormalizedPosition() const;
    RString GetText() const;

    void Load(const RXmlItem& element) override;
    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    uint8_t GetResizableDirections() const override { return kStretchX; }
    void DrawContent(RDrawer& drawer) override;

    double minimum, maximum;

private:
    double value;
};
