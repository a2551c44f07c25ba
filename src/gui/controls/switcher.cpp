#include "gui/controls/switcher.h"

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"

RSwitcher::RSwitcher(RControl* parent, const RString& name, RValueHolder value)
    : RControlValue(parent, name, RControlType::Switcher, std::move(value)),
      upButton(AddButton("Up", RStdIcon::Right)),
      downButton(AddButton("Down", RStdIcon::Left)) {}

RButton& RSwitcher::AddButton(const char* name, RStdIcon icon) {
    RButton& button = AddLayout<RLayoutRight>().Add<RRepeaterButton>(name, icon);
    button.SetControlType(RControlType::NoBackground);
    button.flags.useParentHelp = true;
    button.OnClick.Connect(this, &RSwitcher::OnButton);
    return button;
}

void RSwitcher::OnButton(const ROnClickParams& params) {
    IncrementValue(params.sender == &upButton ? 1 : -1);
}

void RSwitcher::ShowButtons(bool show) {
    upButton.SetVisible(show);
    downButton.SetVisible(show);
}
