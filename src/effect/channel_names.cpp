/*
 * Fills the plug-in's two lists of channel names and sets the width of a bus from the surround
 * setting. Names are appended, so a second call for the same plug-in would list them twice.
 */
#include "effect/channel_names.h"

#include "core/string_format.h"
#include "plugin/plugin_settings.h"

void ChannelNames::Build(RAudioPlugin& plugin, int inputBusCount) {
    const bool surround = kSurround.Get();
    plugin.channelsPerBus = surround ? 8 : 2;
    const auto channel = [&](int c) { return surround ? RString::FromInteger(c) : c == 0 ? "L" : "R"; };

    for (int c = 0; c < plugin.channelsPerBus; c++) {
        plugin.inputChannelNames.Append("In " + channel(c));
        plugin.outputChannelNames.Append("Out " + channel(c));
    }
    // Bus 0 is the main input, named above. Three buses in stereo add "Sidechain L 1", "Sidechain
    // R 1", "Sidechain L 2" and "Sidechain R 2".
    for (int bus = 1; bus < inputBusCount; bus++)
        for (int c = 0; c < plugin.channelsPerBus; c++) {
            // A single side-chain has no number.
            const char* format = inputBusCount == 2 ? "Sidechain {0}"
                                 : surround         ? "Sidechain {1} {0}"
                                                    : "Sidechain {0} {1}";
            plugin.inputChannelNames.Append(RStringFormat(format) << channel(c) << bus);
        }
}
