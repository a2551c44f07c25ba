/*
 * Runs filters, followers, envelopes and shapes through setting changes and expects no allocation
 * while a watch exists. Each test does its allowed allocating first, such as filling vectors,
 * inserting points and a first update, and creates the watch after that. What moves across that
 * line changes what the test proves.
 */
#include <gtest/gtest.h>

#include "dsp/envelopes/adsr.h"
#include "dsp/followers/follower_filters.h"
#include "dsp/followers/level_follower.h"
#include "dsp/generalizedfilter/generalized_filter.h"
#include "dsp/shapes/signal_generator.h"
#include "numeric_allocations.h"

TEST(Realtime, FilterTypesChangeWithoutAllocating) {
    using namespace RGeneralizedFilter;
    FilterHolder holder;
    FilterChannelState state;
    state.Reset(48000);
    std::vector<float> buffer(256, 0.1f), control(256, 0.5f);
    float* place = buffer.data();
    FilterBlockJob job;
    job.input = job.output = &place;
    job.length = 256;
    job.sampleRate = 48000;
    job.control = control.data();
    job.frequency = {2, 0, 4, 0};
    job.channelStates = &state;
    job.filter = &holder;
    const NumericAllocationWatch watch;
    for (int i = 0; i < 200; i++) {
        // 37 is prime, so 200 rounds reach every type as long as there are at most 200 and their
        // count is no multiple of 37. One channel state serves them all.
        job.type = i * 37 % kGeneralizedFilterTypes.Count();
        ProcessBlock(job);
    }
    EXPECT_EQ(watch.Count(), 0);
}

TEST(Realtime, FollowersMoveWithoutAllocating) {
    RFollowerFilters filters;
    filters.SetSampleRate(48000);
    RFollowerFilters::ChannelState channel;
    channel.Reset();
    RDynamicsProcessorFollower follower;
    RDynamicsProcessorFollower::State state;
    RFollowerParams params;
    params.sampleRate = 48000;
    follower.Configure(params);
    follower.ResetState(state);
    std::vector<float> buffer(256, 0.1f);

    // Starts before the filter stages are switched on, so enabling them is measured too, as is the
    // RMS length growing from 0 to 0.09.
    const NumericAllocationWatch watch;
    filters.psychoAcousticPrefiltering = filters.threePhaseFiltering = filters.equalizerEnabled = true;
    filters.equalizer.lowPass.logFrequency = 3;
    for (RBandPoint& band : filters.equalizer.bands) band.enabled = true;
    filters.equalizer.Update();
    for (int i = 0; i < 10; i++) {
        params.rmsLength = i * 0.01;
        follower.Configure(params);
        follower.InitState(state);
        filters.FilterChannel(channel, buffer.data(), buffer.data(), 256);
        follower.Process(state, buffer.data(), 256);
    }
    EXPECT_EQ(watch.Count(), 0);
}

TEST(Realtime, ADrawnEnvelopeChangesItsTimesWithoutAllocating) {
    RADSR adsr;
    adsr.customShape = true;
    for (int i = 1; i < 20; i++) adsr.customAttack.points.Insert(i, {.x = i * 0.02, .y = i % 2 * 0.5});
    adsr.attack = 0;  // leaves no room for those points
    adsr.Update();
    const NumericAllocationWatch watch;
    // The last update before the watch had a zero attack, so the first round has to fit all 19
    // inserted points in without allocating.
    for (double seconds : {1.0, 0.0, 0.3}) {
        adsr.attack = adsr.release = seconds;
        adsr.Update();
    }
    EXPECT_EQ(watch.Count(), 0);
}

TEST(Realtime, ALongDrawnShapeIsFirstHeardWithoutAllocating) {
    for (bool aside : {false, true}) {
        RSignalGenerator generator, scratch;
        auto& points = generator.settings.envelope.points;
        for (int i = 1; i < 300; i++) points.Insert(i, {.x = i / 300.0, .y = i % 2 * 0.5, .smoothX1 = 0.5});
        // The envelope depth is still at its default here, so this update has to make room for 299
        // points that are not heard yet.
        aside ? generator.UpdateAside(scratch) : generator.Update();
        const AllocationWatch watch;
        generator.settings.envelopeDepth = 1;
        generator.RequestUpdate(false);
        generator.UpdateIfNeeded();
        EXPECT_EQ(watch.Count(), 0);
    }
}
