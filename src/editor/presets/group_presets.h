#pragma once

class RControl;
class RPresetManagerPluginGroup;

/// Gives the panel of a group of parameters its two preset buttons. The host hears of what they load.
void AddGroupPresets(RControl& panel, RPresetManagerPluginGroup& presets);
