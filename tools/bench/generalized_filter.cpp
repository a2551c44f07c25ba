// The filter types of a slot while their frequency is swept, against one plain section.
#include <cmath>
#include <cstdio>
#include <vector>

#include "bench.h"
#include "dsp/generalizedfilter/generalized_filter.h"

using namespace RGeneralizedFilter;

static void Filters() {
    constexpr int kBlock = 256, kIntervals[] = {1, 2, 4, 8, 16};
    std::vector<float> noise(kBlock), sound(kBlock), control(kBlock);
    for (int i = 0; i < kBlock; i++) {
        noise[i] = float(std::sin(i * i * 0.1));
        control[i] = float(i) / kBlock;
    }

    RAudioFilters::Filter section;
    section.ComputeBand(RAudioFilters::FilterType::LowPass, 0, 1000, 48000, 1);
    RIIRFilterSet plain;
    const double unit = Microseconds([&] { plain.Process(section, noise.data(), sound.data(), kBlock); });
    std::printf("one plain section: %.2f us for %d samples; times that for updates every\n%24s", unit, kBlock,
                "");
    for (int interval : kIntervals) std::printf("%7d", interval);
    std::printf(" samples\n");

    for (int type = 0; type < kGeneralizedFilterTypes.Count(); type++) {
        std::printf("%-24s", kGeneralizedFilterTypes.NameOf(type).ToUTF8().c_str());
        for (int interval : kIntervals) {
            FilterHolder holder;
            FilterChannelState state;
            state.Reset(48000);
            const float* input = noise.data();
            float* output = sound.data();
            FilterBlockJob job;
            job.input = &input;
            job.output = &output;
            job.length = kBlock;
            job.sampleRate = 48000;
            job.channelStates = &state;
            job.filter = &holder;
            job.type = type;
            job.interval = interval;
            job.control = control.data();
            job.frequency = {2, 0, 4, 0};
            job.resonance = {0.2, 0, 0.2, 0};
            job.gain = {6, 0, 6, 0};
            job.character = {0.4, 0, 0.4, 0};
            std::printf("%7.1f", Microseconds([&] { ProcessBlock(job); }, 1000) / unit);
        }
        std::printf("\n");
    }
}

static Topic filters{"filters", &Filters};
