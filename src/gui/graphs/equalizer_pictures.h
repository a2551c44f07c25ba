#pragma once
#include "core/color.h"
#include "dsp/filters/biquad.h"

class RBitmap;

// The pictures are loaded when they are first asked for. One that cannot be loaded stays empty.

RColor GetBandColor(int band);
/// The band's number, in the hue of its colour.
const RBitmap& GetBandPointImage(int band);
/// The response of a kind of band, from a peak to a notch.
const RBitmap& GetBandTypeImage(RAudioFilters::FilterType type);
