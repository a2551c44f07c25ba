#pragma once
#include "numeric/dispatch/conventions.h"

// Rectangles of four-byte pixels. A step is the distance in bytes from one row to the next.
DspStatus PixCopy_C4(const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep, Size roi);
DspStatus PixSet_C4(const uint8_t value[4], uint8_t* dst, int32_t dstStep, Size roi);
