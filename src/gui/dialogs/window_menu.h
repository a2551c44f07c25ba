#pragma once
#include "gui/controls/window.h"

/// A popup that looks like a menu and holds ordinary controls. It is cancelled when it loses the focus.
class RWindowMenu : public RWindow {
public:
    explicit RWindowMenu(const RString& name);
};
