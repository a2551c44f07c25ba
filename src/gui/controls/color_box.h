#pragma once
#include "gui/controls/content_control.h"

/// A patch of colour, with or without a caption.
class RColorBox : public RControlContent {
public:
    /// With `stretch` it takes its share of the free width.
    RColorBox(RControl* parent, const RString& name, RContentDataPtr content, bool stretch = false);
    RColorBox(RControl* parent, const RString& name) : RColorBox(parent, name, {}, true) {}

    uint8_t GetOpacity() const { return opacity; }
    void SetOpacity(uint8_t newOpacity);

    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;

    RStdColor color = RStdColor::Shape;
    std::optional<RColor> explicitColor;  ///< holds over `color`
    int radius = 0, margin = 0;

private:
    uint8_t opacity = 255;
};
