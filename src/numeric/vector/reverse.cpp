/*
 * Checks the pointers and the length, then hands over to the templates in reverse.h, which take
 * the length as unsigned and so rely on that check.
 */
#include "numeric/vector/reverse.h"

#include "numeric/vector/vector.h"

DspStatus VecReverse_F32(const float* src, float* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    VecReverse(src, dst, uint32_t(len));
    return DspOk;
}

DspStatus VecReverseInPlace_F32(float* srcdst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, srcdst)) return status;
    VecReverseInPlace(srcdst, uint32_t(len));
    return DspOk;
}
