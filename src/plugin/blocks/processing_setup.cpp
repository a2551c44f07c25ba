/*
 * Derives the pipeline's layout from the plug-in's settings: rates, buses, the channels that reach
 * the effect, buffers, delays and filters. The public entry takes both locks and then lets the
 * pipeline rebuild itself. Counts and modes are settled first, because the sizes of everything
 * after them depend on them.
 */
#include <algorithm>

#include "plugin/blocks/block_pipeline.h"

void RAudioPlugin::InitProcessing() {
    Guarded("RAudioPlugin::InitProcessing", [&] {
        const RLocker editor(editorLock), processing(processingLock);
        pipeline->InitProcessing();
    });
}

void RBlockPipeline::InitProcessing() {
    plugin.sampleRate = plugin.upsamplingFactor * plugin.hostSampleRate;
    factor = plugin.upsamplingFactor;
    latency = plugin.GetLatency();
    channelsPerBus = plugin.channelsPerBus;
    // Whole buses only: four names with two channels per bus make two buses.
    inputBuses = plugin.inputChannelNames.Count() / channelsPerBus;
    outputBuses = plugin.outputChannelNames.Count() / channelsPerBus;

    // The modes of a pair need a pair.
    RChannelMode mode = plugin.channelMode;
    plugin.busChannels = mode == RChannelMode::Surround ? kStride : 2;
    inputChannels = plugin.GetInputChannelCount();
    outputChannels = plugin.GetOutputChannelCount();
    if (mode != RChannelMode::Surround && (inputChannels < 2 || outputChannels < 2))
        mode = RChannelMode::LeftRight;

    // In the mid/side modes channel 0 is the mid and channel 1 the side. Mono therefore sends only
    // the mid through the effect and Stereo only the side, while the other one goes around it.
    processed.fill(true);
    if (mode == RChannelMode::Left || mode == RChannelMode::Mono) processed[1] = false;
    if (mode == RChannelMode::Right || mode == RChannelMode::Stereo) processed[0] = false;
    if (mode == RChannelMode::Surround) processed = plugin.surroundChannels;
    midSide = mode == RChannelMode::Mono || mode == RChannelMode::Stereo || mode == RChannelMode::MonoStereo;
    invertRight = mode == RChannelMode::LeftRightNegative;

    // Entries beyond the output channels may be true as well, so they are left out of the count.
    const int processedChannels =
        static_cast<int>(std::count(processed.begin(), processed.begin() + outputChannels, true));
    anyProcessed = processedChannels > 0;
    plugin.processedChannels = processedChannels;
    plugin.channelCounts = {inputChannels, outputChannels, plugin.GetProcessedInputCount(),
                            plugin.GetProcessedOutputCount()};

    const int internalLength = kLongestPiece * factor;
    silence.assign(internalLength, 0);
    discarded.assign(internalLength, 0);
    // Resizing keeps the channels that exist already, and with them the sound in their dry delays.
    channels.resize(std::max(inputBuses, outputBuses) * kStride);
    for (size_t place = 0; place < channels.size(); place++) {
        Channel& channel = channels[place];
        const int c = static_cast<int>(place % kStride);
        if (c >= channelsPerBus) continue;
        for (auto* buffer : {&channel.input, &channel.dry, &channel.output}) buffer->resize(kLongestPiece);
        for (auto* buffer : {&channel.internalInput, &channel.internalOutput})
            buffer->resize(factor > 1 && c < std::max(inputChannels, outputChannels) ? internalLength : 0);

        // The dry signal keeps what it holds, so that a bypass goes on where it was.
        if (latency > 0)
            channel.dryDelay.SetLength(latency);
        else
            channel.dryDelay.Clear();
        // Only channels that go around the effect need its latency. This delay runs at the rate of
        // processing, the dry one at the host's.
        channel.aroundEffect.Clear();
        if (!processed[c] && plugin.GetEffectLatency() > 0)
            channel.aroundEffect.SetLength(plugin.GetEffectLatency());
    }

    // Matches the numbering of ForEachChannel, which gives each bus as many indices as the larger
    // channel count. Two buses of two channels need indices 0 to 3.
    upsampler.Configure(plugin.hostSampleRate, factor, plugin.highQualityUpsampling,
                        std::max(inputBuses, outputBuses) * std::max(inputChannels, outputChannels),
                        kLongestPiece);
    dryLeft = 0;
    wasBypassed = false;
    // The gain is worked out for mere measuring as well. Both signals are compared at the host's
    // rate, before upsampling and after the way down.
    compensatesGain = plugin.gainCompensation || plugin.IsMeasuringGain();
    if (compensatesGain) gainCompensation.Prepare(plugin.hostSampleRate, kLongestPiece, plugin.gainWindow);
}
