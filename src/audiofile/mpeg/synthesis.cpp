#include "audiofile/mpeg/synthesis.h"

#include <cmath>
#include <numbers>

namespace mp3dec {

namespace {

constexpr int kBands = kSubbands;

struct Tables {
    float window[16 * kBands];
    float cosines[kBands][kBands / 2];

    Tables() {
        // A sum of cosines comes close to the standard's window, and to full scale at 32768.
        const double c[8] = {0.5,
                             -std::sqrt(0.9999278f),
                             std::sqrt(0.9924951f),
                             -std::sqrt(0.8832328f),
                             std::numbers::sqrt2 / 2,
                             -0.34171220660209656f,
                             0.08663075417280197f,
                             -0.008497290313243866f};
        for (int n = 0; n < 16 * kBands; ++n) {
            double sum = 0;
            for (int k = 0; k < 8; ++k) sum += c[k] * std::cos(2 * std::numbers::pi * k * n / 512);
            window[n] = static_cast<float>((n / 64 % 2 ? -8192 : 8192) * sum);
        }
        for (int n = 0; n < kBands; ++n)
            for (int k = 0; k < kBands / 2; ++k)
                cosines[n][k] =
                    static_cast<float>(std::cos(n * (2 * k + 1) * std::numbers::pi / (2 * kBands)));
    }
};

}  // namespace

void Synthesis::synthesize(const float (&subbands)[kSubbands], float (&out)[kSubbands]) {
    static const Tables tables;
    newest = (newest + kHistory - 1) % kHistory;

    // All 64 new values are cosine sums of the 32 samples, which repeat with other signs. Each sum takes the
    // samples in pairs from both ends.
    float pairs[2][kBands / 2];
    for (int k = 0; k < kBands / 2; ++k) {
        pairs[0][k] = subbands[k] + subbands[kBands - 1 - k];
        pairs[1][k] = subbands[k] - subbands[kBands - 1 - k];
    }
    float* values = history[newest];
    for (int n = 0; n < kBands; ++n) {
        float sum = 0;
        for (int k = 0; k < kBands / 2; ++k) sum += tables.cosines[n][k] * pairs[n % 2][k];
        if (n >= kBands / 2) values[n - kBands / 2] = sum;
        if (n > 0) values[3 * kBands / 2 - n] = -sum;
        if (n < kBands / 2) values[3 * kBands / 2 + n] = -sum;
    }
    values[kBands / 2] = 0;

    for (float& sample : out) sample = 0;
    for (int i = 0; i < kHistory; ++i) {
        const float* from = history[(newest + i) % kHistory] + (i % 2) * kBands;
        for (int j = 0; j < kBands; ++j) out[j] -= from[j] * tables.window[j + kBands * i];
    }
}

}  // namespace mp3dec
