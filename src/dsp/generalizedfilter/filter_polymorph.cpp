/*
 * Turns one number into a whole filter by seeding a random generator with it and letting the draws
 * choose the kinds, frequencies and gains of sections. The same seed repeats the same draws, so
 * the other settings can change between calls while the structure stays. The comb variant seeds a
 * second sequence for its taps and sends the sound through the comb first and the sections after
 * it.
 */
#include "dsp/generalizedfilter/filter_polymorph.h"

#include <algorithm>

#include "core/random.h"

namespace RGeneralizedFilter {

namespace {

/// The numbers that decide a filter. Their order is part of the sound.
class Draws {
public:
    explicit Draws(double seed) : state{uint32_t(int(seed))} {}

    /// 0 to 32767.
    int Draw() { return state.Next() & 32767; }
    int Choose(int choices) { return Draw() & (choices - 1); }  // a power of two
    double Unit() { return Draw() * (1.0 / 32767); }
    // From -16383 / 16384, just above -1, up to exactly 1.
    double Signed() { return (Draw() - 16383) * (1.0 / 16384); }
    /// 1 to 4.
    double Spread() { return Unit() * 3 + 1; }

private:
    RRandomState state;
};

}  // namespace

void Filter_Polymorph::SetParameters(const FilterSettings& s) {
    Draws draws(SeedOf(s.character));
    const double f = s.frequency;
    cascade.count = 0;
    auto add = [&](FilterType kind, double frequency, double gain = 0) {
        cascade.sections[cascade.count++].ComputeBand(kind, gain, frequency, s.sampleRate, s.q);
    };

    // Some cases draw a further number and others do not, so a changed case shifts the draws after
    // it. 0 adds no low-pass; 5 to 7 make a steep one of order 1 to 3.
    const int lowPass = draws.Choose(8);
    if (lowPass == 1) add(FilterType::LowPass, f);
    if (lowPass == 2) add(FilterType::LowPass, f * 2);
    if (lowPass == 3) add(FilterType::LowPass, f * draws.Spread());
    if (lowPass == 4) add(FilterType::LowPass6, f);
    if (lowPass > 4) cascade.ComputeSections(FilterType::LowPass, f, s.sampleRate, lowPass - 4, s.q);

    const int highPass = draws.Choose(8);
    if (highPass == 0) add(FilterType::HighPass, std::max(f / draws.Spread(), 20.0));
    if (highPass == 1) add(FilterType::HighPass, f * 0.5);
    if (highPass == 2) add(FilterType::HighPass6, f * 0.5);
    if (highPass == 3) add(FilterType::HighPass, f * 0.25);

    const int peaks = draws.Choose(8);
    auto addPeak = [&](double ratio) { add(FilterType::Peak, f * ratio, draws.Signed() * s.gain); };
    if (peaks == 2) addPeak(0.66666666);
    if (peaks == 2 || peaks == 3) addPeak(0.5);
    if (peaks >= 2 && peaks <= 4) addPeak(0.33333333);
    if (peaks > 0) {
        // The local makes Spread draw before Signed, as C++ leaves the order of function arguments
        // open.
        const double frequency = f / draws.Spread();
        add(FilterType::Peak, frequency, draws.Signed() * s.gain);
    }

    const int tail = draws.Choose(4);
    if (tail == 1 || tail == 2) {
        const double ratio = 1 - draws.Unit() * 0.3;
        // At most eight sections are in use here (three low-pass, one high-pass, four peaks), so
        // the harmonic ones have room.
        SetHarmonicPeaks(cascade.count, f / draws.Spread(), s, ratio, tail == 2);
    }
    if (tail == 3) add(FilterType::Peak, f, s.gain);
}

void Filter_PolymorphComb::SetParameters(const FilterSettings& s) {
    Filter_Polymorph::SetParameters(s);

    static constexpr double kRatios[] = {1, 3. / 2, 2. / 3, 5. / 3, 7. / 5, 11. / 7, 13. / 7, 13. / 11};
    // The tap count changes the seed: character 0.5 gives 16383.5, and with two taps 8191.75,
    // which is cut to 8191.
    Draws draws(SeedOf(s.character) / comb.taps.count);
    const double detune = draws.Signed() * 0.5 + 1;
    for (int k = 0; k < comb.taps.count; k++) {
        comb.taps.ratios[k] = detune * kRatios[draws.Choose(8)];
        comb.taps.gains[k] = draws.Signed();
    }
    FilterSettings combSettings = s;
    const int below = draws.Choose(4);
    if (below > 0) {
        const double factor = below == 1 ? 0.25 : below == 2 ? 0.5 : draws.Unit();
        combSettings.frequency = std::max(s.frequency * factor, 20.0);
    }
    combSettings.gain = 0;
    combSettings.character = draws.Unit();
    comb.SetParameters(combSettings);
}

void Filter_PolymorphComb::ProcessSamples(FilterChannelState& channel, const float* input, float* output,
                                          int count, bool limited) {
    // The comb writes to `output`, and the sections then work on that in place.
    comb.ProcessSamples(channel, input, output, count, limited);
    Filter_Multi::ProcessSamples(channel, output, output, count, limited);
}

}  // namespace RGeneralizedFilter
