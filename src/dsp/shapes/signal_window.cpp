/*
 * Computes a window's weights into `values`, then the sum of the weights and of their squares.
 * `Generate` fills the buffer by kind, optionally replaces the first half, and only then adds up,
 * so both sums match the final weights. The Kaiser window also uses `I0` and reads `attenuation`,
 * which must be set beforehand.
 */
#include "dsp/shapes/signal_window.h"

#include <cmath>
#include <numbers>

#include "core/exception.h"
#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"

using std::numbers::pi;

constexpr const char* kNames[] = {"Rectangular", "Hamming",  "Hann",  "Blackman", "Cosine",
                                  "Lanczos",     "Bartlett", "Gauss", "Kaiser"};
// In the order of `Kind`, whose values index it.
constinit const RNameTable RSignalWindow::kKindNames = kNames;

double RSignalWindow::I0(double x) {
    double sum = 1, term = 1;
    for (int k = 1; k <= 25; k++) {
        // After step k, `term` is (x/2)^k / k!, and its square is what the series adds. For x = 2
        // the sum goes 1, 2, 2.25, 2.278. It stops once a square no longer matters, at the latest
        // after 25.
        term = term * x / (2 * k);
        sum += term * term;
        if (sum * 1e-8 > term * term) break;
    }
    return sum;
}

void RSignalWindow::Generate(int n, int kind, bool complement) {
    // All ones is already the rectangular window.
    values.assign(n, 1);
    auto fill = [&](auto weight) {
        for (int i = 0; i < n; i++) values[i] = float(weight(i));
    };
    const double step = 1.0 / (n - 1), middle = (n - 1) * 0.5;
    switch (kind) {
        case Rectangular:
            break;
        case Hamming:
            fill([&](int i) { return 0.53836 - 0.46164 * std::cos(2 * pi * i * step); });
            break;
        case Hann:
            WinHann_F32(values.data(), n);
            break;
        case Blackman:
            WinBlackman_F32(values.data(), n);
            break;
        case Cosine:
            fill([&](int i) { return std::sin(pi * i * step); });
            break;
        case Lanczos:
            fill([&](int i) {
                const double x = 2 * i * step - 1;
                return std::abs(x) < 1e-50 ? 1 : std::sin(x) / x;
            });
            break;
        case Bartlett:
            WinBartlett_F32(values.data(), n);
            break;
        case Gauss:
            fill([&](int i) {
                // Counts in deviations of 0.4 half lengths, so the ends lie at 2.5 and weigh about
                // 0.044.
                const double x = (i - middle) / (0.4 * middle);
                return std::exp(-0.5 * x * x);
            });
            break;
        case Kaiser: {
            // 60 dB give a beta of about 5.65. Below 20 dB it is 0, and all weights become 1.
            const double beta = attenuation >= 20 ? 0.1102 * (attenuation - 8.7) : 0, scale = 1 / I0(beta);
            fill([&](int i) {
                // x stays within -1 and 1, so the root is real; the peak of 1 lies at index n / 2.
                const double x = 2.0 * (i - n / 2) / n;
                return I0(beta * std::sqrt(1 - x * x)) * scale;
            });
            break;
        }
        default:
            throw RException("Unknown signal window type.");
    }
    // Reads only the second half, which stays unchanged: a weight of 0.75 there puts 0.25 half a
    // length earlier.
    if (complement)
        for (int i = 0; i < n / 2; i++) values[i] = 1 - values[i + n / 2];
    SseSum(values.data(), n, &sum);
    VecDotProduct_F32(values.data(), values.data(), n, &sumOfSquares);
}
