/*
 * Does arithmetic on float arrays element by element and turns integers into floats. Work goes
 * through Transform, or through copying and zeroing where a constant makes arithmetic needless;
 * both reject null pointers and lengths below 1 before they write. In-place forms pass one array
 * as source and destination, which works because Transform loads element i before it stores it.
 */
#include <cmath>
#include <functional>

#include "numeric/vector/elements.h"
#include "numeric/vector/vector.h"

DspStatus VecAdd_F32(const float* a, const float* b, float* dst, int32_t len) {
    return Transform(std::plus<float>(), dst, len, a, b);
}
DspStatus VecAddInPlace_F32(const float* src, float* srcdst, int32_t len) {
    return VecAdd_F32(srcdst, src, srcdst, len);
}

DspStatus VecSub_F32(const float* a, const float* b, float* dst, int32_t len) {
    // The first array is subtracted from the second: a = 1 and b = 5 give 4.
    return Transform(std::minus<float>(), dst, len, b, a);
}
DspStatus VecSubInPlace_F32(const float* src, float* srcdst, int32_t len) {
    return VecSub_F32(src, srcdst, srcdst, len);
}

DspStatus VecAddC_F32(const float* src, float value, float* dst, int32_t len) {
    if (value == 0) return VecCopy_F32(src, dst, len);  // also keeps the sign of zeros
    return Transform([=](float x) { return x + value; }, dst, len, src);
}
DspStatus VecAddCInPlace_F32(float value, float* srcdst, int32_t len) {
    if (value == 0) return CheckArrays(len, 1, srcdst);
    return VecAddC_F32(srcdst, value, srcdst, len);
}

DspStatus VecMulC_F32(const float* src, float value, float* dst, int32_t len) {
    // VecZero_F32 sees only dst, so without this check a null src would pass when value is 0.
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    if (value == 1) return VecCopy_F32(src, dst, len);
    if (value == 0) return VecZero_F32(dst, len);  // silence, whatever the source held
    return Transform([=](float x) { return x * value; }, dst, len, src);
}
DspStatus VecMulCInPlace_F32(float value, float* srcdst, int32_t len) {
    return VecMulC_F32(srcdst, value, srcdst, len);
}

DspStatus VecSqr_F32(const float* src, float* dst, int32_t len) {
    return Transform([](float x) { return x * x; }, dst, len, src);
}
DspStatus VecSqrInPlace_F32(float* srcdst, int32_t len) {
    return VecSqr_F32(srcdst, srcdst, len);
}

DspStatus VecAbs_F32(const float* src, float* dst, int32_t len) {
    return Transform([](float x) { return std::fabs(x); }, dst, len, src);
}
DspStatus VecAbsInPlace_F32(float* srcdst, int32_t len) {
    return VecAbs_F32(srcdst, srcdst, len);
}

DspStatus VecAddProduct_F32(const float* a, const float* b, float* srcdst, int32_t len) {
    // srcdst is the first source as well as the destination, so products add to what it already
    // holds.
    return Transform([](float sum, float x, float y) { return sum + x * y; }, srcdst, len, srcdst, a, b);
}

DspStatus VecConvert_I16F32(const int16_t* src, float* dst, int32_t len) {
    return Transform([](int16_t x) { return float(x); }, dst, len, src);
}
DspStatus VecConvert_I32F32(const int32_t* src, float* dst, int32_t len) {
    // Beyond 2^24 not every integer has a float of its own: 16777217 becomes 16777216 under
    // rounding to nearest.
    return Transform([](int32_t x) { return float(x); }, dst, len, src);
}
