#pragma once
#include <algorithm>

#include "plugin/parameter_info.h"

/// How a parameter moves through a block: from where the last one ended to its value.
struct RGlide {
    explicit RGlide(RPluginParameterInfo& parameter)
        : from(parameter.previousValue), to(parameter.GetSoundingValue()) {
        parameter.previousValue = to;
    }
    double At(double share) const { return from + (to - from) * share; }

    double from, to;
};

/// For what cannot move with every sample: calls `process(share, start, length)` for short pieces of a block
/// while something moves, else once.
template <class Process>
void InPieces(bool moves, int count, Process process) {
    constexpr int kPiece = 8;
    for (int start = 0, length; start < count; start += length) {
        length = moves ? std::min(kPiece, count - start) : count;
        process(static_cast<double>(start + length) / count, start, length);
    }
}
