#pragma once
#include "audiofile/analysis/pitch_detector.h"
#include "dsp/envelopes/adsr.h"
#include "dsp/followers/follower_filters.h"
#include "dsp/followers/level_follower.h"
#include "effect/modulation/modulator_settings.h"
#include "plugin/midi/midi_processor.h"

/// The channels that a modulator listens to.
struct RModulatorInput {
    const float* const* channels;
    int channelCount;
    int count;  // samples
};

// What moves a modulator besides its oscillator. Each gives one value from 0 to 1 for a whole block.

/// The level of the sound, one block late.
class RModulatorFollower {
public:
    RModulatorFollower() { filters.bandEnabled = true; }
    void SetSampleRate(double sampleRate, const RModulatorSettings& settings);
    /// Makes new settings heard. The level goes on from where it is.
    void Configure(const RModulatorSettings& settings);
    double Process(const RModulatorInput& input, const RModulatorSettings& settings);
    void SetDefaults();
    void ReadWriteXML(const RXmlContext& xml, const RModulatorSettings& settings);

    // What is changed here is heard after `Configure`.
    RFollowerParams stored;  // the times are the modulator's parameters
    RControlPointList& GetAttackShape() { return follower.attackShape; }
    RControlPointList& GetReleaseShape() { return follower.releaseShape; }

    RFollowerFilters filters;

private:
    static constexpr int kMostChannels = 8;

    RFollowerParams GetParams(const RModulatorSettings& settings) const;
    void ApplyTimes(const RModulatorSettings& settings);
    void ApplySettings(const RModulatorSettings& settings);
    double Measure(const RModulatorInput& input, const RModulatorSettings& settings);

    RFollowerParams applied;  // to the follower
    RDynamicsProcessorFollower follower;
    RDynamicsProcessorFollower::State state;
    std::array<RFollowerFilters::ChannelState, kMostChannels> channels;
    double level = 0;
};

/// An envelope that notes start, or the level of the sound.
class RModulatorEnvelope {
public:
    void SetSampleRate(double sampleRate);
    /// Counts a note for the next block.
    void ProcessNote(const RMIDINoteEvent& event);
    double Process(const RModulatorInput& input, const RModulatorSettings& settings);

    RADSR adsr;

private:
    void FollowNotes();
    void FollowLevel(const RModulatorInput& input, const RModulatorSettings& settings);

    // Notes arrive between the blocks, also while somebody changes the envelope.
    std::atomic<int> openNotes = 0;
    std::atomic<bool> triggered = false;

    RADSR::State state;
    bool isOpen = false;
    double power = 0;
};

/// A curve through random points that belong to the song's positions, so a passage always sounds the same.
class RModulatorRandom {
public:
    void Reset() { beats = 0; }
    double Process(double songPosition, double seconds, const RModulatorSettings& settings);

private:
    double beats = 0;  // for a song that stands still
};

/// Pulls a pitch in semitones towards the nearest whole one.
class RAutoTune {
public:
    void SetSampleRate(double newSampleRate);
    double Process(double pitch, int count, double newSpeed, double newDepth);

private:
    void UpdateAutoTuneCoefficients();

    double sampleRate = 0;
    double speed = 0.5, depth = 0.5;
    double rampStep = 0, deviationTime = 0;  // a sample; in samples
    int note = -1;                           // -1 for none
    double ramp = 0, deviation = 0;
};

/// The pitch of the sound; the last one stays while there is none.
class RModulatorPitch {
public:
    void SetSampleRate(double sampleRate);
    double Process(const RModulatorInput& input, const RModulatorSettings& settings);

private:
    RPitchDetectorFFT detector;
    RAutoTune autoTune;
    double overlap = -1;
    double value = 0.5;
};
