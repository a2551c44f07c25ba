/*
 * Raises the rate by inserting zeros and filtering, and lowers it by filtering and keeping one
 * sample in `factor`. High quality uses a convolution with a known latency; otherwise a
 * Butterworth low-pass runs and no latency is reported. Configure chooses between them and must
 * precede Up and Down. Each channel has a separate filter state for each direction, while the
 * filter itself is shared.
 */
#include "plugin/blocks/upsampler.h"

#include <algorithm>

namespace {

/// Above this rate the filter has to be longer to stay as steep.
constexpr double kLongFilterRate = 200000;
constexpr int kShortTransform = 1024, kLongTransform = 4096;
/// 20 kHz at 44.1 kHz.
constexpr double kLowPassLimit = 20000.0 / 44100.0;
constexpr int kLowPassSections = 10;

int GetTransformSize(double hostRate, int factor) {
    // 48000 Hz times 4 stays below the limit and takes 1024; 96000 Hz times 4 takes 4096.
    return hostRate * factor > kLongFilterRate ? kLongTransform : kShortTransform;
}
/// Each way waits for a block of half the transform and is delayed by half the filter's length.
int GetInnerLatency(int transformSize) {
    return 2 * (transformSize / 2 + transformSize / 4);
}

}  // namespace

int RUpsampler::GetLatency(double hostRate, int factor, bool highQuality) {
    // A transform of 1024 delays by 1536 inner samples, which is 384 host samples at a factor of
    // 4.
    return factor > 1 && highQuality ? GetInnerLatency(GetTransformSize(hostRate, factor)) / factor : 0;
}

void RUpsampler::Configure(double hostRate, int newFactor, bool highQuality, int channelCount,
                           int newLongest) {
    factor = newFactor;
    longest = newLongest;
    skipped = 0;
    kernel.reset();
    if (factor > 1 && highQuality) {
        const int size = GetTransformSize(hostRate, factor);
        // The part of the delay that makes no whole host sample. At a factor of 5, 1536 leaves 1;
        // Down starts one sample later, and the delay is exactly the 307 reported.
        skipped = GetInnerLatency(size) % factor;
        kernel = std::make_unique<RUpsamplerKernel>(size);
        kernel->DesignKernel(static_cast<float>(0.49 * hostRate), static_cast<float>(hostRate * factor),
                             size / 2 + 1, -1, true);
        kernel->PrepareSpectrum();
    } else if (factor > 1) {
        lowPass.SetButterworthLowPass(hostRate * kLowPassLimit, hostRate * factor, kLowPassSections);
    }
    // New channels drop all old filter state. At a factor of 1 there are none.
    channels = std::vector<Channel>(factor > 1 ? channelCount : 0);
    if (kernel) return Restart();
    for (Channel& channel : channels)
        for (Path* path : {&channel.up, &channel.down})
            for (RIIRFilterSet& section : path->sections) section.Prepare();
}

void RUpsampler::Restart() {
    for (size_t channel = 0; channel < channels.size(); channel++) Restart(static_cast<int>(channel));
}

void RUpsampler::Restart(int channel) {
    if (!kernel) return;
    // The convolver is set up for the longest block at the inner rate, so Up and Down must not get
    // more than `longest` host samples.
    for (Path* path : {&channels[channel].up, &channels[channel].down})
        path->convolver.Reset(kernel->BlockSize(), longest * factor);
}

void RUpsampler::Filter(Path& path, float* buffer, int count) {
    if (kernel)
        path.convolver.Process(*kernel, buffer, count);
    else
        lowPass.Process(path.sections.data(), buffer, buffer, count);
}

// The output is filled before the input is read, so the two must not overlap. It needs room for
// `count * factor` samples.
void RUpsampler::Up(int channel, const float* input, float* output, int count) {
    // Zeros in between, and a factor that keeps the level.
    std::fill_n(output, count * factor, RAudioFilters::kDenormalGuard);
    for (int i = 0; i < count; i++)
        output[i * factor] = (input[i] + RAudioFilters::kDenormalGuard) * static_cast<float>(factor);
    Filter(channels[channel].up, output, count * factor);
}

// Filters the input in place, so its old content is lost. `skipped` is smaller than the factor,
// which keeps the last index inside the buffer.
void RUpsampler::Down(int channel, float* input, float* output, int count) {
    Filter(channels[channel].down, input, count * factor);
    for (int i = 0; i < count; i++) output[i] = input[i * factor + skipped];
}
