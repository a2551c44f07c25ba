#pragma once
#include "core/lock.h"
#include "dsp/envelopes/envelope_computer.h"

/// Envelope that a trigger starts and releases: from stage times, or from two curves that the user draws.
///
/// The settings are plain fields; `Update` makes them heard. Each voice is a `State` of its own that walks
/// along the curve, whose positions are samples.
class RADSR {
public:
    struct State {
        double position = 1e50;   // beyond the end: idle
        double remaining = 1e50;  // samples that it may still hold its sustain level
    };

    RADSR();

    void Update();
    /// (Re)starts a voice; one that still sounds climbs on from its present level.
    void NoteOn(State& state, double start) const;
    /// Lets a voice leave the sustain after `delay` samples.
    void NoteOff(State& state, double delay) const;
    /// The voice's value; then it moves on by `step` samples.
    double Advance(State& state, double step) const;

    void ReadWriteXML(const RXmlContext& xml);
    /// Adds the stages that drawn curves stand in for, or the curves while the stages count. Loading takes
    /// them.
    void StoreUnused(RXmlItem& item);

    // Seconds.
    double delay = 0;
    double attack = 0.01;
    double hold = 0;
    double decay = 0.01;
    double release = 0.05;
    // Levels, 0 to 1.
    double sustain = 0.5;
    double smoothing = 0;
    // Curvatures, -1 to 1.
    double attackShape = 0;
    double decayShape = 0;
    double releaseShape = 0;

    double sampleRate = 44100;

    /// The drawn curves; x is a fraction of the attack or release time.
    bool customShape = false;
    RControlPointList customAttack;
    RControlPointList customRelease;

    RLock* lock = nullptr;  // the owner's, held by `Update`

    /// The whole envelope over samples, for display.
    const RControlPointList& GetCurve() const { return curve; }

private:
    void AssembleStages();
    void AssembleDrawnCurves();
    void ReadWriteStages(const RXmlContext& xml);
    void ReadWriteDrawnCurves(const RXmlContext& xml);

    // Where the stages end, in samples.
    double delayEnd = 0, attackEnd = 0, holdEnd = 0, decayEnd = 0, sustainEnd = 0, releaseEnd = 0;
    RControlPointList curve;
    RControlPointList scaledRelease;  // keeps its memory, as automation moves the times within blocks
    REnvelopeComputer computer;
};
