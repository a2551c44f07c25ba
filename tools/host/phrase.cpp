/*
 * Synthesises a stereo phrase of two bars with chords, a bass and a hi-hat, and repeats it as
 * often as asked. MakePhrase lays out the bars and has AddNote and AddHiHat add their sounds to
 * what the buffer already holds; the repeats are plain copies of the first passage.
 */
#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "host/demonstration.h"

namespace {

// An eighth is 12000 frames, which makes 120 beats a minute and 96000 frames a bar.
constexpr int kRate = 48000, kEighth = kRate / 4, kEighthsPerBar = 8;

/// One period of a sawtooth without anything above the hearing.
std::vector<float> MakeSaw(double frequency) {
    std::vector<float> period(2048);
    // At 440 Hz the sum ends with harmonic 40, which is 17600 Hz.
    for (int harmonic = 1; harmonic * frequency < 18000; harmonic++)
        for (size_t i = 0; i < period.size(); i++)
            period[i] +=
                static_cast<float>(std::sin(2 * std::numbers::pi * harmonic * i / period.size()) / harmonic);
    return period;
}

/// A plucked note, a little apart on both sides.
void AddNote(RAudioSampleBuffer& sound, int start, int length, int pitch, double loudness) {
    const double frequency = 440 * std::exp2((pitch - 69) / 12.0);
    const std::vector<float> saw = MakeSaw(frequency);
    for (int c = 0; c < 2; c++) {
        // Table entries per frame: pitch 57 is 220 Hz, so the first channel moves on by about
        // 9.37.
        const double step = frequency * (c ? 1.002 : 0.998) / kRate * saw.size();
        for (int i = 0; i < length; i++) {
            // Rises over 100 frames and falls over the last 1000, so that neither end clicks.
            const double fade =
                std::min({1.0, i / 100.0, (length - i) / 1000.0}) * std::exp(-2.0 * i / length);
            sound.Channel(c)[start + i] +=
                static_cast<float>(loudness * fade * saw[static_cast<size_t>(i * step) % saw.size()]);
        }
    }
}

void AddHiHat(RAudioSampleBuffer& sound, int start) {
    // Starts from the same seed in each call, so all strokes sound alike.
    std::minstd_rand random;
    std::uniform_real_distribution<float> noise(-0.08f, 0.08f);
    for (int i = 0; i < kEighth; i++)
        for (int c = 0; c < 2; c++) sound.Channel(c)[start + i] += noise(random) * std::exp(-i / 1500.0f);
}

}  // namespace

RAudioSampleBuffer MakePhrase(int passages) {
    constexpr struct { int bass, chord[4]; } bars[] = {{33, {57, 60, 64, 67}}, {29, {57, 60, 64, 65}}};
    // Counted in eighths; together they fill the bar of eight.
    constexpr struct { int start, length; } strokes[] = {{0, 3}, {3, 3}, {6, 2}};

    RAudioSampleBuffer sound;
    const int barLength = kEighth * kEighthsPerBar;
    // Needs at least one passage, since the first is written in any case.
    sound.Resize(2, barLength * 2 * passages);
    sound.sampleRate = kRate;
    for (int bar = 0; bar < 2; bar++) {
        const int start = bar * barLength;
        for (const auto& stroke : strokes)
            for (int pitch : bars[bar].chord)
                AddNote(sound, start + stroke.start * kEighth, stroke.length * kEighth, pitch, 0.055);
        for (int eighth = 0; eighth < kEighthsPerBar; eighth++) {
            AddNote(sound, start + eighth * kEighth, kEighth, bars[bar].bass, 0.1);
            if (eighth % 2) AddHiHat(sound, start + eighth * kEighth);
        }
    }
    for (int c = 0; c < 2; c++)
        for (int passage = 1; passage < passages; passage++)
            std::copy_n(sound.Channel(c), 2 * barLength, sound.Channel(c) + passage * 2 * barLength);
    return sound;
}
