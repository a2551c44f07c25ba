/*
 * Lays the twiddles of all passes after the first into one table and runs the middle passes, with
 * the constructor and RunMiddle walking the same plan so that table and pointer stay in step.
 */
#include "numeric/fft/stages.h"

static size_t TableFloats(const FftKernelTable& kernels, int bits) {
    return ((size_t(1) << bits) / kernels.lanes + 3) * kernels.twiddleFloats;
}

size_t FftStages::TableBytes(int level, int bits) {
    return FftBlock::Padded(TableFloats(fftKernels(level, bits), bits) * sizeof(float));
}

FftStages::FftStages(int level, int bits, const FftSineTable& sines, FftBlock* block)
    : kernels(fftKernels(level, bits)), bits(bits), plan(fftPlan(level, bits)), twiddles(block) {
    const int lanes = kernels.lanes;
    // Without this a growing table would take further parts of the block, which takes none back.
    twiddles.reserve(TableFloats(kernels, bits));
    int64_t distance = 1;
    int done = 0;
    for (int passBits : plan) {
        // The first pass has distance 1 and no twiddles. A distance below `lanes` still fills one
        // vector, its positions wrapping round.
        for (int64_t at = 0; done > 0 && at < distance; at += lanes)
            FftAddTwiddles(twiddles, sines, lanes, kernels.Factored(), passBits, done + passBits,
                           [&](int value) { return (at + value) % distance; });
        distance <<= passBits, done += passBits;
    }
}

FftStages::Last FftStages::RunMiddle(float* run) const {
    Last next = {0, 1, twiddles.data()};
    for (int passBits : plan) {
        next.bits = passBits;
        if (next.distance << passBits == Count()) break;
        if (next.distance >= kernels.lanes)
            kernels.pass[passBits](run, Count(), next.distance, next.twiddles);
        // Passes too short for a vector are not run here, but their twiddles must still be
        // skipped.
        if (next.distance > 1) next.twiddles += kernels.PassTwiddles(passBits, next.distance);
        next.distance <<= passBits;
    }
    return next;
}
