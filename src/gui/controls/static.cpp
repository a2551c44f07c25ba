#include "gui/controls/static.h"

#include "gui/layout/grid_layout.h"

RStatic::RStatic(RControl* parent, const RString& name, RContentDataPtr content, bool stretch)
    : RControlContent(parent, name, RControlType::Static, std::move(content)) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
    if (!stretch) layoutRatio.x = 0;
}

RStaticMultiLine::RStaticMultiLine(RControl* parent, const RString& name, const RString& text,
                                   RTextFlags textFlags)
    : RStatic(parent, name,
              RContent::CreateText(
                  text, textFlags & (RTextFlags::Justify | RTextFlags::Bottom | RTextFlags::Middle)),
              true) {}

RStatic& AddLabel(RControl& control, RContentDataPtr caption) {
    RControl& parent = *control.GetParent();
    RLayout& layout = parent.GetLastLayout() ? *parent.GetLastLayout() : parent.AddLayout<RLayoutGrid>(2);
    auto& label = layout.Add<RStatic>(control.GetName() + "Label", std::move(caption));
    label.layoutRatio = {0, 0};
    control.layoutRatio.x = 100;
    control.partner = &label;
    layout.Insert(control);
    return label;
}
