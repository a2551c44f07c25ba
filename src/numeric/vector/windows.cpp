#include <cmath>

#include "numeric/vector/elements.h"
#include "numeric/vector/vector.h"
#include "numeric/vector/window_kernels.h"

/// Multiplies a symmetric window into an array, a pair of elements at a time. `next` gives the
/// weights from the end towards the middle. The middle of an odd length has the weight 1.
template <class Next>
static void WeighPairs(float* srcdst, int32_t len, Next next) {
    float *front = srcdst, *back = srcdst + len - 1;
    Store(front, 0.0f);
    Store(back, 0.0f);
    while (++front < --back) {
        double weight = next();
        Store(front, float(Load(front) * weight));
        Store(back, float(Load(back) * weight));
    }
}

/// A window made of cosines: `weight` gets cos(k a), a being a full turn over the window.
template <class Weight>
static DspStatus WeighCosine(float* srcdst, int32_t len, Weight weight) {
    if (DspStatus status = CheckArrays(len, 3, srcdst)) return status;
    const double angle = 2 * M_PI / (len - 1), cosine = std::cos(angle), sine = std::sin(angle);
    double c = 1, s = 0;
    WeighPairs(srcdst, len, [&] {
        double turned = c * cosine - s * sine;
        s = s * cosine + c * sine;
        c = turned;
        return weight(c);
    });
    return DspOk;
}

DspStatus WinBartlett_F32(float* srcdst, int32_t len) {
    if (DspStatus status = CheckArrays(len, 3, srcdst)) return status;
    const double step = 2.0 / (len - 1);
    double weight = 0;
    WeighPairs(srcdst, len, [&] { return weight += step; });
    return DspOk;
}

DspStatus WinHann_F32(float* srcdst, int32_t len) {
    return WeighCosine(srcdst, len, [](double c) { return (1 - c) * 0.5; });
}

DspStatus WinBlackmanParam_F32(float* srcdst, int32_t len, float alpha) {
    const double a = alpha;
    return WeighCosine(srcdst, len,
                       [=](double c) { return ((1 + a) / 2 - 0.5 * c) - a / 2 * (2 * c * c - 1); });
}

DspStatus WinBlackman_F32(float* srcdst, int32_t len) {
    return WinBlackmanParam_F32(srcdst, len, -0.16f);
}
