#pragma once

class RControl;

/// Fills a container with a button for each modulator, and one for the menu that concerns them all.
void CreateModulatorButtons(RControl& container);
