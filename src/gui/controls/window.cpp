/*
 * Builds windows and their rows of standard buttons. Each helper adds a bottom layout, fills it
 * and returns the layout with its buttons, so the caller can go on adjusting them.
 */
#include "gui/controls/window.h"

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"

RWindow::RWindow(RControl* owner, const RString& name, const RString& title, RPoint size, bool inTaskbar)
    : RControl(nullptr, name) {
    InitializeWindow(owner, title, inTaskbar, {}, size);
}

RDialog RWindow::AddOkCancel(bool withCancel) {
    RDialog row{&AddLayout<RLayoutBottom>()};
    row.first = &row.layout->Add<RButton>("okbutton", RStdButtonKind::Ok);
    row.first->minimalClientSize.y = 20;
    row.first->SetDefault();
    // Without Cancel, `second` is left as `RDialog` initializes it.
    if (withCancel) row.second = &row.layout->Add<RButton>("cancelbutton", RStdButtonKind::Cancel);
    return row;
}

RDialog RWindow::AddClose() {
    RDialog row{&AddLayout<RLayoutBottom>()};
    row.first = &row.layout->Add<RButton>("closebutton", RStdButtonKind::Close);
    row.first->SetDefault();
    return row;
}

RDialog RWindow::AddOkCancelButtonsTo(RControl& window, bool noDefault) {
    RLayout& layout = window.AddLayout<RLayoutBottom>();
    // This acts on the layout added just above, so no other may be added in between.
    window.MoveLastLayoutTo(0);
    const auto add = [&](const char* name, RStdIcon icon, RModalValue value) {
        RButton& button = layout.Add<RButton>(name, icon);
        button.modalValue = value;
        if (!noDefault && value == kModalOk) button.SetDefault();  // two would each get half of an Enter
        return &button;
    };
    // Braces evaluate their items from left to right, so OK is added to the layout before Cancel.
    return {&layout, add("buttonok", RStdIcon::Ok, kModalOk),
            add("buttoncancel", RStdIcon::Cancel, kModalCancel)};
}
