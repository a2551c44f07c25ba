/*
 * Copies or fills a rectangle row by row after one shared check that both pointers are set and
 * both sides are at least 1. Row offsets are multiplied as ptrdiff_t, so they do not wrap at 32
 * bits where pointers are wider.
 */
#include "numeric/vector/pixels.h"

#include "numeric/vector/elements.h"

static DspStatus CheckRectangle(const void* a, const void* b, Size roi) {
    if (!a || !b) return DspNullPointer;
    return roi.width < 1 || roi.height < 1 ? DspTooShort : DspOk;
}

DspStatus PixCopy_C4(const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep, Size roi) {
    if (DspStatus status = CheckRectangle(src, dst, roi)) return status;
    for (ptrdiff_t y = 0; y < roi.height; ++y)
        std::memcpy(dst + y * dstStep, src + y * srcStep, size_t(roi.width) * 4);
    return DspOk;
}

DspStatus PixSet_C4(const uint8_t value[4], uint8_t* dst, int32_t dstStep, Size roi) {
    if (DspStatus status = CheckRectangle(value, dst, roi)) return status;
    // Taken before the first write, so `value` may lie inside the rectangle.
    uint32_t pixel;
    std::memcpy(&pixel, value, sizeof pixel);
    for (ptrdiff_t y = 0; y < roi.height; ++y)
        for (ptrdiff_t x = 0; x < roi.width; ++x) std::memcpy(dst + y * dstStep + x * 4, &pixel, 4);
    return DspOk;
}
