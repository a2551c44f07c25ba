#pragma once
#include "dsp/generalizedfilter/filter_factory.h"

namespace RGeneralizedFilter {

/// Filters one block. The control signal sweeps each setting through its range; the coefficients follow it at
/// every `interval` samples of the sound, across blocks.
void ProcessBlock(const FilterBlockJob& job);

}  // namespace RGeneralizedFilter
