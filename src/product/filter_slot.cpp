/*
 * Runs one filter over a block in place: distortion, the swept filter, then the output section.
 * For each block FollowSettings turns the parameters into ranges for the current bank, and the
 * control signal moves the filter between their ends. A change of type swaps the two banks and
 * cross-fades them, so the old filter sounds on while the new one starts from silence.
 * SetProcessingFormat has to come before Process, since it makes the buffers and resets the
 * states.
 */
#include "product/filter_slot.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/generalizedfilter/generalized_filter.h"
#include "numeric/vector/sse_buffers.h"
#include "product/glide.h"

using namespace Parameters;
using namespace RGeneralizedFilter;

/// Which of its shapes a polymorph filter takes.
static int SeedOf(const SweepRange& character) {
    return static_cast<int>(Filter_Polymorph::SeedOf(character.Middle()));
}

// The output section keeps references to three of these records, so the table behind the span has
// to outlive the slot.
RFilterSlot::RFilterSlot(Records records)
    : records(records), output({records[FilterSaturation], records[GainOut], records[Clip]}, 6) {
    driver.Setup(6, 0);
}

void RFilterSlot::SetProcessingFormat(int newChannelCount, double newSampleRate, int longestBlock) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    // Left uninitialized, since TrimControl writes each sample before it is read. No block may be
    // longer than this.
    trimmed = std::make_unique_for_overwrite<float[]>(longestBlock);
    isOn = enabled;
    changing.SetProcessingFormat(channelCount, sampleRate, longestBlock);
    output.SetProcessingFormat(channelCount, sampleRate);
    Restart();
}

void RFilterSlot::Restart() {
    for (RPluginParameterInfo& record : records) record.previousValue = record.value;
    for (Bank& bank : banks) {
        // Without a type, FollowSettings takes up the next one in the current bank and starts no
        // fade.
        bank.type = -1;
        for (int c = 0; c < channelCount; c++) bank.states[c].Reset(sampleRate);
    }
    changing.Stop();
    output.Restart();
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
    const bool wasOn = std::exchange(isOn, enabled);
    if (!isOn) return;
    // The states still hold the sound from before the slot was switched off, and glides would
    // start from old values.
    if (!wasOn) Restart();
    Distort(channels, count);
    Sweep(channels, controls, count);
    output.Process(channels, count);
}

void RFilterSlot::Distort(float* const* channels, int count) {
    const double amount = records[Drive].GetSoundingValue();
    if (amount <= 1e-20) return;
    // At full drive the weight goes from 3 at mode 0 to 0 at mode 1; at little drive it stays near
    // 1.
    driver.squareWeight = (2 - 3 * records[DriveMode].GetSoundingValue()) * amount + 1;
    driver.wet = std::min(3 * amount, 1.0);
    driver.dry = 1 - driver.wet;
    const float gain = static_cast<float>(std::pow(10.0, amount));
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
        // On a scale from 0 to 1 `reach` is 0.5, so a setting of 0.4 with a range of 0.5 sweeps
        // from 0.15 to 0.65. A range of -0.5 swaps the ends, and with a range of 1 the lower end
        // stops at 0.
        return std::clamp(value + share * reach, lowest, highest);
    };
    // Building a glide moves `previousValue` on, so a second call in the same block would see no
    // movement.
    const RGlide value(center), share(range);
    SweepRange sweep{.from = end(value.from, -share.from), .to = end(value.from, share.from)};
    sweep.fromStep = (end(value.to, -share.to) - sweep.from) / count;
    sweep.toStep = (end(value.to, share.to) - sweep.to) / count;
    return sweep;
}

void RFilterSlot::SkipGlide(OfFilter setting) {
    for (RPluginParameterInfo& record : records.subspan(setting, 2))
        record.previousValue = record.GetSoundingValue();
}

void RFilterSlot::FollowSettings(int count) {
    const int type = records[Type].GetIndex();
    const FilterTypeUses uses = UsesOf(type);
    SweepRange shape;
    if (uses.steadyCharacter) {
        SkipGlide(Character);
        shape = TakeSweep(Character, count);
    }

    Bank* bank = &banks[current];
    // Combs differ only in where they read their line, so the next one goes on with it.
    if (bank->type >= 0 && uses.isComb && UsesOf(bank->type).isComb) bank->type = type;
    // Seeds matter only while the type is the same: another shape of a polymorph filter counts as
    // another filter.
    const bool isOther =
        type != bank->type || (uses.steadyCharacter && SeedOf(shape) != SeedOf(bank->character));
    // During a fade both banks are in use, so a further change waits and is found again in a later
    // block.
    if (isOther && !changing.IsRunning()) {
        // What one type remembers of the sound can be a burst in another one. So each starts from silence.
        if (bank->type >= 0) {
            current = 1 - current;
            bank = &banks[current];
            for (int c = 0; c < channelCount; c++) bank->states[c].Reset(sampleRate);
            changing.Start();
        }
        bank->type = type;
        bank->character = shape;
        // The new filter starts at its settled values instead of gliding there from older ones.
        for (OfFilter setting : {Frequency, Resonance, FilterGain, Character}) SkipGlide(setting);
    }
    // So can its settings. A type that waits for the end of a fade leaves the one before alone.
    if (type != bank->type) return;
    bank->frequency = TakeSweep(Frequency, count);
    bank->resonance = uses.resonance ? TakeSweep(Resonance, count) : SweepRange();
    bank->gain = uses.gain ? TakeSweep(FilterGain, count) : SweepRange();
    if (uses.character && !uses.steadyCharacter) bank->character = TakeSweep(Character, count);
}

void RFilterSlot::Sweep(float* const* channels, std::span<float* const> controls, int count) {
    FollowSettings(count);
    const bool isChanging = changing.IsRunning();
    // Both filters need the same input, so the copy is taken before the current one fades in and
    // overwrites it.
    float* const* const versions[] = {channels, isChanging ? changing.Copy(channels, count) : nullptr};
    if (isChanging) changing.FadeIn(channels, count);
    Bank* const running[] = {&banks[current], &banks[1 - current]};

    FilterBlockJob job;
    // Index 0 gives 16 and index 4 gives 1: each step of quality halves the interval.
    job.interval = 16 >> records[Quality].GetIndex();
    job.sampleRate = sampleRate;
    job.length = count;
    const int groups = static_cast<int>(controls.size());
    // One signal for two channels makes one job of two; two signals make two jobs of one. So
    // `first` can index signals and channels alike.
    job.channels = channelCount / groups;
    for (int first = 0; first < groups; first++) {
        job.control = TrimControl(controls[first], count);
        for (int version = 0; version <= isChanging; version++) {
            Bank& bank = *running[version];
            job.type = bank.type;
            job.frequency = bank.frequency;
            job.resonance = bank.resonance;
            job.gain = bank.gain;
            job.character = bank.character;
            job.input = job.output = versions[version] + first;
            job.channelStates = &bank.states[first];
            job.filter = &bank.filters[first];
            ProcessBlock(job);
        }
    }
    // The fading bank's ranges already reached their end in an earlier block, so only the current
    // bank moves on.
    Bank& bank = banks[current];
    for (SweepRange* range : {&bank.frequency, &bank.resonance, &bank.gain, &bank.character})
        *range = {.from = range->from + range->fromStep * count, .to = range->to + range->toStep * count};
    if (isChanging) changing.Mix(channels, count);
}

const float* RFilterSlot::TrimControl(const float* control, int count) {
    const float lowest = static_cast<float>(records[Trim].GetSoundingValue());
    if (lowest <= 1e-20) return control;
    // A trim of 0.25 scales by 4/3: 0.1 is clipped to 0, 0.625 becomes 0.5 and 1 stays 1.
    const float scale = lowest < 1 ? 1 / (1 - lowest) : 0;  // a division by zero may end the host
    for (int i = 0; i < count; i++) trimmed[i] = (control[i] - lowest) * scale;
    SseClip(trimmed.get(), count, 0, 1);
    return trimmed.get();
}
