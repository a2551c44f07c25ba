#pragma once

class RControl;

/// From now on a state, preset or snapshot ends whatever is dragged within the control: the drag was meant
/// for the earlier settings.
void EndDragsWithNewSettings(RControl& control);
