#pragma once

class RControl;

/// Shows a window in front of that of `opener`. This one stays usable, which it would not under
/// `ShowModeless`.
void ShowBeside(RControl& window, const RControl& opener);
