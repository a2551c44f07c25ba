#pragma once
#include "plugin/audio_plugin.h"

namespace ChannelNames {
/// Names the channels that hosts see, and with them sets how many there are. A bus has two, or eight when the
/// user works in surround.
void Build(RAudioPlugin& plugin, int inputBusCount);
}  // namespace ChannelNames
