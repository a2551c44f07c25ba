#pragma once
#include "gui/controls/content_data.h"

class RControl;

/// The window that shows help. Both forms wait until it is closed.
namespace RHelpWindow {
/// True when the user wants to read on in the web browser.
bool Show(const RContentDataPtr& content, RControl& parent, const RString& title = {});
/// Without that choice.
void ShowMessage(const RContentDataPtr& content, RControl& parent, const RString& title = {});
}  // namespace RHelpWindow
