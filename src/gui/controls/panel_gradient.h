#pragma once
#include "gui/controls/static.h"

/// A caption on a vertical gradient, with lines along any of its edges. A left press posts `OnNotify`.
class RPanelGradient : public RStatic {
public:
    struct Shade {
        RStdColor color = RStdColor::Light;
        float factor = 1;                          ///< of its brightness
        std::optional<RColor> explicitColor = {};  ///< holds over both
    };

    RPanelGradient(RControl* parent, const RString& name, RContentDataPtr content = {});

    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    Shade top{RStdColor::Light}, bottom{RStdColor::Dark};
    std::optional<Shade> leftEdge, topEdge, rightEdge, bottomEdge;

protected:
    virtual void OnPanelClick() { PostNotify(); }
};

/// Fits any caption for a dark ground: white, with room around it. Others that shared the content keep
/// theirs.
void SetExtentCopy(RControlContent& control);

/// A heading in white on black.
class RPanelGradientBlack : public RPanelGradient {
public:
    RPanelGradientBlack(RControl* parent, const RString& name, RContentDataPtr content = {});
};

/// A heading that warns.
class RPanelGradientRed : public RPanelGradient {
public:
    RPanelGradientRed(RControl* parent, const RString& name, RContentDataPtr content = {});
};
