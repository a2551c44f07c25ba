#pragma once
#include <memory>
#include <span>
#include <vector>

#include "dsp/equalizer/equalizer.h"
#include "dsp/followers/level_follower.h"
#include "dsp/levels/smoother_bank.h"
#include "dsp/shapes/signal_generator.h"
#include "product/parameters.h"

/// What moves the filters: an oscillator's shape, blended with the level of the sound. From 0 to 1 for every
/// sample.
class RControlSignal {
public:
    explicit RControlSignal(Parameters::Table& table) : table(table) {}

    void SetProcessingFormat(int newChannelCount, double newSampleRate, int longestBlock);
    /// Takes over those parameters that are not read anew for every block.
    void Update();

    /// The oscillator at the start of a block.
    struct Oscillator {
        const RSignalGenerator& shape;
        double phase, increment;  // in turns and turns a sample
        bool shapeChanged;
    };
    /// Returns one signal for all channels or, while they have different phases, one for each. They stay
    /// until the next block.
    std::span<float* const> Process(const Oscillator& oscillator, const float* const* inputs, int count);

    RAtomicValue<bool> followerOn = false;   // switched by the follower's panel
    RAtomicValue<bool> equalizerOn = false;  // in front of the follower
    REqualizerProcessor equalizer;

private:
    void FollowLevel(const float* const* inputs, int count);
    void RenderShape(const Oscillator& oscillator, int channel, int count);

    Parameters::Table& table;
    int channelCount = 0;
    double sampleRate = 0;

    std::array<double, 8> phaseOffsets{};
    RSmootherBank8 smoothers;
    /// A shape blends in only from one that was heard: a song just opened must start as it does ever after.
    bool hasShapeSounded = false;
    RDynamicsProcessorFollower follower;
    RDynamicsProcessorFollower::State followerState;
    std::vector<REqualizerProcessor::ChannelState> equalizerStates;

    std::unique_ptr<float[]> buffers;  // for what follows
    std::array<float*, 8> controls{};
    float *level = nullptr, *equalized = nullptr;
};
