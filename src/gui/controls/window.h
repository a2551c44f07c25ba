#pragma once
#include "gui/controls/control.h"

class RButton;

/// The row of buttons at the foot of a dialog.
struct RDialog {
    RLayout* layout = nullptr;
    RButton* first = nullptr;  // OK or Close
    RButton* second = nullptr;
};

/// A top-level window. Its maker owns it, by value or `std::unique_ptr`; its `owner` only stands behind it.
class RWindow : public RControl {
public:
    /// The name is that of its state file. `size` is scaled by the style and grows to what the contents need.
    RWindow(RControl* owner, const RString& name, const RString& title, RPoint size = {},
            bool inTaskbar = false);

    RDialog AddOkCancel(bool withCancel = true);
    RDialog AddClose();
    /// With icons, and below everything else whenever it is added.
    RDialog AddOkCancelButtons(bool noDefault = false) { return AddOkCancelButtonsTo(*this, noDefault); }
    static RDialog AddOkCancelButtonsTo(RControl& window, bool noDefault = false);
};
