#pragma once

class RControl;

namespace RHelp {
/// From now on F1 and the "?" buttons of all windows answer. `isEditor` knows the product's main window.
void Install(bool (*isEditor)(const RControl& control));
}  // namespace RHelp
