#pragma once
#include "editor/setting.h"
#include "gui/controls/value_control.h"

/// The control that fits a parameter record.
struct RParameterControl {
    RControl* control = nullptr;
    bool needsCaption = true;  ///< false when it shows the parameter's name itself
};

/// Makes a child of `parent` that is in no layout yet, with its help, and ties it to `setting`, which is that
/// of a record. Groups and actions have no such control.
RParameterControl CreateParameterControl(const RSetting& setting, RControl& parent, RValueControlKind kind);
