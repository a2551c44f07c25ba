/*
 * Runs one filter over several channels with limited feedback, and sweeps it by redesigning
 * between pieces of the run when the settings change.
 */
#include "dsp/generalizedfilter/filter_base.h"

#include <algorithm>

namespace RGeneralizedFilter {

void FilterBase::ProcessChannels(const FilterRun& run) {
    for (size_t c = 0; c < run.channels.size(); c++)
        ProcessSamples(run.channels[c], run.input[c] + run.start, run.output[c] + run.start,
                       run.end - run.start, true);
}

void FilterBase::ProcessSweep(const FilterRun& run, std::span<const FilterSettings> points, int interval,
                              FilterSettings& designed) {
    FilterRun piece = run;
    for (const FilterSettings& settings : points) {
        if (settings != designed) {
            SetParameters(designed = settings);
            for (FilterChannelState& channel : run.channels) UpdateChannel(channel);
        }
        // 100 samples at an interval of 32 give pieces that end at 32, 64, 96 and 100. Too few
        // points would leave the rest unwritten.
        piece.end = std::min(piece.start + interval, run.end);
        ProcessChannels(piece);
        piece.start = piece.end;
    }
}

}  // namespace RGeneralizedFilter
