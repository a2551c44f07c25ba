#pragma once
#include "plugin/parameters/parameter_info.h"

/// How a parameter moves through a block: from where the last one ended to its value.
struct RGlide {
    explicit RGlide(RPluginParameterInfo& parameter)
        : from(parameter.previousValue), to(parameter.GetSoundingValue()) {
        parameter.previousValue = to;
    }

    double from, to;
};
