#pragma once
#include "dsp/envelopes/envelope_computer.h"
#include "dsp/followers/moving_sum.h"

/// The part of a distance that is left after one sample of an exponential approach.
double CoefficientOf(double samples);

/// How a level follower reacts, as the user sets it. Times are in seconds.
struct RFollowerParams {
    enum ReleaseTimeMode { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
    /// Names of attack and release, which mean a different curve for each.
    enum CurveMode { Slowest, Slow, Medium, Fast, Fastest, Extreme, Custom, CustomLogarithmic };

    double sampleRate = 44100;
    double attack = 0.001;
    double release = 0.01;
    double autoReleaseSpeed = 0.1;
    double threshold = 0.3;  // level above which the release time adapts
    double rmsLength = 0;    // 0 follows peaks
    double peakHold = 0;
    bool trueRMS = true;  // else an average that fades
    ReleaseTimeMode releaseTimeMode = Manual;
    CurveMode attackMode = Fast;
    CurveMode releaseMode = Fast;

    /// The sample rate is not stored.
    void ReadWriteXML(const RXmlContext& xml);
};

/// Follows the level of signals: it rises and falls in the manner of its settings. What goes in is power, a
/// mean of squares; what comes out is an amplitude.
class RDynamicsProcessorFollower {
public:
    /// What is known about one signal.
    struct State {
        double level = 0;
        double blockMaximum = 0;  // the highest level in the last block

    private:
        friend RDynamicsProcessorFollower;
        double detected = 0;
        double releaseCoefficient = 0;
        double releaseTime = 0;  // in samples
        int untilRelease = 0;    // samples until the release time adapts again
        RMovingSum window;
    };

    RDynamicsProcessorFollower() { Configure({}); }

    /// After `Configure`: a signal starts from silence. Later changes of settings then allocate nothing.
    void ResetState(State& state) const;
    /// Derives everything from new settings. Each state must then be initialised.
    void Configure(const RFollowerParams& params);
    /// Takes the settings over and keeps the level.
    void InitState(State& state) const;
    /// Turns power into level.
    void Process(State& state, float* buffer, int count) const;

    /// The curves of the custom modes: speed over the distance that is left.
    RControlPointList attackShape = FlatShape(), releaseShape = FlatShape();

private:
    /// The level after one sample.
    using Curve = double (*)(const RDynamicsProcessorFollower& follower, double level, double target,
                             double coefficient);

    static RControlPointList FlatShape();
    void Detect(State& state, float* buffer, int count) const;
    void AdaptRelease(State& state) const;

    RFollowerParams params;
    int windowLength = 0;  // of the moving average; 0 without one
    double averageCoefficient = 0;
    double holdDecay = 0;
    double attackCoefficient = 0, releaseCoefficient = 0;
    Curve attackCurve = nullptr, releaseCurve = nullptr;
    REnvelopeComputer customAttack, customRelease;
};
