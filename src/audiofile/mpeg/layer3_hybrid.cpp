/*
 * Turns the scaled spectra of a granule into subband samples. `decodestereo` rebuilds left and
 * right from joint lines; then `hybridsynth` reduces the aliasing between neighbouring long
 * subbands, applies the line gains and transforms each subband into 36 values. The first 18 are
 * added to what the granule before left in `overlap`, the last 18 replace it, so granules must
 * come in order. `flush` gives out the remainder.
 */
#include <cmath>
#include <numbers>
#include <utility>

#include "audiofile/mpeg/layer3.h"

namespace mp3dec {

namespace {

using std::numbers::pi;

/// Shares of the left and right channel for each position between them.
struct Balance {
    float left, right;
};
constexpr int kNoPosition = 7;
constexpr int kPositions = 32;

/// For the two step sizes of the lower sampling frequencies, then for MPEG-1.
const std::array<std::array<Balance, kPositions>, 3>& Balances() {
    static const auto balances = [] {
        std::array<std::array<Balance, kPositions>, 3> rows;
        for (int p = 0; p < kPositions; ++p) {
            for (int scale : {0, 1}) {
                // Odd positions weaken the left channel, even ones the right. Position 3 makes 2
                // steps: the left share is about 0.71 with the first step size and 0.5 with the
                // second.
                const float weaker = static_cast<float>(std::exp2(-(scale + 1) / 4.0 * ((p + 1) / 2)));
                rows[scale][p] = p % 2 ? Balance{weaker, 1} : Balance{1, weaker};
            }
            // Position 0 gives everything to the right channel, 3 half to each and 6 everything to
            // the left.
            const double left = std::sin(p * pi / 12), right = std::cos(p * pi / 12);
            rows[2][p] = {static_cast<float>(left / (left + right)),
                          static_cast<float>(right / (left + right))};
        }
        return rows;
    }();
    return balances;
}

struct Butterfly {
    float cs, ca;
};
const std::array<Butterfly, 8>& Butterflies() {
    static const auto butterflies = [] {
        constexpr double coefficients[8] = {-0.6, -0.535, -0.33, -0.185, -0.095, -0.041, -0.0142, -0.0037};
        std::array<Butterfly, 8> values;
        for (int i = 0; i < 8; ++i) {
            // Dividing by the length makes cs * cs + ca * ca equal 1, so each butterfly is a
            // rotation that keeps the energy of its two lines.
            const double c = coefficients[i], length = std::sqrt(1 + c * c);
            values[i] = {static_cast<float>(1 / length), static_cast<float>(c / length)};
        }
        return values;
    }();
    return butterflies;
}

/// The inverse transforms with their windows: each output's weights of the inputs.
struct Transforms {
    float longs[4][36][18];  // by block type
    float shorts[12][6];

    Transforms() {
        const auto angle = [](int size, int i, int k) {
            return std::cos(pi / (2 * size) * (2 * i + 1 + size / 2) * (2 * k + 1));
        };
        const auto rise = [](int i, int size) { return std::sin(pi / size * (i + 0.5)); };
        for (int i = 0; i < 36; ++i) {
            const double whole = rise(i, 36);
            // A start block rises like a long one, stays at 1 for 6 values, falls like a short one
            // for 6 and ends in 6 zeros; a stop block is its mirror image.
            const double start = i < 18 ? whole : i < 24 ? 1 : i < 30 ? rise(i - 18, 12) : 0;
            const double stop = i >= 18 ? whole : i >= 12 ? 1 : i >= 6 ? rise(i - 6, 12) : 0;
            // The order must be that of the block types. Short has 0 here, as `Transform` uses the
            // other table for it.
            const double windows[4] = {whole, start, 0, stop};
            for (int type = 0; type < 4; ++type)
                for (int k = 0; k < 18; ++k)
                    longs[type][i][k] = static_cast<float>(windows[type] * angle(36, i, k));
        }
        for (int i = 0; i < 12; ++i)
            for (int k = 0; k < 6; ++k) shorts[i][k] = static_cast<float>(rise(i, 12) * angle(12, i, k));
    }
};

/// Transforms the 18 lines of a subband into 36 values, of which the second half belongs to the next granule.
void Transform(const float* lines, int blockType, float (&out)[36]) {
    static const Transforms transforms;
    if (blockType != 2) {
        for (int i = 0; i < 36; ++i) {
            float sum = 0;
            for (int k = 0; k < 18; ++k) sum += transforms.longs[blockType][i][k] * lines[k];
            out[i] = sum;
        }
        return;
    }
    std::fill(std::begin(out), std::end(out), 0.0f);
    // The windows cover outputs 6 to 17, 12 to 23 and 18 to 29 and add up where they overlap,
    // which is why the output is cleared first. Their lines are 3 apart, as `LineOf` placed them.
    for (int window = 0; window < 3; ++window)
        for (int i = 0; i < 12; ++i)
            for (int k = 0; k < 6; ++k)
                out[6 + 6 * window + i] += transforms.shorts[i][k] * lines[3 * k + window];
}

/// The first band that starts above the highest line that is not 0.
template <size_t Count>
int FirstSilentBand(const float* lines, const std::array<int, Count>& starts, int from, int to, int step = 1,
                    int window = 0) {
    int line = starts[to] - step + window;
    while (line >= starts[from] && lines[line] == 0) line -= step;
    int band = from;
    while (band < to && line >= starts[from] && starts[band] <= line) ++band;
    return band;
}

}  // namespace

void Layer3::decodestereo(const FrameHeader& header, const Granule& right) {
    std::array<int, kLines> positions;
    positions.fill(kNoPosition);
    // The right channel's factors are positions only in the bands above its highest line that is
    // not 0; below, they are ordinary scale factors. Scaling keeps zeros at 0, so the search still
    // works here.
    if (header.modeExtension & 1) {
        const int* factors = scaleFactors[1];
        int longBands = 22;
        if (right.blockType == Short) {
            const int first = right.isMixed ? 3 : 0;
            longBands = right.isMixed ? (header.version ? 6 : 8) : 0;
            // Shifts the index to the stored order: with 8 long factors the offset is 8 - 9 = -1,
            // so band 3 starts at entry 8.
            const int* shortFactors = factors + longBands - 3 * first;
            for (int window = 0; window < 3; ++window) {
                const int silent = FirstSilentBand(spectrum[1], bands->shorts, first, 13, 3, window);
                // If a window of a mixed block has lines in its short bands, the long bands below
                // are not above the last line, so none of them takes a position.
                if (silent > 3) longBands = 0;
                for (int b = silent; b < 13; ++b) {
                    // The highest band has no factor of its own.
                    const int position = b < 12        ? shortFactors[3 * b + window]
                                         : silent < 12 ? shortFactors[3 * 11 + window]
                                                       : kNoPosition;
                    for (int i = bands->shorts[b] + window; i < bands->shorts[b + 1]; i += 3)
                        positions[i] = position;
                }
            }
        }
        const int silent = FirstSilentBand(spectrum[1], bands->longs, 0, longBands);
        for (int b = silent; b < longBands; ++b) {
            // The highest band borrows the position below it, but only if that band is silent too;
            // otherwise entry 20 is a scale factor.
            const int position = b < 21 ? factors[b] : silent < 21 ? factors[20] : kNoPosition;
            std::fill(positions.begin() + bands->longs[b], positions.begin() + bands->longs[b + 1], position);
        }
    }

    const auto& balances = Balances()[right.intensityScale];
    constexpr float half = static_cast<float>(1 / std::numbers::sqrt2);
    for (int i = 0; i < kLines; ++i) {
        float &l = spectrum[0][i], &r = spectrum[1][i];
        if (positions[i] != kNoPosition) {
            const Balance balance = balances[positions[i]];
            // The right line comes first, as the next statement overwrites the left one it is made
            // from.
            r = l * balance.right;
            l *= balance.left;
        } else if (header.modeExtension & 2) {
            const float middle = l, side = r;
            l = (middle + side) * half;
            r = (middle - side) * half;
        }
    }
}

void Layer3::hybridsynth(const Granule& granule, int channel, SubbandSamples& out, int firstSlot) {
    float* lines = spectrum[channel];
    // The lowest subbands of a mixed block have the plain window.
    const int plainSubbands = granule.isMixed ? bands->shorts[3] / 18 : 0;
    // All 32 for a long block, none for a purely short one. This limits the butterflies to borders
    // between long subbands and tells the line gains where windows are interleaved.
    const int longSubbands = granule.blockType == Short ? plainSubbands : kSubbands;
    for (int s = 1; s < longSubbands; ++s)
        for (int i = 0; i < 8; ++i) {
            float &below = lines[18 * s - 1 - i], &above = lines[18 * s + i];
            const auto [cs, ca] = Butterflies()[i];
            const float a = below, b = above;
            below = a * cs - b * ca;
            above = b * cs + a * ca;
        }
    if (lineGains)
        for (int i = 0; i < kLines; ++i) {
            // The three windows of a short block share the mean of three lines' gains.
            const float* three = lineGains->data() + i - i % 3;
            lines[i] *= i < 18 * longSubbands ? three[i % 3] : (three[0] + three[1] + three[2]) / 3;
        }
    for (int s = 0; s < kSubbands; ++s) {
        float values[36];
        Transform(lines + 18 * s, s < plainSubbands ? Long : granule.blockType, values);
        for (int t = 0; t < kGranuleSlots; ++t) {
            const float value = values[t] + overlap[channel][s][t];
            // Odd slots of odd subbands change sign, because the polyphase filter bank that
            // follows has every second subband mirrored in frequency.
            out[channel][firstSlot + t][s] = s & t & 1 ? -value : value;
            overlap[channel][s][t] = values[kGranuleSlots + t];
        }
    }
}

void Layer3::flush(SubbandSamples& out, int firstSlot) {
    for (int c = 0; c < 2; ++c)
        for (int s = 0; s < kSubbands; ++s)
            for (int t = 0; t < kGranuleSlots; ++t) {
                // Clears the overlap while reading it, so a second call gives silence. The sign
                // rule must match that of `hybridsynth`.
                const float value = std::exchange(overlap[c][s][t], 0.0f);
                out[c][firstSlot + t][s] = s & t & 1 ? -value : value;
            }
}

}  // namespace mp3dec
