/*
 * Turns the subband samples of a frame into interleaved output. `setup` has to come first: it
 * settles how channels are combined and folds equalizer, downsampling and volume into one gain per
 * subband. `synthesize` then applies matrix and gains slot by slot and feeds the result to one
 * `Synthesis` per distinct output. Those keep a history, so frames must arrive in their order.
 */
#include "audiofile/mpeg/output_stage.h"

namespace mp3dec {

std::optional<LineGains> OutputStage::setup(const FrameHeader& header, const OutputOptions& wanted) {
    options = wanted;
    streamChannels = header.Channels();
    outputChannels = options.channels ? std::min(std::abs(options.channels), 2) : streamChannels;
    // Stereo with -2 sets both flags: the two channels become one, which then serves both sides. A
    // mono stream asked for two outputs is only duplicated.
    isMix = streamChannels == 2 && (outputChannels == 1 || options.channels < 0);
    isDuplicate = outputChannels == 2 && (streamChannels == 1 || options.channels < 0);
    options.downsample = std::clamp(options.downsample, 0, 2);

    const int step = 1 << options.downsample;
    std::optional<LineGains> lines;
    if (options.lineEqualizer) {
        lines = Means(*options.lineEqualizer, step);
        if (header.layer != 3) {
            // A subband covers 18 lines, so means over 18 leave one gain per subband in the first
            // 32 places. They are taken from the full-resolution gains, as the averaging over
            // `step` follows below for both cases.
            const LineGains means = Means(*options.lineEqualizer, 18);
            std::copy_n(means.begin(), kSubbands, options.equalizer.begin());
            lines.reset();
        }
    }
    // With the rate halved once, gain 0 becomes the mean of gains 0 and 1, and 16 gains span the
    // output. The places behind them are not read.
    options.equalizer = Means(options.equalizer, step);
    for (float& gain : options.equalizer) gain *= options.volume;
    return lines;
}

void OutputStage::synthesize(const SubbandSamples& subbands, float* out) {
    const auto& m = options.matrix;
    const int length = Length(), synthesized = isMix || isDuplicate ? 1 : outputChannels;
    for (int slot = 0; slot < kSlots; ++slot, out += length * outputChannels) {
        float mixed[2][kSubbands], samples[2][kSubbands];
        for (int s = 0; s < length; ++s) {
            const float left = subbands[0][slot][s], right = subbands[1][slot][s];
            const float gain = options.equalizer[s];
            if (streamChannels == 1)
                mixed[0][s] = m[8] * left * gain;
            else if (isMix)
                mixed[0][s] = (m[6] * left + m[7] * right) * gain;
            else
                mixed[0][s] = (m[0] * left + m[1] * right) * gain;
            mixed[1][s] = (m[3] * left + m[4] * right) * gain;
        }
        // Mixing happens before the synthesis, which is linear, so a mix or a duplicate needs only
        // one pass instead of two.
        for (int c = 0; c < synthesized; ++c) synthesis[c].synthesize(mixed[c], length, samples[c]);
        for (int i = 0; i < length; ++i)
            for (int c = 0; c < outputChannels; ++c)
                out[i * outputChannels + c] = isDuplicate ? samples[0][i] * m[c ? 5 : 2] : samples[c][i];
    }
}

}  // namespace mp3dec
