#include <bit>

#include "numeric/vector/elements.h"
#include "numeric/vector/vector.h"

DspStatus VecReverse_F32(const float* src, float* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    for (int32_t i = 0; i < len; ++i) Store(dst + i, Load(src + len - 1 - i));
    return DspOk;
}

DspStatus VecReverseInPlace_F32(float* srcdst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, srcdst)) return status;
    for (float *front = srcdst, *back = srcdst + len - 1; front < back; ++front, --back) {
        float first = Load(front);
        Store(front, Load(back));
        Store(back, first);
    }
    return DspOk;
}
