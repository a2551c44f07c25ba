#pragma once
#include <memory>
#include <vector>

#include "dsp/filters/filter_cascade.h"
#include "dsp/filters/upsampler_kernel.h"

/// Brings signals to a multiple of the host's sample rate and back.
///
/// High quality is a steep linear-phase filter, whose delay is reported to the host. Otherwise a recursive
/// filter delays low frequencies by a few samples only, which is not reported.
class RUpsampler {
public:
    /// What both ways together add to the latency, in samples of the host.
    static int GetLatency(double hostRate, int factor, bool highQuality);

    /// Designs the filter and starts all channels from silence. Blocks of up to `longest` host samples then
    /// allocate nothing. A factor of 1 needs no filter.
    void Configure(double hostRate, int factor, bool highQuality, int channels, int longest);
    /// Forgets the sound that waits in the long filters. Allocates nothing.
    void Restart();
    void Restart(int channel);

    /// Writes count * factor samples.
    void Up(int channel, const float* input, float* output, int count);
    /// Reads count * factor samples and spoils them.
    void Down(int channel, float* input, float* output, int count);

private:
    /// The state of one signal in one direction.
    struct Path {
        RUpsamplerConvolver convolver;
        std::array<RIIRFilterSet, RFilterCascade::kMostSections> sections;
    };
    struct Channel {
        Path up, down;
    };
    void Filter(Path& path, float* buffer, int count);

    int factor = 1, longest = 0;
    int skipped = 0;  // samples by which the way back reads ahead, so that the latency is a whole number
    std::unique_ptr<RUpsamplerKernel> kernel;  // null in normal quality
    RFilterCascade lowPass;
    std::vector<Channel> channels;
};
