#pragma once
#include "numeric/vector/elements.h"

// Windows from a source to a destination, which may be the source itself, and windows of complex
// values. Both ends move towards the middle and get the same weights. `parts` is the number of floats
// in an element.

template <int parts>
struct WindowEnds {
    const float *srcLo, *srcHi;
    float *dstLo, *dstHi;

    /// Weighs the next element from each end.
    void Weigh(float weight) {
        for (int part = 0; part < parts; ++part) {
            Store(dstLo + part, Load(srcLo + part) * weight);
            Store(dstHi + part, Load(srcHi + part) * weight);
        }
        srcLo += parts, dstLo += parts, srcHi -= parts, dstHi -= parts;
    }
    void CopyMiddle() { std::memcpy(static_cast<void*>(dstLo), srcLo, parts * sizeof(float)); }
};

// The triangular window adds up its weights in single precision, `step` being the slope.

template <int parts>
void BartlettPairs(WindowEnds<parts>& ends, uint32_t halfLen, float step) {
    constexpr uint32_t kLanes = 4 / parts;  // elements that are weighed together
    float weights[kLanes];
    for (uint32_t lane = 0; lane < kLanes; ++lane) weights[lane] = float(lane) * step;
    for (; halfLen >= 4; halfLen -= 4)
        for (uint32_t k = 0; k < 4; ++k) {
            float& weight = weights[k % kLanes];
            ends.Weigh(weight);
            weight += float(kLanes) * step;
        }
    for (float weight = weights[0]; halfLen > 0; --halfLen, weight += step) ends.Weigh(weight);
}

/// For a whole window of `len` elements; the middle of an odd length has the weight 1.
template <int parts>
void WinBartlettOutOfPlace(const float* srcLo, const float* srcHi, float* dstLo, float* dstHi, uint32_t len,
                           const float* step) {
    WindowEnds<parts> ends{srcLo, srcHi, dstLo, dstHi};
    BartlettPairs(ends, len / 2, Load(step));
    if (len % 2) ends.CopyMiddle();
}
inline constexpr auto WinBartlettOutOfPlace_F32 = WinBartlettOutOfPlace<1>;
inline constexpr auto WinBartlettOutOfPlace_C32 = WinBartlettOutOfPlace<2>;

inline void WinBartlettInPlace_C32(float* lo, float* hi, uint32_t halfLen, const float* step) {
    WindowEnds<2> ends{lo, hi, lo, hi};
    BartlettPairs(ends, halfLen, Load(step));
}

/// 0.5 cos(k a) for k = 0, 1 and so on, from the value before the first and from 2 cos(a).
class HalfCosines {
public:
    HalfCosines(const double* xMinus1, const double* twoCos) : before(Load(xMinus1)), twoCos(Load(twoCos)) {}

    double Next() {
        const double x = now;
        now = x * twoCos - before;
        before = x;
        return x;
    }

private:
    double now = 0.5, before, twoCos;
};

inline void WinHannOutOfPlace_C32(const float* srcLo, const float* srcHi, float* dstLo, float* dstHi,
                                  uint32_t len, const double* xMinus1, const double* twoCos) {
    WindowEnds<2> ends{srcLo, srcHi, dstLo, dstHi};
    HalfCosines cosines(xMinus1, twoCos);
    for (uint32_t k = 0; k < len / 2; ++k) ends.Weigh(float(0.5 - cosines.Next()));
    if (len % 2) ends.CopyMiddle();
}

/// Leaves the middle of an odd length alone.
template <int parts>
void WinBlackmanOutOfPlace(const float* srcLo, const float* srcHi, float* dstLo, float* dstHi,
                           const float* alpha, uint32_t halfLen, const double* xMinus1,
                           const double* twoCos) {
    WindowEnds<parts> ends{srcLo, srcHi, dstLo, dstHi};
    HalfCosines cosines(xMinus1, twoCos);
    const float p = 0.5f + Load(alpha), q = -4 * Load(alpha);
    for (uint32_t k = 0; k < halfLen; ++k) {
        const float c = float(cosines.Next());
        const bool last = k >= (halfLen & ~3u);  // the last few pairs round differently
        ends.Weigh((last ? (q * c) * c : (c * c) * q) + (p - c));
    }
}
inline constexpr auto WinBlackmanOutOfPlace_F32 = WinBlackmanOutOfPlace<1>;
inline constexpr auto WinBlackmanOutOfPlace_C32 = WinBlackmanOutOfPlace<2>;

inline void WinBlackmanInPlace_C32(float* lo, float* hi, const float* alpha, uint32_t halfLen,
                                   const double* xMinus1, const double* twoCos) {
    WinBlackmanOutOfPlace_C32(lo, hi, lo, hi, alpha, halfLen, xMinus1, twoCos);
}

/// WinBlackman_F32 with any parameter, and with its checks: -0.16 is the usual window, 0 is Hann's.
DspStatus WinBlackmanParam_F32(float* srcdst, int32_t len, float alpha);
