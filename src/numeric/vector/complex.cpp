/*
 * Multiplies complex arrays and takes their magnitudes and angles. Values are read as a real float
 * followed by an imaginary one. Null pointers and lengths below 1 return a status before anything
 * is written.
 */
#include "numeric/dispatch/processor_level.h"
#include "numeric/vector/elements.h"
#include "numeric/vector/phase.h"
#include "numeric/vector/vector.h"

// Both loops read plain floats, because the compiler makes no vectors of complex values.
static const float* Parts(const ComplexF32* x) {
    return reinterpret_cast<const float*>(x);
}

DspStatus VecMulComplex_F32(const ComplexF32* a, const ComplexF32* b, ComplexF32* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, a, b, dst)) return status;
    const float *x = Parts(a), *y = Parts(b);
    float* out = reinterpret_cast<float*>(dst);
    for (int32_t i = 0; i < len; ++i, x += 2, y += 2, out += 2) {
        // All four parts are read before either store, so dst may be a or b. For 1+2i times 3+4i
        // the stores get 3-8 = -5 and 4+6 = 10.
        float xr = Load(x), xi = Load(x + 1), yr = Load(y), yi = Load(y + 1);
        Store(out, xr * yr - xi * yi);
        Store(out + 1, xr * yi + xi * yr);
    }
    return DspOk;
}

DspStatus VecMagnitude_C32(const ComplexF32* src, float* dst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    const float* x = Parts(src);
    for (int32_t i = 0; i < len; ++i, x += 2) {
        // Squares of finite floats fit a double, while 1e30 squared would overflow a float.
        double re = Load(x), im = Load(x + 1);
        Store(dst + i, float(std::sqrt(re * re + im * im)));
    }
    return DspOk;
}

DspStatus VecPhase_C32(const ComplexF32* src, float* dst, int32_t len) {
    if (CpuLevel == 0) {
        auto phase = [](ComplexF32 x) { return float(std::atan2(double(x.im), double(x.re))); };
        return Transform(phase, dst, len, src);
    }
    // Transform checks its arguments above, but VecPhaseOf does not.
    if (DspStatus status = CheckArrays(len, 1, src, dst)) return status;
    VecPhaseOf([=](int64_t i) { return Load(src + i); }, dst, len);
    return DspOk;
}
