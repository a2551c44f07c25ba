#pragma once
#include "gui/layout/layout.h"

/// Keeps margins free of later layouts and of the client control.
class RLayoutOccupyBorder : public RLayout {
public:
    explicit RLayoutOccupyBorder(int left = 0, int top = 0, int right = 0, int bottom = 0)
        : left(left), top(top), right(right), bottom(bottom) {}

    /// Throws: it places nothing.
    void Insert(RControl& control) override;
    void LoadFromXml(const RXmlItem& item) override;
    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;

    int left, top, right, bottom;
};
