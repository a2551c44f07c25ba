/*
 * Sets up a popup without parent or caption that looks like a menu and closes on losing focus.
 */
#include "gui/dialogs/window_menu.h"

RWindowMenu::RWindowMenu(const RString& name) : RWindow(nullptr, name, {}) {
    flags.moveToScreenCenter = flags.autoSaveState = false;
    flags.closesOnFocusLoss = flags.takesMouseWhileInactive = true;
    SetShowHelp(kCaptionClose);
    SetControlType(RControlType::Menu);
    SetCaptionType(RCaptionType::None);
}
