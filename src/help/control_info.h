#pragma once
#include "core/array.h"
#include "core/string.h"

class RControl;

/// What controls say about themselves in `Describe`. The texts are help markup.
struct RControlInfo {
    explicit RControlInfo(const RControl& control) { Add(control); }
    /// What this control says holds over what was said before; lines of usage add up.
    void Add(const RControl& control);

    RString help;
    RString typeName, typeDescription;
    RArray<RString> usage;
};

/// Whether a control only holds its parts together, so that their help stands for its own.
bool IsHelpGroup(const RControl& control);
