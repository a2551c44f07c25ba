#include "product/output_section.h"

#include "dsp/block_gain.h"
#include "numeric/vector/sse_buffers.h"

void ROutputSection::SetProcessingFormat(int channelCount, double sampleRate) {
    highPass.SetButterworthHighPass(20, sampleRate, kSections);
    states = decltype(states)(channelCount);
    for (auto& channel : states)
        for (RIIRFilterSet& section : channel) section.Prepare();
}

void ROutputSection::Process(float* const* channels, int count) {
    const int channelCount = static_cast<int>(states.size());
    const double saturation = records.saturation.GetSoundingValue();
    saturator.squareWeight = saturation + 0.2;
    saturator.wet = saturation;
    saturator.dry = 1 - saturation;
    for (int c = 0; c < channelCount; c++) {
        if (saturation > 1e-20) saturator.ProcessBlock(channels[c], channels[c], count);
        // Far beyond all sound. Saturation squares what comes in, and one infinite sample would stay in the
        // high-pass for good.
        constexpr float kLimit = 1e6f;
        SseClip(channels[c], count, -kLimit, kLimit);
        highPass.Process(states[c].data(), channels[c], channels[c], count);
    }

    // A change of gain glides across the block.
    const double gain = records.gain.value, previousGain = records.gain.previousValue;
    records.gain.previousValue = gain;
    ApplyGain(ComputeParameterGainRamp(GainScale::Decibels, gain, previousGain, count), channels, channels,
              channelCount, count);
    if (records.clipping.IsOn())
        for (int c = 0; c < channelCount; c++) SseClip(channels[c], count, -1, 1);
}
