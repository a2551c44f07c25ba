/*
 * Computes what moves the filters during one block: the oscillator's shape is looked up, smoothed
 * and brought to 0 to 1, then blended with the measured level if the follower is on.
 * `SetProcessingFormat` has to come first, as it makes the buffers and calls `Update` for the
 * follower's settings and the phases. The returned signals lie in those buffers, so the next block
 * overwrites them.
 */
#include "product/control_signal.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"
#include "plugin/audio_plugin.h"
#include "product/glide.h"

using namespace Parameters;

/// With one signal for all channels, the others heard the same and go on from there.
static void ShareFirst(RSmootherBank8& bank, size_t signals) {
    if (signals == 1) std::fill(bank.sections.begin() + 1, bank.sections.end(), bank.sections[0]);
}

void RControlSignal::SetProcessingFormat(int newChannelCount, double newSampleRate, int longestBlock) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;

    // One piece of memory holds a control signal for each channel, then the level and the
    // equalized sound. Two channels with blocks of 16384 need 4 * 16384 = 65536 floats. A longer
    // block would run into the neighbouring buffer.
    buffers = std::make_unique_for_overwrite<float[]>((channelCount + 2) * longestBlock);
    float* next = buffers.get();
    for (int c = 0; c < channelCount; c++, next += longestBlock) controls[c] = next;
    level = next;
    equalized = next + longestBlock;

    smoothers.Init(sampleRate);  // a new shape blends in within a second
    hasShapeSounded = false;
    equalizer.sampleRate = sampleRate;
    equalizer.Update();
    equalizerStates.resize(channelCount);
    for (REqualizerProcessor::ChannelState& state : equalizerStates) state.Prepare();
    Update();
    follower.ResetState(followerState);
}

void RControlSignal::Update() {
    RFollowerParams params;
    params.sampleRate = sampleRate;
    params.attack = table[FollowerAttack].GetSoundingValue();
    params.release = table[FollowerRelease].GetSoundingValue();
    params.rmsLength = table[FollowerRMS].GetSoundingValue();
    follower.Configure(params);
    follower.InitState(followerState);

    const double difference = table[PhaseDifference].GetSoundingValue();
    // Channel 0 stays at 0 and each further one adds the difference. A negative sum moves up a
    // turn: -0.25 gives 0, 0.75, 0.5, 0.25.
    for (int c = 1; c < channelCount; c++) {
        phaseOffsets[c] = phaseOffsets[c - 1] + difference;
        if (phaseOffsets[c] < 0) phaseOffsets[c]++;
    }
}

std::span<float* const> RControlSignal::Process(const Oscillator& oscillator, const float* const* inputs,
                                                int count) {
    const bool follows = followerOn;
    float depth = 0, depthStep = 0;
    if (follows) {
        const RGlide glide(table[FollowerDepth]);
        depth = static_cast<float>(glide.from);
        // Divides by the count, so a block must not be empty.
        depthStep = static_cast<float>((glide.to - glide.from) / count);
        // Also while it is not heard, so that it knows the level when it is.
        FollowLevel(inputs, count);
        // At a steady full depth the level is the whole signal, and the shape need not be
        // rendered.
        if (depthStep == 0 && depth == 1) return {&level, 1};
    }

    const bool isCommon = std::abs(table[PhaseDifference].GetSoundingValue()) < 1e-50;
    const std::span<float* const> used(controls.data(), isCommon ? 1 : channelCount);
    for (int c = 0; c < static_cast<int>(used.size()); c++) RenderShape(oscillator, c, count);
    ShareFirst(smoothers, used.size());
    hasShapeSounded = true;

    if (depth == 0 && depthStep == 0) return used;
    for (float* control : used) {
        // Starts anew for each channel so that all get the same glide. From 0.2 to 0.6 in 4
        // samples the shares are 0.2, 0.3, 0.4 and 0.5.
        float share = depth;
        for (int i = 0; i < count; i++, share += depthStep)
            control[i] = (1 - share) * control[i] + share * level[i];
    }
    return used;
}

void RControlSignal::FollowLevel(const float* const* inputs, int count) {
    // The side chain's channels follow in the same array, `kBusStride` places behind the main
    // ones.
    const int first = table[FollowerSideChain].IsOn() ? RAudioPlugin::kBusStride : 0;
    for (int c = 0; c < channelCount; c++) {
        const float* source = inputs[first + c];
        if (equalizerOn) {
            equalizer.FilterChannelInto(equalizerStates[c], source, equalized, count);
            source = equalized;
        }
        // The first channel overwrites what the last block left in the level; the others add their
        // squares to it.
        if (c == 0)
            VecSqr_F32(source, level, count);
        else
            VecAddProduct_F32(source, source, level, count);
    }
    SseScale(level, count, 1.0f / static_cast<float>(channelCount));
    // A burst far beyond all sound would drown what is in the window for as long as the follower runs.
    SseClip(level, count, 0, 1e6f);
    follower.Process(followerState, level, count);
    // The level holds squares, so it is divided by the square of the maximum: with 0.5, a level of
    // 0.0625 becomes 0.25. The floor of 1e-19 keeps the factor within 1e38, which a float can
    // still hold.
    const double full = std::max(table[FollowerMax].GetSoundingValue(), 1e-19);  // any sound is above that
    SseScale(level, count, static_cast<float>(1 / (full * full)));
    SseClip(level, count, 0, 1);
}

void RControlSignal::RenderShape(const Oscillator& oscillator, int channel, int count) {
    float* control = controls[channel];
    double phase = phaseOffsets[channel] + oscillator.phase;
    for (int i = 0; i < count; i++, phase += oscillator.increment)
        control[i] = static_cast<float>(oscillator.shape.LookupLinear(phase));

    RSmootherBank8::Section& smoother = smoothers.sections[channel];
    // Must come before `Process`, which smooths the very block where the new shape begins.
    if (oscillator.shapeChanged && hasShapeSounded) smoother.MarkJump();
    smoother.Process(control, count);

    const bool isInverted = table[Invert].IsOn();
    for (int i = 0; i < count; i++) {
        // Brings -1 to 1 into 0 to 1: -0.5 gives 0.25, or 0.75 when inverted.
        const float position = (control[i] + 1) * 0.5f;
        control[i] = isInverted ? 1 - position : position;
    }
}
