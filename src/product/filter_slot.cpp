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
    trimmed = std::make_unique_for_overwrite<float[]>(longestBlock);
    isOn = enabled;
    switching.SetProcessingFormat(channelCount, sampleRate, longestBlock);
    changing.SetProcessingFormat(channelCount, sampleRate, longestBlock);
    for (Bank& bank : banks) bank.type = -1;
    output.SetProcessingFormat(channelCount, sampleRate, longestBlock);
    Restart();
}

void RFilterSlot::Restart() {
    for (RPluginParameterInfo& record : records) record.previousValue = record.value;
    for (Bank& bank : banks)
        for (int c = 0; c < channelCount; c++) bank.states[c].Reset(sampleRate);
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
    if (isOn != enabled && !switching.IsRunning()) {
        isOn = !isOn;
        if (isOn) Restart();
        switching.Start();
    }
    if (!isOn && !switching.IsRunning()) return;

    if (switching.IsRunning()) switching.Copy(channels, count);
    if (isOn) switching.FadeIn(channels, count);
    Distort(channels, count);
    Sweep(channels, controls, count);
    output.Process(channels, count);
    if (switching.IsRunning()) switching.Mix(channels, count, !isOn);
}

void RFilterSlot::Distort(float* const* channels, int count) {
    const RGlide drive(records[Drive]), mode(records[DriveMode]);
    if (std::max(drive.from, drive.to) <= 1e-20) return;
    const bool moves = drive.from != drive.to || mode.from != mode.to;
    InPieces(moves, count, [&](double share, int start, int length) {
        const double amount = drive.At(share);
        driver.squareWeight = (2 - 3 * mode.At(share)) * amount + 1;
        driver.wet = std::min(3 * amount, 1.0);
        driver.dry = 1 - driver.wet;
        const float gain = static_cast<float>(std::pow(10.0, amount));
        for (int c = 0; c < channelCount; c++) {
            float* sound = channels[c] + start;
            SseScale(sound, length, gain);
            driver.ProcessBlock(sound, sound, length);
            SseClip(sound, length, -1, 1);
        }
    });
}

SweepRange RFilterSlot::TakeSweep(OfFilter setting, int count) {
    RPluginParameterInfo &center = records[setting], &range = records[setting + 1];
    const double lowest = center.minimum, highest = center.maximum, reach = (highest - lowest) / 2;
    // A control signal in its middle leaves the setting as it is.
    const auto end = [&](double value, double share) {
        return std::clamp(value + share * reach, lowest, highest);
    };
    const RGlide value(center), share(range);
    SweepRange sweep{.from = end(value.from, -share.from), .to = end(value.from, share.from)};
    sweep.fromStep = (end(value.to, -share.to) - sweep.from) / count;
    sweep.toStep = (end(value.to, share.to) - sweep.to) / count;
    return sweep;
}

void RFilterSlot::ChangeType(int count) {
    if (changing.IsRunning()) return;
    const int type = records[Type].GetIndex(), oldType = banks[current].type;
    SweepRange character;
    if (UsesOf(type).steadyCharacter) {
        for (OfFilter setting : {Character, CharacterRange})
            records[setting].previousValue = records[setting].GetSoundingValue();
        character = TakeSweep(Character, count);
    }
    const SweepRange& old = banks[current].character;
    if (type == oldType && character.from == old.from && character.to == old.to) return;
    // What one type remembers of the sound can be a burst in another one. So each starts from silence.
    if (oldType >= 0) {
        current = 1 - current;
        for (int c = 0; c < channelCount; c++) banks[current].states[c].Reset(sampleRate);
        changing.Start();
    }
    banks[current].type = type;
    banks[current].character = character;
}

void RFilterSlot::Sweep(float* const* channels, std::span<float* const> controls, int count) {
    ChangeType(count);
    const bool isChanging = changing.IsRunning();
    float* const* const versions[] = {channels, isChanging ? changing.Copy(channels, count) : nullptr};
    if (isChanging) changing.FadeIn(channels, count);
    Bank* const running[] = {&banks[current], &banks[1 - current]};

    FilterBlockJob job;
    job.interval = 16 >> records[Quality].GetIndex();
    job.sampleRate = sampleRate;
    job.length = count;
    // What no type uses keeps its previous value, and glides when another type needs it.
    const auto isUsed = [&](bool FilterTypeUses::*setting) {
        return UsesOf(running[0]->type).*setting || (isChanging && UsesOf(running[1]->type).*setting);
    };
    job.frequency = TakeSweep(Frequency, count);
    if (isUsed(&FilterTypeUses::resonance)) job.resonance = TakeSweep(Resonance, count);
    if (isUsed(&FilterTypeUses::gain)) job.gain = TakeSweep(FilterGain, count);
    SweepRange character;
    if (isUsed(&FilterTypeUses::character)) character = TakeSweep(Character, count);

    const RGlide trim(records[Trim]);
    const int groups = static_cast<int>(controls.size());
    job.channels = channelCount / groups;
    for (int first = 0; first < groups; first++) {
        job.control = TrimControl(controls[first], trim, count);
        for (int version = 0; version <= isChanging; version++) {
            Bank& bank = *running[version];
            job.type = bank.type;
            job.character = UsesOf(bank.type).steadyCharacter ? bank.character : character;
            job.input = job.output = versions[version] + first;
            job.channelStates = &bank.states[first];
            job.filter = &bank.filters[first];
            ProcessBlock(job);
        }
    }
    if (isChanging) changing.Mix(channels, count, false);
}

const float* RFilterSlot::TrimControl(const float* control, const RGlide& trim, int count) {
    if (std::max(trim.from, trim.to) <= 1e-20) return control;
    InPieces(trim.from != trim.to, count, [&](double share, int start, int length) {
        const float lowest = static_cast<float>(trim.At(share));
        const float scale = lowest < 1 ? 1 / (1 - lowest) : 0;  // a division by zero may end the host
        for (int i = start; i < start + length; i++) trimmed[i] = (control[i] - lowest) * scale;
    });
    SseClip(trimmed.get(), count, 0, 1);
    return trimmed.get();
}
