/*
 * Times an in-place biquad cascade at processor level 0 and at the level found on entry, for one
 * and two sections and six block lengths. CpuLevel is a global setting, so the topic puts back the
 * found value at the end.
 */
#include <cstdio>
#include <vector>

#include "bench.h"
#include "numeric/dispatch/processor_level.h"
#include "numeric/iir/iir.h"

static void Iir() {
    // Six coefficients make one section, so these twelve serve both section counts.
    const std::vector<double> taps = {1, 2, 1, 2, 1, 0.5, 1, 2, 1, 2, 1, 0.5};
    std::vector<float> signal(4096, 0.5f);
    const int chosen = CpuLevel;
    std::printf("%8s %8s %8s  ns for one sample\n", "level", "sections", "block");
    for (int level : {0, chosen}) {
        CpuLevel = level;
        for (int sections : {1, 2})
            for (int block : {1, 4, 16, 64, 512, 4096}) {
                IirState* state;
                IirInitAllocBiquad64(&state, taps.data(), sections, nullptr);
                double time = Microseconds([&] { IirProcess64(signal.data(), signal.data(), block, state); });
                std::printf("%8d %8d %8d  %.2f\n", level, sections, block, time * 1000 / block);
                IirFreeState64(state);
            }
    }
    CpuLevel = chosen;
}
static const Topic topic("iir", &Iir);
