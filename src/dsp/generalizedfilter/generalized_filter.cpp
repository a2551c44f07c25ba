#include "dsp/generalizedfilter/generalized_filter.h"

#include <algorithm>

#include "dsp/generalizedfilter/sweeps.h"

namespace RGeneralizedFilter {

void FilterChannelState::Reset(double sampleRate) {
    sections.fill({});
    for (RIIRFilterSet& engine : engines) engine.FreeStates();
    delay.Clear();
    delay.Reserve(Filter_Comb::LineLength(Filter_Comb::kLongestFactor, sampleRate));
    counter = updatedBy = 0;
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
    if (stale) counter = 0;

    int position = 0;
    auto filterUntil = [&](int end) {
        end = std::min(end, job.length);
        for (int c = 0; c < job.channels; c++)
            filter.ProcessSamples(channels[c], job.input[c] + position, job.output[c] + position,
                                  end - position, true);
        position = end;
    };

    const int interval = job.interval;
    if (const int phase = counter % interval) filterUntil(interval - phase);
    Sweeps sweeps(job);
    while (position < job.length) {
        const FilterSettings& settings = sweeps.At(position);
        if (stale || settings != holder.designed) {
            filter.SetParameters(settings);
            holder.designed = settings;
            for (FilterChannelState& channel : channels) {
                filter.UpdateChannel(channel);
                if (channel.updatedBy == holder.GetNumber()) continue;
                for (RIIRFilterSet& engine : channel.engines) engine.ForgetDesign();
                channel.updatedBy = holder.GetNumber();
            }
            stale = false;
        }
        filterUntil(sweeps.AnyMoves() ? position + interval : job.length);
    }
    if (interval > 1) counter += job.length;
}

}  // namespace RGeneralizedFilter
