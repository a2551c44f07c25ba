/*
 * A polyphase synthesis filter bank: a call takes one sample from each subband and gives as many
 * samples of sound. The subbands become a vector of twice their number, which is stored in a ring
 * of 16. The output is the windowed sum over that ring, so it depends on the 15 calls before. An
 * object therefore serves a single channel, called in order of time and with the same count
 * throughout.
 */
#include "audiofile/mpeg/synthesis.h"

#include <cmath>
#include <numbers>

namespace mp3dec {

namespace {

template <int Bands>
struct Tables {
    float window[16 * Bands];
    float cosines[Bands][Bands / 2];

    Tables() {
        // A sum of cosines comes close to the standard's window, and to full scale at 32768.
        const double factors[8] = {0.5,
                                   -std::sqrt(0.9999278f),
                                   std::sqrt(0.9924951f),
                                   -std::sqrt(0.8832328f),
                                   std::numbers::sqrt2 / 2,
                                   -0.34171220660209656f,
                                   0.08663075417280197f,
                                   -0.008497290313243866f};
        for (int i = 0; i < 16 * Bands; ++i) {
            // Fewer bands use the same 512-point window at wider steps: with 8 bands, every fourth
            // point.
            const int n = i * (kSubbands / Bands);
            double sum = 0;
            for (int k = 0; k < 8; ++k) sum += factors[k] * std::cos(2 * std::numbers::pi * k * n / 512);
            // The sign changes with each run of 64 points, so points 64 to 127 are negated.
            window[i] = static_cast<float>((n / 64 % 2 ? -8192 : 8192) * sum);
        }
        for (int n = 0; n < Bands; ++n)
            for (int k = 0; k < Bands / 2; ++k)
                cosines[n][k] =
                    static_cast<float>(std::cos(n * (2 * k + 1) * std::numbers::pi / (2 * Bands)));
    }
};

}  // namespace

void Synthesis::synthesize(const float* subbands, int count, float* out) {
    // The ring fills backwards, from 0 to 15, 14 and so on. Thus `newest + i` is the vector of i
    // calls ago.
    newest = (newest + kHistory - 1) % kHistory;
    switch (count) {
        case 8:
            return run<8>(subbands, out);
        case 16:
            return run<16>(subbands, out);
        default:
            return run<32>(subbands, out);
    }
}

template <int Bands>
void Synthesis::run(const float* subbands, float* out) {
    static const Tables<Bands> tables;
    constexpr int half = Bands / 2;

    // All new values are cosine sums of the subbands, which repeat with other signs. Each sum takes the
    // subbands in pairs from both ends.
    float pairs[2][half];
    // The cosine for the mirrored subband is the same for even n and negated for odd n. Even
    // values thus need only the sums of a pair and odd ones only the differences, which halves the
    // multiplications.
    for (int k = 0; k < half; ++k) {
        pairs[0][k] = subbands[k] + subbands[Bands - 1 - k];
        pairs[1][k] = subbands[k] - subbands[Bands - 1 - k];
    }
    float* values = history[newest];
    // With 32 bands, n = 20 fills places 4 and 28, and n = 5 fills 53 and 43. Together with the
    // middle place below, the vector is completely rewritten, so nothing of the oldest one
    // remains.
    for (int n = 0; n < Bands; ++n) {
        float sum = 0;
        for (int k = 0; k < half; ++k) sum += tables.cosines[n][k] * pairs[n % 2][k];
        if (n >= half) values[n - half] = sum;
        if (n < half) values[3 * half + n] = -sum;
        values[3 * half - n] = -sum;
    }
    // Here the cosines are those of odd multiples of a quarter turn, which are 0.
    values[half] = 0;

    std::fill_n(out, Bands, 0.0f);
    // Vectors of an even age give their first half, those of an odd age their second. With 32
    // bands, i = 3 takes values 32 to 63 and the window from 96 on.
    for (int i = 0; i < kHistory; ++i) {
        const float* from = history[(newest + i) % kHistory] + i % 2 * Bands;
        for (int j = 0; j < Bands; ++j) out[j] -= from[j] * tables.window[j + Bands * i];
    }
}

}  // namespace mp3dec
