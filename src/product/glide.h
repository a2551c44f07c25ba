#pragma once
#include "plugin/parameters/parameter_info.h"

/// How a parameter moves through a block: from where the last one ended to its value.
struct RGlide {
    explicit RGlide(RPluginParameterInfo& parameter)
        : from(parameter.previousValue), to(parameter.GetSoundingValue()) {
        parameter.previousValue = to;
    }
    double At(double share) const { return from + (to - from) * share; }

    double from, to;
};

/// Calls `process(share, start, length)` for every sample of a block while something moves, else once. Longer
/// steps would be heard as a buzz.
template <class Process>
void InPieces(bool moves, int count, Process process) {
    const int length = moves ? 1 : count;
    for (int start = 0; start < count; start += length)
        process(static_cast<double>(start + length) / count, start, length);
}
