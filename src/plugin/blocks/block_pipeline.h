#pragma once
#include <vector>

#include "dsp/filters/delay_line.h"
#include "plugin/audio_plugin.h"
#include "plugin/blocks/gain_compensation.h"
#include "plugin/blocks/upsampler.h"

/// The road of one block through a plug-in object: from the host's channels, whatever they are, through the
/// channel mode and the upsampler to the effect and back. Whatever goes around the effect stays in time with
/// it.
///
/// Everything happens in buffers of our own: a host's input may be another track's, and its output may be the
/// input or hold other sound already.
class RBlockPipeline {
public:
    explicit RBlockPipeline(RAudioPlugin& plugin) : plugin(plugin) {}

    /// Turns the plug-in's settings into the state that the next blocks use. Called with its locks held.
    void InitProcessing();
    void ProcessBlock(const float* const* inputs, float* const* outputs, int count, bool replacing);

    double GetCompensationGain() const { return gainCompensation.GetGain(); }

private:
    /// Longer blocks are taken in pieces, so that the memory of a block is settled before the first one.
    static constexpr int kLongestPiece = 2048;
    static constexpr int kStride = RAudioPlugin::kBusStride;

    struct Channel {
        std::vector<float> input, dry, output;             // `dry` is the input as late as the output
        std::vector<float> internalInput, internalOutput;  // at the rate of processing, when that is higher
        RAudioFilters::Delay dryDelay, aroundEffect;
    };

    void TakeInput(const float* const* inputs, int start, int count);
    void ProcessPiece(int count);
    void ProcessSubBlocks(int count);
    void RunEffect(int count);
    void GiveOutput(float* const* outputs, int start, int count, int dryCount, bool replacing) const;
    void RestartPaths();

    // At the rate of processing.
    float* GetInput(int place);
    float* GetOutput(int place);
    /// Calls `action(place, index)` for every channel on the way to the effect. The index counts them.
    template <class Action>
    void ForEachChannel(int buses, int channelsOfBus, Action&& action) const {
        for (int bus = 0; bus < buses; bus++)
            for (int c = 0; c < channelsOfBus; c++)
                action(bus * kStride + c, bus * std::max(inputChannels, outputChannels) + c);
    }

    RAudioPlugin& plugin;
    std::vector<Channel> channels;  // `kStride` for each bus
    std::vector<float> silence, discarded;
    RUpsampler upsampler;
    RAGCProcessor gainCompensation;

    // Set-up.
    int inputBuses = 0, outputBuses = 0, channelsPerBus = 0;
    int inputChannels = 0, outputChannels = 0;  // of each bus, on the way to the effect
    std::array<bool, kStride> processed{};      // those of them that reach it
    bool anyProcessed = false;
    bool midSide = false, invertRight = false;
    bool compensatesGain = false;
    int factor = 1;
    int latency = 0;  // in host samples

    int usedInputBuses = 0;  // in this block
    bool wasBypassed = false;
    int dryLeft = 0;  // samples until the effect is heard again after a bypass
};

/// Outputs may be the inputs.
void MidSideEncode(float* mid, float* side, const float* left, const float* right, int count);
void MidSideDecode(float* left, float* right, const float* mid, const float* side, int count);
