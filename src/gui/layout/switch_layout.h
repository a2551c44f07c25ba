#pragma once
#include "gui/layout/layout.h"

/// Places the first of its controls that is visible, and asks for room for the largest of all, so that
/// switching keeps the size.
class RLayoutSwitch : public RLayout {
public:
    /// Hides all others; null hides all.
    void ShowOnly(const RControl* control, bool refresh = true);

    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;
    uint8_t GetStretchFlags() const override;
};
