#pragma once
#include "effect/modulation/modulator.h"
#include "effect/modulation/multiparameter.h"

// Show the settings of the layer's own objects to the host. Songs rely on the order of calls and parameters.

void RegisterLFOParameters(RAudioPlugin& plugin, RLFO& modulator);
/// From then on the targets follow the value.
void RegisterMultiParameterParameters(RAudioPlugin& plugin, RMultiParameter& multiParameter);
