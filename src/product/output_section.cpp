#include "product/output_section.h"

#include <cmath>

#include "dsp/levels/block_gain.h"
#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"
#include "product/glide.h"

void ROutputSection::SetProcessingFormat(int newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    highPass.SetButterworthHighPass(20, sampleRate, kSections);
    Restart();
}

void ROutputSection::Process(float* const* channels, int count) {
    if (const double amount = records.saturation.GetSoundingValue(); amount > 1e-20) {
        saturator.squareWeight = amount + 0.2;
        saturator.wet = amount;
        saturator.dry = 1 - amount;
        for (int c = 0; c < channelCount; c++) saturator.ProcessBlock(channels[c], channels[c], count);
    }
    // Far beyond all sound. Saturation squares what comes in, and one infinite sample would stay in the
    // high-pass for good.
    constexpr float kLimit = 1e6f;
    for (int c = 0; c < channelCount; c++) SseClip(channels[c], count, -kLimit, kLimit);
    for (int c = 0; c < channelCount; c += 2)
        RunHighPass(memories[c / 2], channels[c], c + 1 < channelCount ? channels[c + 1] : channels[c],
                    count);
    // It also takes out what keeps silence from denormal numbers, with which a filter behind it would
    // compute. Its memory tells silence from sound, which stays as it is to the bit.
    constexpr double kSilence = 1e-20;
    for (int c = 0; c < channelCount; c++) {
        const auto& [s, t] = memories[c / 2].back();
        if (std::abs(s[c % 2]) < kSilence && std::abs(t[c % 2]) < kSilence)
            VecAddCInPlace_F32(RAudioFilters::kDenormalGuard, channels[c], count);
    }

    const RGlide gain(records.gain);
    ApplyGain(ComputeParameterGainRamp(GainScale::Decibels, gain.to, gain.from, count), channels, channels,
              channelCount, count);
    if (records.clipping.IsOn())
        for (int c = 0; c < channelCount; c++) SseClip(channels[c], count, -1, 1);
}

void ROutputSection::RunHighPass(Memory& memory, float* first, float* second, int count) const {
    // Written so that a sample waits as little as possible for the one before: with a memory of (s, t), the
    // output is b0 x + s, and s becomes a x + t + c1 s.
    struct Section {
        Pair b0, a, b, c1, c2, s, t;
    };
    const auto load = [&](int k) {
        const RAudioFilters::Filter& f = highPass.sections[k];
        const Pair all{1, 1};
        return Section{all * f.b0,
                       all * (f.b1 + f.c1 * f.b0),
                       all * (f.b2 + f.c2 * f.b0),
                       all * f.c1,
                       all * f.c2,
                       memory[k][0],
                       memory[k][1]};
    };
    const auto step = [](Section& k, Pair x) {
        const Pair y = k.b0 * x + k.s, t = k.b * x + k.c2 * k.s;
        k.s = (k.a * x + k.t) + k.c1 * k.s;
        k.t = t;
        return y;
    };
    Section sharp = load(0), flat = load(1);
    for (int i = 0; i < count; i++) {
        const Pair x = Pair{first[i], second[i]} + RAudioFilters::kDenormalGuard;
        const Pair y = step(flat, step(sharp, x));
        first[i] = static_cast<float>(y[0]);
        second[i] = static_cast<float>(y[1]);
    }
    memory = {{{sharp.s, sharp.t}, {flat.s, flat.t}}};
}
