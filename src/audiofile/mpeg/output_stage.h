#pragma once
#include <array>
#include <optional>

#include "audiofile/mpeg/synthesis.h"

namespace mp3dec {

/// Gains that are all 1.
template <size_t Count>
constexpr std::array<float, Count> Flat() {
    std::array<float, Count> gains;
    gains.fill(1);
    return gains;
}

using LineGains = std::array<float, 18 * kSubbands>;

/// How a stream is turned into sound; by default as it is.
struct OutputOptions {
    int channels = 0;    // 0 as in the stream, 1, 2, or -2 for the mix of both channels on each side
    int downsample = 0;  // how many times the rate is halved, up to 2
    float volume = 1;
    /// Shares of the left and right channel in the left output [0, 1], in the right one [3, 4] and in a mix
    /// [6, 7]; gains of a mix on the left [2] and right side [5], and of a single channel [8].
    std::array<float, 9> matrix = {1, 0, 1, 0, 1, 1, 0.5f, 0.5f, 1};
    /// Gains of the subbands, which always span the output's range.
    std::array<float, kSubbands> equalizer = Flat<kSubbands>();
    /// Gains of the 18 times finer lines. Layers I and II take their means in place of the subbands' gains.
    std::optional<LineGains> lineEqualizer{};
};

/// The gains of every `step` neighbours made one.
template <size_t Count>
std::array<float, Count> Means(const std::array<float, Count>& gains, int step) {
    std::array<float, Count> means = Flat<Count>();
    for (size_t i = 0; i < Count / step; ++i) {
        means[i] = 0;
        for (int k = 0; k < step; ++k) means[i] += gains[i * step + k] / static_cast<float>(step);
    }
    return means;
}

/// Mixes the channels, weighs the subbands and makes sound of them.
class OutputStage {
public:
    /// Returns the gains that are left to the layer's own spectrum.
    std::optional<LineGains> setup(const FrameHeader& header, const OutputOptions& wanted);
    int Channels() const { return outputChannels; }
    /// Samples of each channel in a slot.
    int Length() const { return kSubbands >> options.downsample; }
    /// Writes all slots, the channels of one moment side by side.
    void synthesize(const SubbandSamples& subbands, float* out);

private:
    OutputOptions options;
    int streamChannels = 0, outputChannels = 0;
    bool isMix = false;        // one channel made of two
    bool isDuplicate = false;  // two outputs made of one
    Synthesis synthesis[2];
};

}  // namespace mp3dec
