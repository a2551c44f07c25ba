#pragma once
#include <array>

#include "gui/layout/side_layout.h"

/// A frame around what is left: a stack along each edge and a control in each corner, all at their minimal
/// thickness.
class RLayoutCorner : public RLayout {
public:
    enum class Target { TopLeft, TopRight, BottomLeft, BottomRight, Left, Top, Right, Bottom };

    /// Does nothing: a control needs a target.
    void Insert(RControl& /*control*/) override {}
    /// A control that was in that corner leaves the layout.
    void Insert(RControl& control, Target target);
    void RemoveControl(RControl& control) override;

    void LoadControlFromXml(RControl& control, const RXmlItem& item) override;
    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;
    uint8_t GetStretchFlags() const override;

private:
    struct Edges {
        int left, top, right, bottom;
        RPoint length;  // of the longer row and the longer column
    };
    Edges ComputeEdgeSizes() const;
    RLayout* GetStack(Target target);
    RControl* GetCorner(Target target) const { return corners[static_cast<size_t>(target)]; }

    RLayoutVertical left, right;
    RLayoutHorizontal top, bottom;
    std::array<RControl*, 4> corners{};
};
