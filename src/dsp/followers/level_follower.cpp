/*
 * Turns buffers of signal power into a smoothed level, in place. Configure derives the
 * coefficients and picks an attack and a release curve; ResetState then prepares a State, which
 * holds what one signal needs between buffers. Process first calls Detect for averaging, peak hold
 * and the square root, then moves the level towards each result with one of the curves. Outside
 * manual mode AdaptRelease renews the release coefficient every 16 samples.
 */
#include "dsp/followers/level_follower.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"
#include "numeric/vmath/vmath.h"
#include "values/identifiers.h"

namespace {

constexpr double kLongestWindow = 0.1, kLongestTime = 100;  // seconds
constexpr double kShortestAttack = 0.001;                   // as far as the release time follows it
constexpr int kReleaseStep = 16;                            // samples between two adaptations

/// Between two levels on a logarithmic scale.
double MixLogarithmic(double level, double target, double weight) {
    // Both levels must be above 0. Halfway from 0.01 to 1 is 0.1.
    return std::exp(std::log(level) * (1 - weight) + std::log(target) * weight);
}

double Linear(double level, double target, double c) {
    // Here and in the three curves below, c is the part of the distance that is left after one
    // sample, each on its own scale: 0 jumps to the target and 1 stays.
    return (level - target) * c + target;
}

double Logarithmic(double level, double target, double c) {
    return std::exp(std::log(target) * (1 - c) + std::log(level) * c);
}

double Squared(double level, double target, double c) {
    const double power = target * target;
    return std::sqrt((level * level - power) * c + power);
}

double SquareRoot(double level, double target, double c) {
    // Smooths the root, so a step from 1 towards 0 with c = 0.25 gives 0.0625, where Squared gives
    // 0.5.
    const double root = std::sqrt(target), next = (std::sqrt(level) - root) * c + root;
    return next * next;
}

/// Faster for a longer way.
double Adaptive(double level, double target, double c) {
    // The cap keeps a long way from overshooting the target. A distance of 1 takes 1.9 times the
    // plain weight 1 - c, a tiny one 0.9 times.
    return MixLogarithmic(level, target, std::min((std::abs(target - level) + 0.9) * (1 - c), 1.0));
}

double RiseFast(double level, double target, double c) {
    return MixLogarithmic(level, target, std::min(((target - level) * 4 + 0.9) * (1 - c), 1.0));
}

double FallSteep(double level, double target, double c) {
    // The floor of 0.9 holds up to a distance of about 0.095. A fall by 1 gives 2.8, which squared
    // is 7.84 times the plain weight.
    const double speed = std::max((level - target) * 2.1 + 0.7, 0.9);
    return MixLogarithmic(level, target, std::min(speed * speed * (1 - c), 1.0));
}

/// Lets a plain function stand in the follower's tables.
template <auto Step>
double Plain(const RDynamicsProcessorFollower&, double level, double target, double c) {
    return Step(level, target, c);
}

double CustomWeight(const REnvelopeComputer& curve, double distance, double c) {
    // A curve value of 1 gives the plain weight 1 - c, and 2 gives four times as much. The tiny
    // addend keeps the level moving where the curve is 0.
    const double speed = curve.ValueAt(distance);
    return std::min((speed * speed + 1e-10) * (1 - c), 1.0);
}

}  // namespace

double CoefficientOf(double samples) {
    // After this many samples about 37 % of the distance is left. A time of 0 would divide by
    // zero; it means an immediate jump.
    return std::abs(samples) < 1e-50 ? 0 : std::exp(-1 / samples);
}

void RFollowerParams::ReadWriteXML(const RXmlContext& xml) {
    xml.Keep("Attack", attack, 0, kLongestTime);
    xml.Keep("Release", release, 0, kLongestTime);
    xml.Keep("AutoReleaseSpeed", autoReleaseSpeed, 0, 1e6);
    xml.Keep("Threshold", threshold, 0, 1);
    xml.Keep("RMSLength", rmsLength, 0, kLongestWindow);
    xml.Keep("PeakHold", peakHold, 0, kLongestTime);
    xml.Keep("TrueRMS", trueRMS);
    xml.KeepName("ReleaseTimeMode", releaseTimeMode, kReleaseTimeModes, Manual);
    xml.KeepName("AttackMode", attackMode, kAttackReleaseModes, Fast);
    xml.KeepName("ReleaseMode", releaseMode, kAttackReleaseModes, Fast);
}

RControlPointList RDynamicsProcessorFollower::FlatShape() {
    RControlPointList shape;
    shape.maxY = 4;
    shape.AddEndPoints(1, 1);
    return shape;
}

void RDynamicsProcessorFollower::Configure(const RFollowerParams& newParams) {
    using Follower = RDynamicsProcessorFollower;
    // Indexed by mode, so the order of the entries is fixed. The release table has its own order:
    // its first curve is squared, not logarithmic.
    static constexpr Curve kAttacks[] = {
        Plain<Logarithmic>,
        Plain<SquareRoot>,
        Plain<Adaptive>,
        Plain<Linear>,
        Plain<Squared>,
        Plain<RiseFast>,
        [](const Follower& f, double level, double target, double c) {
            return level + (target - level) * CustomWeight(f.customAttack, target - level, c);
        },
        [](const Follower& f, double level, double target, double c) {
            return MixLogarithmic(level, target, CustomWeight(f.customAttack, target - level, c));
        },
    };
    static constexpr Curve kReleases[] = {
        Plain<Squared>,
        Plain<Linear>,
        Plain<SquareRoot>,
        Plain<Logarithmic>,
        Plain<Adaptive>,
        Plain<FallSteep>,
        [](const Follower& f, double level, double target, double c) {
            // From the target up: subtracted from the level, a tiny target would be rounded away to 0.
            return target + (level - target) * (1 - CustomWeight(f.customRelease, level - target, c));
        },
        [](const Follower& f, double level, double target, double c) {
            return MixLogarithmic(level, target, CustomWeight(f.customRelease, level - target, c));
        },
    };
    params = newParams;
    const double rate = params.sampleRate;
    // Taken before the attack is raised to 1 ms below, so an attack of 0 still jumps at once.
    attackCoefficient = CoefficientOf(params.attack * rate);
    releaseCoefficient = CoefficientOf(params.release * rate);
    holdDecay = CoefficientOf(params.peakHold * rate);
    averageCoefficient = CoefficientOf(params.rmsLength * rate);
    windowLength = 0;
    // At 0 there is no window, and Detect averages recursively if rmsLength is above 0. A window
    // of 0.0001 s at 44100 Hz holds 4 samples.
    if (params.trueRMS && params.rmsLength > 0) windowLength = std::max(int(params.rmsLength * rate), 1);
    // What adapts the release time counts on these limits.
    params.attack = std::max(params.attack, kShortestAttack);
    // Keeps the divisor 1 - threshold in AdaptRelease away from 0.
    params.threshold = std::min(params.threshold, 0.9999);

    attackCurve = kAttacks[params.attackMode];
    releaseCurve = kReleases[params.releaseMode];
    if (params.attackMode >= RFollowerParams::Custom) customAttack.BuildItems(attackShape);
    if (params.releaseMode >= RFollowerParams::Custom) customRelease.BuildItems(releaseShape);
}

void RDynamicsProcessorFollower::ResetState(State& state) const {
    state = State();
    state.window.Reserve(int(kLongestWindow * params.sampleRate) + 1);
    InitState(state);
}

void RDynamicsProcessorFollower::InitState(State& state) const {
    // The window keeps its contents when its length stays: other settings move while it is in use.
    if (windowLength > 0 && windowLength != state.window.Length()) state.window.SetLength(windowLength);
    // In the other modes the state keeps its adapted coefficient until the next adaptation.
    if (params.releaseTimeMode == RFollowerParams::Manual) state.releaseCoefficient = releaseCoefficient;
    state.untilRelease = kReleaseStep;
}

void RDynamicsProcessorFollower::Detect(State& state, float* buffer, int count) const {
    SseClip(buffer, count, 0, 1e30f);
    const bool averaging = windowLength == 0 && params.rmsLength > 0;
    // Together with the loop this is a one-pole average: a constant power p gives p * (1 - c) + c
    // * p and so stays as it is.
    if (averaging) SseScale(buffer, count, float(1 - averageCoefficient));
    double& detected = state.detected;
    for (int i = 0; i < count; i++) {
        double power = buffer[i];
        if (averaging) {
            power += averageCoefficient * detected;
        } else if (windowLength > 0) {
            state.window.Add(buffer[i]);
            power = state.window.Mean();
        }
        // The hold decays on power: after peakHold seconds it has fallen to about 37 %, which the
        // root below turns into 61 % of the level.
        detected = std::max(power, holdDecay * detected);
        buffer[i] = float(detected);
    }
    VecSqrtA_F32(buffer, buffer, count);
    // The logarithmic curves also take the logarithm of this target, which must not be 0.
    VecAddCInPlace_F32(1e-15f, buffer, count);
}

void RDynamicsProcessorFollower::Process(State& state, float* buffer, int count) const {
    Detect(state, buffer, count);
    const bool adapts = params.releaseTimeMode != RFollowerParams::Manual;
    state.level += 1e-15f;  // the logarithmic curves never leave 0
    for (int i = 0; i < count; i++) {
        const double target = buffer[i];
        state.level = target > state.level
                          ? attackCurve(*this, state.level, target, attackCoefficient)
                          : releaseCurve(*this, state.level, target, state.releaseCoefficient);
        // The count runs on across buffers, so their size does not shift the adaptations.
        if (adapts && --state.untilRelease == 0) AdaptRelease(state);
        buffer[i] = float(state.level);
    }
    float highest = 0;
    if (count > 0) VecMax_F32(buffer, count, &highest);
    state.blockMaximum = highest;
}

void RDynamicsProcessorFollower::AdaptRelease(State& state) const {
    const double rate = params.sampleRate, attack = params.attack, release = params.release;
    const double threshold = params.threshold, above = state.level - threshold;
    // Steps are taken for all samples since the last one.
    const double speed = params.autoReleaseSpeed * kReleaseStep;
    // How long the release takes, in seconds, for a level above the threshold.
    auto byLevel = [&](double base, double change) {
        return above > 0 ? base + std::min(above, 1.0) * change / (1 - threshold) : base;
    };
    constexpr double kShortest = 0.0001;
    // Counted in samples, while attack and release are in seconds.
    double& time = state.releaseTime;
    switch (params.releaseTimeMode) {
        case RFollowerParams::Automatic:
        case RFollowerParams::AutomaticFast: {
            const double step = params.releaseTimeMode == RFollowerParams::Automatic ? above
                                : above > 0                                          ? 1
                                                                                     : -1;
            time += step * speed;
            // Above the threshold the time is limited by the release time, otherwise by the attack
            // time. In the fast mode an autoReleaseSpeed of 2 moves it by 32 samples per
            // adaptation.
            time = above > 0 ? std::min(time, release * rate) : std::max(time, attack * rate);
            break;
        }
        case RFollowerParams::Linear1: {
            // The root makes the time change early: with threshold 0.5, a level of 0.625 is a
            // quarter of the way up to 1 but gets the time halfway between attack and release.
            const double part = above > 0 ? std::sqrt(above / (1 - threshold)) : 0;
            time = std::max(attack + part * (release - attack), kShortest) * rate;
            break;
        }
        case RFollowerParams::Linear2:
            time = byLevel(attack, release - attack) * rate;
            break;
        default:
            time = byLevel(release, attack - release) * rate;
    }
    // A loud level can push byLevel past its end. With threshold 0.5, level 1.5, release 0.1 s and
    // attack 0.01 s the last case gives -0.08 s, and a negative time would make the coefficient
    // exceed 1. At threshold 0 the share stops at 1.
    if (params.releaseTimeMode >= RFollowerParams::Linear2 && threshold > 1e-50)
        time = std::max(time, kShortest * rate);
    state.releaseCoefficient = CoefficientOf(time);
    state.untilRelease = kReleaseStep;
}
