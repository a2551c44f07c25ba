/*
 * Works out the filter settings at each update point from the control signal and the ranges of a
 * block. The constructor finds out what moves and computes the resting values; Get then overrides
 * only the moving ones. Fixed ranges are mapped in batches in float, while ranges that themselves
 * change during the block are stepped to the position and evaluated one point at a time. Get has
 * to be called with rising positions, one interval apart.
 */
#include "dsp/generalizedfilter/sweeps.h"

#include <algorithm>
#include <cmath>

#include "numeric/vmath/vmath.h"

namespace RGeneralizedFilter {

template <class Number>
static Number FourthPower(Number x) {
    x *= x;
    return x * x;
}

static double ValueAt(const SweepRange& range, double control) {
    return range.from + (range.to - range.from) * control;
}

Sweeps::Sweeps(const FilterBlockJob& job) : job(job) {
    const FilterTypeUses uses = UsesOf(job.type);
    frequency.range = job.frequency;
    resonance.range = job.resonance;
    gain.range = job.gain;
    character.range = job.character;
    if (uses.steadyCharacter) {
        // With both ends at the middle and no steps, the character rests for the whole block.
        const double mean = job.character.Middle();
        character.range = {mean, 0, mean, 0};
    }
    rangesMove = false;
    for (auto [sweep, used] : {std::pair(&frequency, true), std::pair(&resonance, uses.resonance),
                               std::pair(&gain, uses.gain), std::pair(&character, uses.character)}) {
        const SweepRange& range = sweep->range;
        rangesMove |= range.IsMoving();
        sweep->moves = used && (range.IsMoving() || range.from != range.to);
    }
    resting.sampleRate = job.sampleRate;
    // The frequency range holds powers of ten: 3 stands for 1000 Hz.
    resting.frequency = std::pow(10.0, frequency.range.from);
    resting.q = (job.qMax - job.qMin) * FourthPower(resonance.range.from) + job.qMin;
    resting.gain = gain.range.from;
    resting.character = character.range.from;
}

/// Beyond its ends a sweep could reach what no filter can do.
float Sweeps::ControlAt(int position) const {
    const float control = job.control[position];
    // The comparison also turns NaN into 0.
    return control > 0 ? std::min(control, 1.0f) : 0;
}

// Adds the steps sample by sample from `reached` on, so it cannot go back to an earlier position.
void Sweeps::StepRanges(int position) {
    for (Sweep* sweep : {&frequency, &resonance, &gain, &character}) {
        SweepRange& range = sweep->range;
        if (!range.IsMoving()) continue;
        for (int i = reached; i < position; i++) range.from += range.fromStep, range.to += range.toStep;
    }
    reached = position;
}

void Sweeps::FillBatch(int position) {
    float controls[kBatch];
    int count = 0;
    // Near the end of the block the batch stays partly filled; Get does not reach the unset
    // values, as its positions end there too.
    for (; count < kBatch && position < job.length; position += job.interval)
        controls[count++] = ControlAt(position);
    auto map = [&](Sweep& sweep, auto shape) {
        if (!sweep.moves) return;
        const float scale = float(sweep.range.to - sweep.range.from), offset = float(sweep.range.from);
        for (int i = 0; i < count; i++) sweep.values[i] = shape(controls[i] * scale + offset);
    };
    auto same = [](float value) { return value; };
    map(gain, same);
    map(character, same);
    const float qScale = float(job.qMax - job.qMin), qOffset = float(job.qMin);
    map(resonance, [=](float r) { return FourthPower(r) * qScale + qOffset; });
    // 10^p is e^(p * ln 10): a power of 3 becomes 6.9078, and the exponential below makes about
    // 1000 of it.
    map(frequency, [](float power) { return power * 2.3025851f; });
    if (frequency.moves) VecExpA_F32(frequency.values, frequency.values, count);
    next = 0;
}

void Sweeps::Get(int position, FilterSettings& settings) {
    settings = resting;
    if (rangesMove) {
        StepRanges(position);
        const double control = ControlAt(position);
        if (frequency.moves) settings.frequency = std::pow(10.0, ValueAt(frequency.range, control));
        if (resonance.moves)
            settings.q = job.qMin + (job.qMax - job.qMin) * FourthPower(ValueAt(resonance.range, control));
        if (gain.moves) settings.gain = ValueAt(gain.range, control);
        if (character.moves) settings.character = ValueAt(character.range, control);
        return;
    }
    if (!AnyMoves()) return;
    // `next` starts at kBatch, so the first call fills a batch from its own position, which need
    // not be 0.
    if (next == kBatch) FillBatch(position);
    if (frequency.moves) settings.frequency = frequency.values[next];
    if (resonance.moves) settings.q = resonance.values[next];
    if (gain.moves) settings.gain = gain.values[next];
    if (character.moves) settings.character = character.values[next];
    next++;
}

}  // namespace RGeneralizedFilter
