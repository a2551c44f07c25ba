#pragma once
#include <array>

#include "core/atomic_value.h"

/// What one meter shows: a falling level and a held peak for each bar, and the highest peak of all. Blocks
/// feed it without a lock; any thread reads and resets it.
class RLevelMeter {
public:
    static constexpr int kMostBars = 8;

    RLevelMeter();

    /// Not during a block.
    void SetSampleRate(double rate);
    void Reset();
    void ResetPeak() { maximum = 0; }

    /// `peak` is the largest magnitude among `count` samples.
    void AddPeak(int bar, double peak, int count);
    void FeedBlock(int bar, const float* samples, int count);

    // Amplitudes.
    double GetLevel(int bar) const;
    double GetHold(int bar) const { return bars[bar].hold; }
    double GetMaximum() const { return maximum; }

private:
    struct Bar {
        RAtomicValue<double> power, hold;
        RAtomicValue<int> heldSamples;
    };

    std::array<Bar, kMostBars> bars;
    RAtomicValue<double> maximum;
    double release;  // of the power, for each sample
    int holdLength;
    // Most blocks are as long as the one before.
    int lastCount = 0;
    double lastRelease = 1;
};

/// The meters of one place in the signal's road, and the choice of the channels that they show. It belongs to
/// the sound side and outlives every editor. Feeding does nothing while no control watches.
class RMeterGroup {
public:
    enum Slot { In, Side, Out, GainReduction };
    using Gains = std::array<double, RLevelMeter::kMostBars>;

    /// Not during a block. Starts every meter from silence.
    void Setup(int channelCount, double sampleRate);

    // The audio thread. `channels` are all that are processed, not only the shown ones.
    bool IsActive() const { return watchers > 0; }
    void FeedBlock(Slot slot, const float* const* channels, int count);
    /// Everything but the gain reduction. Without a side-chain in use `side` is null.
    void FeedSound(const float* const* inputs, const float* const* side, const float* const* outputs,
                   int count);
    /// Shows `gains` on the meter of the gain reduction.
    void FeedGains(int count);
    void ResetGains() { gains.fill(1); }

    /// Factors by which an effect turns its channels down; it writes them during a block.
    Gains gains{1, 1, 1, 1, 1, 1, 1, 1};

    // The controls.
    /// The first watcher finds the meters at rest, whatever they showed last.
    void AddWatcher();
    void RemoveWatcher() { watchers--; }
    RLevelMeter& GetMeter(Slot slot) { return meters[slot]; }
    void ResetPeaks();
    int GetChannelCount() const { return channelCount; }
    int GetVisibleChannels() const;
    /// The channel of the first bar.
    int GetFirstChannel() const;
    void SetFirstChannel(int channel) { firstChannel = channel; }

private:
    template <class Feed>
    void ForEachBar(Feed feed);

    std::array<RLevelMeter, GainReduction + 1> meters;
    RAtomicValue<int> channelCount = RLevelMeter::kMostBars, firstChannel = 0;
    std::atomic<int> watchers = 0;
};
