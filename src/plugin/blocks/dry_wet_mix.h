#pragma once
#include "plugin/parameters/parameter_info.h"

/// Blends the dry signal into the wet one. 1 is all wet; a change glides across the block.
void MixDryWet(RPluginParameterInfo& mix, const float* const* dry, float* const* wet, int channels,
               int count);
