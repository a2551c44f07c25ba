/*
 * Turns blocks of samples into what level meters show. A block is reduced to its largest
 * magnitude, which `AddPeak` merges with the falling power and the held peak of one bar; readers
 * take the root of that power. The group maps the visible channels onto bars and feeds its meters
 * only while it is watched. `Setup` has to come between blocks, since it changes the rates and
 * clears the bars.
 */
#include "dsp/levels/level_meter.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"

namespace {
constexpr double kReleaseSeconds = 0.3, kHoldSeconds = 2;
constexpr int kSamplesWithoutRate = 256;
/// Keeps the falling power out of the denormal numbers.
constexpr double kFloor = 1e-15f;
/// Stands for an infinite peak, from which the level would never fall.
constexpr double kOverload = 1000;

float MaxAbsVector(const float* samples, int count) {
    float peak = 0;
    if (count >= 4)
        SseMaxAbs(samples, count, &peak);
    else
        for (int i = 0; i < count; i++) peak = std::max(peak, std::abs(samples[i]));
    return peak;
}
}  // namespace

RLevelMeter::RLevelMeter() : release(std::exp(-1.0 / kSamplesWithoutRate)), holdLength(kSamplesWithoutRate) {}

void RLevelMeter::SetSampleRate(double rate) {
    const double samples = rate * kReleaseSeconds;
    // Factor for one sample: at 48000 Hz the power falls to 1/e in 14400 samples. A rate of 0
    // gives 0, so that a bar drops at once.
    release = samples >= 1e-50 ? std::exp(-1 / samples) : 0;
    holdLength = rate > 0 ? static_cast<int>(std::min(rate * kHoldSeconds, 1e9)) : 0;
    lastCount = 0;
    lastRelease = 1;
}

void RLevelMeter::Reset() {
    bars.fill({});
    ResetPeak();
}

void RLevelMeter::AddPeak(int index, double peak, int count) {
    // Infinity becomes 1000; NaN fails the comparison and counts as 0.
    if (!std::isfinite(peak)) peak = peak > 0 ? kOverload : 0;
    if (count != lastCount) lastRelease = std::pow(release, lastCount = count);

    Bar& bar = bars[index];
    bar.power = std::max(peak * peak, bar.power * lastRelease) + kFloor;
    const int held = bar.heldSamples + count;
    // A lower peak replaces the held one only once the hold time is over.
    const bool renewed = peak > bar.hold || held >= holdLength;
    if (renewed) bar.hold = peak;
    bar.heldSamples = renewed ? 0 : held;
    if (peak > maximum) maximum = peak;
}

void RLevelMeter::FeedBlock(int bar, const float* samples, int count) {
    AddPeak(bar, MaxAbsVector(samples, count), count);
}

double RLevelMeter::GetLevel(int bar) const {
    return std::sqrt(bars[bar].power);
}

void RMeterGroup::Setup(int newChannelCount, double sampleRate) {
    channelCount = std::max(newChannelCount, 0);
    firstChannel = GetFirstChannel();
    for (RLevelMeter& meter : meters) {
        meter.SetSampleRate(sampleRate);
        meter.Reset();
    }
}

int RMeterGroup::GetVisibleChannels() const {
    return std::min(GetChannelCount(), RLevelMeter::kMostBars);
}

int RMeterGroup::GetFirstChannel() const {
    // With 12 channels, a choice of 10 becomes 4, so that all 8 bars are filled; with 6 channels
    // it becomes 0.
    return std::max(std::min(firstChannel.Get(), GetChannelCount() - RLevelMeter::kMostBars), 0);
}

template <class Feed>
void RMeterGroup::ForEachBar(Feed feed) {
    if (!IsActive()) return;
    const int first = GetFirstChannel(), count = GetVisibleChannels();
    for (int bar = 0; bar < count; bar++) feed(bar, first + bar);
}

void RMeterGroup::FeedBlock(Slot slot, const float* const* channels, int count) {
    ForEachBar([&](int bar, int channel) { meters[slot].FeedBlock(bar, channels[channel], count); });
}

void RMeterGroup::FeedSound(const float* const* inputs, const float* const* side, const float* const* outputs,
                            int count) {
    FeedBlock(In, inputs, count);
    // A meter without input still gets zeros, or its last level would stand still.
    if (side)
        FeedBlock(Side, side, count);
    else
        ForEachBar([&](int bar, int) { meters[Side].AddPeak(bar, 0, count); });
    FeedBlock(Out, outputs, count);
}

void RMeterGroup::FeedGains(int count) {
    ForEachBar([&](int bar, int channel) {
        const double gain = channel < std::ssize(gains) ? gains[channel] : 1;
        // A gain of 0.25 shows as 0.75, and gains above 1 show as no reduction.
        meters[GainReduction].AddPeak(bar, std::max(0.0, 1 - gain), count);
    });
}

void RMeterGroup::AddWatcher() {
    if (!IsActive())
        for (RLevelMeter& meter : meters) meter.Reset();
    watchers++;
}

void RMeterGroup::ResetPeaks() {
    for (RLevelMeter& meter : meters) meter.ResetPeak();
}
