#pragma once
#include <cmath>
#include <complex>
#include <cstdint>
#include <random>
#include <vector>

using Value = std::complex<double>;

inline std::vector<float> Noise(int64_t count) {
    std::mt19937 random(count);
    std::vector<float> noise(count);
    for (float& x : noise) x = float(random()) / 0x1p32f - 0.5f;
    return noise;
}

/// e^(-2 pi i turns / count)
inline Value Turn(uint64_t turns, int64_t count) {
    return std::polar(1.0, -2 * M_PI * double(turns % count) / double(count));
}

/// Value k of the transform of interleaved complex values, from its definition.
inline Value SlowCplx(const std::vector<float>& values, int64_t k) {
    const int64_t count = int64_t(values.size()) / 2;
    const Value step = Turn(k, count);
    Value sum = 0, turn = 1;
    for (int64_t n = 0; n < count; ++n, turn *= step) {
        if (n % 1024 == 0) turn = Turn(uint64_t(n) * k, count);  // so that errors do not grow
        sum += Value(values[2 * n], values[2 * n + 1]) * turn;
    }
    return sum;
}
