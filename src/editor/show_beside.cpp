/*
 * Makes the opener's root the owner before the window is shown.
 */
#include "editor/show_beside.h"

#include "gui/controls/control.h"

void ShowBeside(RControl& window, const RControl& opener) {
    window.SetOwner(&opener.GetRoot());
    window.Show();
}
