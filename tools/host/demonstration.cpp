#include "host/demonstration.h"

#include <algorithm>
#include <cmath>

const std::vector<Passage>& GetDemonstration() {
    static const std::vector<Passage> passages = {
        {"as they were played", {{0, {{"Dry/wet", "0%"}}}}},
        {"a low-pass filter swings with the beat",
         {{0,
           {{"Dry/wet", "100%"},
            {"Filter 1 - Type", "LP 24"},
            {"Filter 1 - Frequency", "250 Hz"},
            {"Filter 1 - Frequency range", "50%"},
            {"Synchronization - Synchronization", "On"},
            {"Synchronization - Length", "1 / 2"}}}}},
        {"every stroke opens it by itself",
         {{0,
           {{"Filter 1 - Frequency", "150 Hz"},
            {"Filter 1 - Frequency range", "80%"},
            {"Follower - Follower", "On"},
            {"Follower - Depth", "100%"},
            {"Follower - Release", "100 ms"},
            {"Follower - Max level", "-14 dB"}}}}},
        {"it sings A, E, I, O",
         {{0,
           {{"Filter 1 - Frequency", "800 Hz"},
            {"Filter 1 - Frequency range", "0%"},
            {"Filter 1 - Type", "Formant A"}}},
          {1, {{"Filter 1 - Type", "Formant E"}}},
          {2, {{"Filter 1 - Type", "Formant I"}}},
          {3, {{"Filter 1 - Type", "Formant O"}}}}},
    };
    return passages;
}

std::string DrawBrightness(const RAudioSampleBuffer& sound, double start, double seconds) {
    constexpr int kColumns = 32;
    constexpr const char* kHeights[] = {" ", "▁", "▂", "▃", "▄", "▅", "▆", "▇", "█"};
    std::string drawing;
    for (int column = 0; column < kColumns; column++) {
        const auto at = [&](int c) {
            return static_cast<int>((start + seconds * c / kColumns) * sound.sampleRate);
        };
        double power = 1e-9, slope = 0;
        for (int i = std::max(at(column), 1); i < std::min(at(column + 1), sound.Length()); i++) {
            const double now = sound.Channel(0)[i], before = sound.Channel(0)[i - 1];
            power += now * now;
            slope += (now - before) * (now - before);
        }
        // The frequency of a sine as steep as the sound, from 100 Hz to 6 kHz.
        const double frequency = std::sqrt(slope / power) * sound.sampleRate / 6.283;
        const double height = std::log2(std::max(frequency, 1.0) / 100) / std::log2(60) * 8;
        drawing += kHeights[std::clamp(static_cast<int>(std::lround(height)), 0, 8)];
    }
    return drawing;
}
