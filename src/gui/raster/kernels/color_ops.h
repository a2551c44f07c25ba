#pragma once
#include <cstdint>

#include "core/color.h"

enum class RColorOp : int;

/// One colour operation, applied to runs of pixels. The kernels know only shapes and leave the arithmetic to
/// this.
struct RCombiner {
    /// Null for None and for unknown operations.
    static const RCombiner* Find(RColorOp op);

    void (*solid)(RColor* pixels, int count, RColor color, uint8_t opacity);
    /// Each pixel has an opacity of its own.
    void (*covered)(RColor* pixels, int count, RColor color, const uint8_t* coverage);
    /// Each pixel has a colour of its own.
    void (*sampled)(RColor* pixels, int count, const RColor* colors, uint8_t opacity);
};
