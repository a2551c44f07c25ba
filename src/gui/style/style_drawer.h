#pragma once
#include <forward_list>

#include "gui/raster/bitmap.h"
#include "gui/raster/bitmap_drawer.h"

class RControl;
class RStyle;

/// A drawer that answers for fonts, colours, icons and metrics as the style gives them to one control.
/// Without a target it only serves for measuring.
class RStyleDrawer : public RDrawerToRBitmap {
public:
    explicit RStyleDrawer(const RControl& control, RBitmap* target = nullptr);
    /// For pictures that belong to no control.
    explicit RStyleDrawer(const RStyle& style, RBitmap* target = nullptr);

    const RBitmap* GetIcon(RStdIcon icon) const override;
    const RBitmap* GetBitmap(RStdBitmap bitmap) const override;
    const RFont& GetFont(RStdFont font = RStdFont::OfControl) const override;
    RColor GetColor(RStdColor color) const override;
    int GetMetric(RStdMetric metric) const override;
    uint8_t GetOpacity() const override;
    int ScaleX(int value) const override;
    int ScaleY(int value) const override;
    uint8_t GetDrawState() const override { return drawState; }
    void SetDrawState(uint8_t state) override { drawState = state; }

private:
    const RStyle& style;
    const RControl* control = nullptr;
    uint8_t drawState;
    mutable std::forward_list<RBitmap> invertedIcons;
};
