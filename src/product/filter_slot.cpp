#include "product/filter_slot.h"

#include <algorithm>
#include <cmath>

#include "dsp/generalizedfilter/generalized_filter.h"
#include "numeric/vector/sse_buffers.h"

using namespace Parameters;
using namespace RGeneralizedFilter;

RFilterSlot::RFilterSlot(Records records)
    : records(records), output({records[FilterSaturation], records[GainOut], records[Clip]}, 6) {
    driver.Setup(6, 0);
}

void RFilterSlot::SetProcessingFormat(int newChannelCount, double newSampleRate, int longestBlock) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    trimmed.resize(longestBlock);
    for (int c = 0; c < channelCount; c++) states[c].Reset(sampleRate);
    output.SetProcessingFormat(channelCount, sampleRate);
}

bool RFilterSlot::UpdateUses() {
    const FilterTypeUses uses = UsesOf(records[Type].GetIndex());
    bool changed = false;
    const auto mark = [&](OfFilter parameter, bool isUsed) {
        changed |= records[parameter].enabled != isUsed;
        records[parameter].enabled = isUsed;
    };
    mark(Resonance, uses.resonance);
    mark(ResonanceRange, uses.resonance);
    mark(FilterGain, uses.gain);
    mark(FilterGainRange, uses.gain);
    mark(Character, uses.character);
    mark(CharacterRange, uses.character && !uses.steadyCharacter);
    return changed;
}

void RFilterSlot::Process(float* const* channels, std::span<float* const> controls, int count) {
    Distort(channels, count);
    Sweep(channels, controls, count);
    output.Process(channels, count);
}

void RFilterSlot::Distort(float* const* channels, int count) {
    const double drive = records[Drive].GetSoundingValue(), mode = records[DriveMode].GetSoundingValue();
    if (drive <= 1e-20) return;
    driver.squareWeight = (2 - 3 * mode) * drive + 1;
    driver.wet = std::min(3 * drive, 1.0);
    driver.dry = 1 - driver.wet;
    const float gain = static_cast<float>(std::pow(10.0, drive));
    for (int c = 0; c < channelCount; c++) {
        SseScale(channels[c], count, gain);
        driver.ProcessBlock(channels[c], channels[c], count);
        SseClip(channels[c], count, -1, 1);
    }
}

SweepRange RFilterSlot::TakeSweep(OfFilter setting, int count) {
    RPluginParameterInfo &center = records[setting], &range = records[setting + 1];
    const double lowest = center.minimum, highest = center.maximum, reach = (highest - lowest) / 2;
    // A control signal in its middle leaves the setting as it is.
    const auto end = [&](double value, double share) {
        return std::clamp(value + share * reach, lowest, highest);
    };
    const double value = center.value, share = range.value;
    const double startValue = center.previousValue, startShare = range.previousValue;
    center.previousValue = value;
    range.previousValue = share;

    SweepRange sweep{.from = end(startValue, -startShare), .to = end(startValue, startShare)};
    sweep.fromStep = (end(value, -share) - sweep.from) / count;
    sweep.toStep = (end(value, share) - sweep.to) / count;
    return sweep;
}

void RFilterSlot::Sweep(float* const* channels, std::span<float* const> controls, int count) {
    FilterBlockJob job;
    job.type = records[Type].GetIndex();
    job.interval = 16 >> records[Quality].GetIndex();
    job.sampleRate = sampleRate;
    job.length = count;
    // What a type does not use keeps its previous value, and glides when another type needs it.
    const FilterTypeUses uses = UsesOf(job.type);
    job.frequency = TakeSweep(Frequency, count);
    if (uses.resonance) job.resonance = TakeSweep(Resonance, count);
    if (uses.gain) job.gain = TakeSweep(FilterGain, count);
    if (uses.character) job.character = TakeSweep(Character, count);

    const int groups = static_cast<int>(controls.size());
    job.channels = channelCount / groups;
    for (int first = 0; first < groups; first++) {
        job.input = job.output = channels + first;
        job.channelStates = &states[first];
        job.filter = &filters[first];
        job.control = TrimControl(controls[first], count);
        ProcessBlock(job);
    }
}

const float* RFilterSlot::TrimControl(const float* control, int count) {
    const float lowest = static_cast<float>(records[Trim].GetSoundingValue());
    if (lowest <= 1e-20f) return control;
    const float scale = 1 / (1 - lowest);
    for (int i = 0; i < count; i++) trimmed[i] = (control[i] - lowest) * scale;
    SseClip(trimmed.data(), count, 0, 1);
    return trimmed.data();
}
