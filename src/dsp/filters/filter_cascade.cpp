/*
 * Designs chains of sections and runs a signal through them. The designers share one table of
 * Butterworth Qs and set count, the number of sections that Process then uses. Process needs one
 * state per section, in the same order from call to call, because a state remembers the signal at
 * its own place in the chain.
 */
#include "dsp/filters/filter_cascade.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using RAudioFilters::Angle;
using RAudioFilters::FilterType;

constexpr int kMost = RFilterCascade::kMostSections;

// Ten decimals, as the stored sounds were made with.
static const auto kButterworth = [] {
    std::array<std::array<double, kMost>, kMost> rows{};
    for (int n = 1; n <= kMost; n++)
        for (int i = 0; i < n; i++) {
            // One section gets 0.7071067812; two get 1.3065629649 and 0.5411961001. The sine grows
            // with i, so the sharpest comes first.
            const double q = 1 / (2 * std::sin((2 * i + 1) * std::numbers::pi / (4 * n)));
            rows[n - 1][i] = std::round(q * 1e10) / 1e10;
        }
    return rows;
}();

const double* ButterworthSectionQ(int sections) {
    return kButterworth[sections - 1].data();
}

void RFilterCascade::SetButterworth(FilterType kind, FilterType firstOrder, double frequency,
                                    double sampleRate, int order) {
    // Order 0 still takes one section, the first-order one designed below.
    count = std::clamp(order, 1, kMost);
    if (order < 1)
        return sections[0].ComputeBand(firstOrder, 0, frequency, sampleRate, std::numbers::sqrt2 / 2);
    const Angle angle(std::min(frequency, sampleRate * 0.499), sampleRate);
    for (int i = 0; i < count; i++)
        sections[i].Compute(kind, angle.cosine, angle.sine / (ButterworthSectionQ(count)[i] * 2), 1);
}

void RFilterCascade::SetButterworthLowPass(double frequency, double sampleRate, int order) {
    SetButterworth(FilterType::LowPass, FilterType::LowPass6, frequency, sampleRate, order);
}

void RFilterCascade::SetButterworthHighPass(double frequency, double sampleRate, int order) {
    SetButterworth(FilterType::HighPass, FilterType::HighPass6, frequency, sampleRate, order);
}

void RFilterCascade::ComputeSections(FilterType kind, double frequency, double sampleRate, int order,
                                     double q) {
    const Angle angle(frequency, sampleRate);
    // The order indexes the table and the sections directly, so it has to lie between 1 and 10.
    const double* sectionQ = ButterworthSectionQ(order);
    for (int i = 0; i < order; i++)
        sections[i].Compute(kind, angle.cosine, AlphaOf(i, sectionQ, angle.sine, q), 1);
    count = order;
}

void RFilterCascade::Process(RIIRFilterSet* states, const float* src, float* dst, int length) const {
    std::array<IirState*, kMost> engines;
    for (int i = 0; i < count; i++) {
        // Comes before GetState, as the first update allocates the engine that GetState returns.
        states[i].UpdateBiquad64(sections[i]);
        engines[i] = states[i].GetState();
    }
    IirProcessInTurn64(src, dst, length, engines.data(), count, RAudioFilters::kDenormalGuard);
}
