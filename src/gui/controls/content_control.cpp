#include "gui/controls/content_control.h"

#include "gui/style/style.h"
#include "gui/style/style_drawer.h"

RControlContent::RControlContent(RControl* parent, const RString& name, RContentDataPtr content)
    : RControl(parent, name), content(std::move(content)) {}

RControlContent::RControlContent(RControl* parent, const RString& name, RControlType type,
                                 RContentDataPtr content)
    : RControl(parent, name, type), content(std::move(content)) {}

void RControlContent::SetContent(RContentDataPtr newContent) {
    SetContentWithoutRepaint(std::move(newContent));
    Invalidate();
}

void RControlContent::SetContentWithoutRepaint(RContentDataPtr newContent) {
    content = std::move(newContent);
    OnContentChanged(content);
}

void RControlContent::Load(const RXmlItem& element) {
    RControl::Load(element);
    content.Edit().LoadAttributes(element);
}

RPoint RControlContent::GetContentSize() const {
    const RStyleDrawer drawer(*this);
    if (flags.plastic) return {content->GetMinimalWidth(drawer), content->GetHeight(drawer)};
    return content->GetSize(drawer);
}

int RControlContent::ComputePlasticSize(bool vertical, int length) const {
    const RStyleDrawer drawer(*this);
    return vertical ? content->GetWidthForHeight(drawer, length) : content->GetHeightForWidth(drawer, length);
}

void RControlContent::DrawBackground(RDrawer& drawer) {
    if (!flags.paintedOverSelection) return RControl::DrawBackground(drawer);
    drawer.FillRectangle(GetOwnRect(),
                         drawer.GetColor(RStdColor::Shape).Inverted().Faded(drawer.GetOpacity()));
}

void RControlContent::DrawContent(RDrawer& drawer) {
    RRect rect = GetFrameRect();
    GetStyle().AdjustContentRect(*this, rect);
    GetDisplayContent()->Paint(drawer, rect);
}

int MeasureContentHeight(const RContentDataPtr& content, const RControl& control, int width) {
    const RStyleDrawer drawer(control);
    return width > 0 ? content->GetHeightForWidth(drawer, width) : content->GetHeight(drawer);
}
