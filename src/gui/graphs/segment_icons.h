#pragma once
#include "dsp/envelopes/control_points.h"
#include "gui/raster/bitmap.h"

/// A picture of how a type of segment runs, on a clear ground.
RBitmap DrawSegmentIcon(RGraphPointType type, RColor color);
