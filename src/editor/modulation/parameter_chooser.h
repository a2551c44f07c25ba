#pragma once
#include "editor/setting.h"

/// Waits for the user to pick one of the plug-in's parameters, and gives its index. There is none when the
/// user cancels or `asker` has gone. Records keep `GetParameterID` of it.
std::optional<int> ChooseParameter(RControl& asker, int preselected);

/// For a setting that is a position, from 0 to 1, of whichever parameter `parameter` names: it is shown and
/// typed in that parameter's own terms.
RValueMaker AsPositionOf(std::function<int()> parameter, double standard = 0.5);
