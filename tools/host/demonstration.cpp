/*
 * Supplies a demonstration of seven passages and a way to draw how bright a sound is. The passages
 * mix parameter settings, pieces of saved state and MIDI messages. They are meant to run in order
 * on one plug-in instance: a passage names mainly what changes, so moving or dropping one also
 * alters those after it.
 */
#include "host/demonstration.h"

#include <algorithm>
#include <cmath>

namespace {

/// The filter plays flat, and other things move it.
constexpr char kModulators[] = R"(<state>
  <LFOs>
    <LFO0 Enabled="1">
      <Parameter ParameterName="Filter 1 - Frequency" Value="0.3" MaxValue="0.75" FullRange="4"/>
      <Sync Enabled="1" Length="1" Phase="0.75"/>
    </LFO0>
    <LFO1 Enabled="1" Mode="Envelope">
      <Parameter ParameterName="Filter 1 - Resonance" Value="0.1" MaxValue="0.8" FullRange="4"/>
      <Envelope FollowerMode="Logarithmic" LevelMin="-30" LevelMax="-12" Release="0.2" Project="0"/>
    </LFO1>
  </LFOs>
</state>)";
constexpr char kNotes[] = R"(<state NoteControllersEnabled="1">
  <LFOs/>
  <NoteControllers>
    <NoteController0 Enabled="1" ParameterName="Filter 1 - Frequency" Mode="Logarithmic"/>
  </NoteControllers>
</state>)";
constexpr char kKnob[] = R"(<state ControllersEnabled="1">
  <NoteControllers/>
  <MultiParameters>
    <MultiParameter0 Name="Open up">
      <Parameter ParameterName="Filter 1 - Frequency" Value="0.2" MaxValue="0.9" FullRange="4"/>
      <Parameter ParameterName="Filter 1 - Resonance" Value="0.8" MaxValue="0.2" FullRange="4"/>
      <Parameter ParameterName="Saturation" Value="0" MaxValue="0.5" FullRange="4"/>
    </MultiParameter0>
  </MultiParameters>
  <Controllers>
    <Controller0 Enabled="1" ParameterName="MultiParameter 1" MaxValue="1" FullRange="4" Controller="1"/>
  </Controllers>
</state>)";

std::vector<Move> PlayNotes() {
    std::vector<Move> moves{{.seconds = 0, .settings = {{"Filter 1 - Resonance", "60%"}}, .state = kNotes}};
    // MIDI note numbers, in pairs two octaves apart (57 and 81, 69 and 93), so the filter makes
    // wide leaps.
    constexpr uint8_t melody[] = {57, 81, 69, 93, 62, 86, 74, 98};
    // Eight notes half a second apart fill the four seconds of a passage. 0x90 is a note-on on the
    // first channel, 100 its velocity.
    for (int i = 0; i < 8; i++) moves.push_back({.seconds = i * 0.5, .midi = {{0, {0x90, melody[i], 100}}}});
    return moves;
}

std::vector<Move> TurnWheel() {
    std::vector<Move> moves{{.seconds = 0, .state = kKnob}};
    // Sends the wheel's full range, 0 to 127, in steps of 1/32 s, so the last value comes at 3.97
    // s, just before the passage ends. 0xB0 is a control change on the first channel.
    for (int i = 0; i < 128; i++)
        moves.push_back({.seconds = i / 32.0, .midi = {{0, {0xB0, 1, static_cast<uint8_t>(i)}}}});
    return moves;
}

}  // namespace

const std::vector<Passage>& GetDemonstration() {
    // Built at the first call and kept until the program ends, so callers may hold the reference.
    // The first passage is fully dry and gives the ear something to compare with; the second has
    // to bring the effect back to 100%.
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
        {"a modulator sweeps with the song, another follows the level",
         {{0,
           {{"Filter 1 - Type", "LP 24"}, {"Follower - Follower", "Off"}, {"Follower - Depth", "0%"}},
           kModulators}}},
        {"notes tune it", PlayNotes()},
        {"the modulation wheel turns a knob that moves three parameters", TurnWheel()},
    };
    return passages;
}

// For each of 32 columns, compares the energy of the sample-to-sample differences with the energy
// of the samples. For a sine well below the sample rate the root of that ratio is about 2 pi f /
// rate, which solves for f. Only the first channel is read.
std::string DrawBrightness(const RAudioSampleBuffer& sound, double start, double seconds) {
    constexpr int kColumns = 32;
    constexpr const char* kHeights[] = {" ", "▁", "▂", "▃", "▄", "▅", "▆", "▇", "█"};
    std::string drawing;
    for (int column = 0; column < kColumns; column++) {
        // Neighbouring columns compute their common border with the same formula, so no sample is
        // skipped or counted twice. Four seconds at 48 kHz give 6000 samples a column.
        const auto at = [&](int c) {
            return static_cast<int>((start + seconds * c / kColumns) * sound.sampleRate);
        };
        // The tiny start value keeps silence from dividing by zero; its frequency becomes 0 and
        // its column blank.
        double power = 1e-9, slope = 0;
        // Begins at 1 at the earliest, because each step reads the sample before.
        for (int i = std::max(at(column), 1); i < std::min(at(column + 1), sound.Length()); i++) {
            const double now = sound.Channel(0)[i], before = sound.Channel(0)[i - 1];
            power += now * now;
            slope += (now - before) * (now - before);
        }
        // The frequency of a sine as steep as the sound, from 100 Hz to 6 kHz.
        const double frequency = std::sqrt(slope / power) * sound.sampleRate / 6.283;
        // A logarithmic scale: 100 Hz gives 0, about 775 Hz gives 4 and 6 kHz gives 8. What lies
        // outside is clamped below.
        const double height = std::log2(std::max(frequency, 1.0) / 100) / std::log2(60) * 8;
        drawing += kHeights[std::clamp(static_cast<int>(std::lround(height)), 0, 8)];
    }
    return drawing;
}
