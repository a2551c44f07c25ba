/*
 * Zeroes, sets and copies arrays of floats and doubles. Zero and Move work on whole blocks of
 * bytes, while setting goes through Transform element by element. Each path checks its arguments
 * before writing.
 */
#include "numeric/vector/elements.h"
#include "numeric/vector/vector.h"

template <class T>
static DspStatus Zero(T* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, dst)) return status;
    // The check above keeps a negative length from becoming a huge size_t here.
    std::memset(static_cast<void*>(dst), 0, size_t(len) * sizeof(T));
    return DspOk;
}

template <class T>
static DspStatus Move(const T* src, T* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    // Overlapping arrays are allowed, so the VecCopy functions permit them just as VecMove_F32
    // does.
    std::memmove(static_cast<void*>(dst), static_cast<const void*>(src), size_t(len) * sizeof(T));
    return DspOk;
}

DspStatus VecZero_F32(float* dst, int32_t len) {
    return Zero(dst, len);
}
DspStatus VecZero_F64(double* dst, int32_t len) {
    return Zero(dst, len);
}

DspStatus VecSet_F32(float value, float* dst, int32_t len) {
    // Without sources, Transform calls the operation with no arguments for each element.
    return Transform([=] { return value; }, dst, len);
}
DspStatus VecSet_F64(double value, double* dst, int32_t len) {
    return Transform([=] { return value; }, dst, len);
}

DspStatus VecCopy_F32(const float* src, float* dst, int32_t len) {
    return Move(src, dst, len);
}
DspStatus VecCopy_F64(const double* src, double* dst, int32_t len) {
    return Move(src, dst, len);
}
DspStatus VecMove_F32(const float* src, float* dst, int32_t len) {
    return Move(src, dst, len);
}
