/*
 * Splits a block into stretches between update points and keeps the filter's design in step with
 * them. It first finishes the interval that the last block left open, then collects points from
 * Sweeps and hands them to the filter, either as one steady stretch or as a sweep. The sample
 * counter in the first channel's state carries the position within the interval from block to
 * block.
 */
#include "dsp/generalizedfilter/generalized_filter.h"

#include <algorithm>
#include <utility>

#include "dsp/generalizedfilter/sweeps.h"

namespace RGeneralizedFilter {

void FilterChannelState::Reset(double sampleRate) {
    sections.fill({});
    for (RIIRFilterSet& engine : engines) engine.FreeStates();
    delay.Clear();
    delay.Reserve(Filter_Comb::LineLength(Filter_Comb::kLongestFactor, sampleRate));
    counter = updatedBy = 0;
}

static void Design(FilterHolder& holder, std::span<FilterChannelState> channels,
                   const FilterSettings& settings) {
    holder.GetFilter().SetParameters(holder.designed = settings);
    for (FilterChannelState& channel : channels) {
        holder.GetFilter().UpdateChannel(channel);
        // Engines drop their design only if another filter prepared the channel last.
        if (channel.updatedBy == holder.GetNumber()) continue;
        for (RIIRFilterSet& engine : channel.engines) engine.ForgetDesign();
        channel.updatedBy = holder.GetNumber();
    }
}

void ProcessBlock(const FilterBlockJob& job) {
    FilterHolder& holder = *job.filter;
    holder.CreateFilter(job.type);
    FilterBase& filter = holder.GetFilter();
    const std::span channels(job.channelStates, job.channels);

    // A channel that another filter prepared may not fit this one's design.
    bool stale = false;
    for (FilterChannelState& channel : channels) stale |= channel.updatedBy != holder.GetNumber();
    uint32_t& counter = job.channelStates[0].counter;
    // Puts an update point at the first sample, so nothing is filtered before Design has run.
    if (stale) counter = 0;

    const int interval = job.interval;
    FilterRun run{channels, job.input, job.output, 0, 0};
    // With an interval of 32 and a counter of 40 the phase is 8, and the first 24 samples still
    // use the present coefficients.
    if (const int phase = counter % interval) {
        run.end = std::min(interval - phase, job.length);
        filter.ProcessChannels(run);
    }
    Sweeps sweeps(job);
    std::array<FilterSettings, FilterBase::kMostPoints> points;
    while (run.end < job.length) {
        run.start = run.end;
        size_t count = 0;
        while (count < points.size() && run.end < job.length) {
            sweeps.Get(run.end, points[count++]);
            run.end = sweeps.AnyMoves() ? std::min(run.end + interval, job.length) : job.length;
        }
        const auto isFirst = [&](const FilterSettings& settings) { return settings == points[0]; };
        const bool isSteady = std::all_of(points.begin(), points.begin() + count, isFirst);
        // Stale channels need Design even ahead of a sweep, since it also updates them. Otherwise
        // a sweep leaves the designing to ProcessSweep, and a steady stretch redesigns only for
        // new settings.
        if (std::exchange(stale, false) || (isSteady && points[0] != holder.designed))
            Design(holder, channels, points[0]);
        if (isSteady)
            filter.ProcessChannels(run);
        else
            filter.ProcessSweep(run, {points.data(), count}, interval, holder.designed);
    }
    if (interval > 1) counter += job.length;
}

}  // namespace RGeneralizedFilter
