#pragma once
#include "host/performance.h"

/// A short phrase of chords, bass and hi-hat, the same two bars again for each passage.
RAudioSampleBuffer MakePhrase(int passages);

/// What the plug-in is good for, one passage after the other.
struct Passage {
    static constexpr double kSeconds = 4;  // two bars

    const char* what;
    std::vector<Move> moves;  // from the passage's begin on
};
const std::vector<Passage>& GetDemonstration();

/// Little columns, high where the sound is bright.
std::string DrawBrightness(const RAudioSampleBuffer& sound, double start, double seconds);
