#pragma once
#include "gui/controls/button.h"

/// A button that shows a colour, its own or somebody else's.
class RColorButton : public RButton {
public:
    RColorButton(RControl* parent, const RString& name, RValueRef<RColor> color = RColor{});

    RColor GetColorValue() const { return color.get(); }
    // Not announced.
    void SetColor(RColor newColor) { SetColorRef(std::move(newColor)); }
    void SetColorRef(RValueRef<RColor> reference);

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;

private:
    void ReadColor(const RXmlItem& item);

    RValueRef<RColor> color;
};

/// A click opens a colour editor. The colour follows every edit, and goes back when the editor is cancelled;
/// each time `OnNotify` is posted.
class RColorSelectButton : public RColorButton {
public:
    RColorSelectButton(RControl* parent, const RString& name, RValueRef<RColor> color = RColor{});

private:
    void EditColor(const ROnClickParams&);
    void OnEditorColorChanged(const ROnNotifyParams& params);
};
