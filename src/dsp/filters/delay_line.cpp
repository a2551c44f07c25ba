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
        const int run = std::min(count, length - head);
        for (int i = 0; i < run; i++) {
            const float oldest = ring[head + i];
            ring[head + i] = in[i];
            out[i] = oldest;
        }
        head = head + run == length ? 0 : head + run;
        in += run, out += run, count -= run;
    }
}

float Delay::InterpolateCubic(int index, double fraction) const {
    auto at = [&](int i) { return ring[(i += head) < length ? i : i - length]; };
    const float before = at(index - 1), x0 = at(index), x1 = at(index + 1), after = at(index + 2);
    const float t = float(fraction);
    const float A = (x0 * 5 + after) * 0.5f;
    const float B = ((x0 - x1) * 3 - before + after) * 0.5f;
    const float C = (x1 - before) * 0.5f;
    return (((x1 * 2 + before) - A + B * t) * t + C) * t + x0;
}

}  // namespace RAudioFilters
