/*
 * Keeps the last samples of a signal in a ring, where head marks the oldest. Process swaps new
 * samples for old ones in place. SetLength and Resize call Unroll first, since both work on
 * samples in order of age.
 */
#include "dsp/filters/delay_line.h"

#include <algorithm>

#include "numeric/vector/stretch.h"

namespace RAudioFilters {

void Delay::Clear() {
    ring.clear();
    length = head = 0;
}

void Delay::Unroll() {
    std::rotate(ring.begin(), ring.begin() + head, ring.begin() + length);
    head = 0;
}

void Delay::SetLength(int samples) {
    samples = std::max(samples, 1);
    if (samples == length) return;
    Unroll();
    if (samples < length) ring.erase(ring.begin(), ring.begin() + (length - samples));
    ring.resize(samples);
    length = samples;
}

bool Delay::Resize(int samples) {
    samples = std::max(samples, 1);
    if (samples == length) return false;
    Unroll();
    if (samples > length) ring.resize(samples);  // the length follows only when there is room
    StretchLinearInPlace(ring.data(), length, samples);
    ring.resize(samples);
    length = samples;
    return true;
}

void Delay::Process(const float* in, float* out, int count) {
    if (length == 0) {
        if (in != out) std::copy_n(in, count, out);
        return;
    }
    while (count > 0) {
        // A run ends where the ring does: with length 3, head 1 and 7 samples the runs are 2, 3
        // and 2.
        const int run = std::min(count, length - head);
        for (int i = 0; i < run; i++) {
            const float oldest = ring[head + i];
            // Stored before out[i] is written, which would destroy it when both are one buffer.
            ring[head + i] = in[i];
            out[i] = oldest;
        }
        head = head + run == length ? 0 : head + run;
        in += run, out += run, count -= run;
    }
}

}  // namespace RAudioFilters
