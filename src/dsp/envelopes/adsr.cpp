/*
 * Turns stage times or drawn curves into one curve over sample positions and moves voices along
 * it. `Update` lays out the points and the stage ends, then builds the computer from them; a
 * changed setting reaches the curve only then. `NoteOn`, `NoteOff` and `Advance` change nothing
 * but the caller's `State`, so many voices can share one envelope. They take no lock, so the
 * caller has to keep them apart from a rebuild.
 */
#include "dsp/envelopes/adsr.h"

namespace {
// So large that taking a step from it leaves the double as it is: a held voice does not run out.
constexpr double kForever = 1e50;
constexpr double kSustainSeconds = 0.05;  // the stretch of curve that stands for the sustain
constexpr int kMostStagePoints = 7;
}  // namespace

RADSR::RADSR() {
    computer.Reserve(kMostStagePoints);
    customAttack.AddEndPoints(0, 0.5);
    // Goes between the end points to keep x in order. The drawn attack rises to 1 at half its time
    // and falls to 0.5, where `AssembleDrawnCurves` lets the release begin.
    customAttack.points.Insert(1, {.x = 0.5, .y = 1});
    customRelease.AddEndPoints(1, 0);
    Update();
}

void RADSR::Update() {
    RLocker locker(lock);
    if (customShape)
        AssembleDrawnCurves();
    else
        AssembleStages();
    computer.BuildItems(curve);
}

void RADSR::AssembleStages() {
    // With the default settings the six ends are 0, 441, 441, 882, 3087 and 5292 samples.
    delayEnd = sampleRate * delay;
    attackEnd = delayEnd + sampleRate * attack;
    holdEnd = attackEnd + sampleRate * hold;
    decayEnd = holdEnd + sampleRate * decay;
    sustainEnd = decayEnd + sampleRate * kSustainSeconds;
    releaseEnd = sustainEnd + sampleRate * release;

    curve.points.Clear();
    // Without `OneSmoothing` each side of a corner has its own smoothing, so that the end of the
    // decay is rounded only to its left.
    const auto add = [this](double x, double y, double c, double smoothLeft, double smoothRight) {
        curve.points.Append(
            {.x = x, .y = y, .flags = 0, .c = c, .smoothX1 = smoothLeft, .smoothX2 = smoothRight});
    };
    add(0, 0, -attackShape, 0, 0);
    if (delayEnd > 0) add(delayEnd, 0, -attackShape, smoothing, smoothing);
    add(attackEnd, 1, decayShape, smoothing, smoothing);
    if (attackEnd < holdEnd - 1e-20) add(holdEnd, 1, decayShape, smoothing, smoothing);
    if (std::abs(sustain - 1) >= 1e-50) add(decayEnd, sustain, 0, smoothing, 0);
    add(sustainEnd, sustain, releaseShape, 0, 0);
    add(releaseEnd, 0, 0, 0, 0);
    curve.minX = 0;
    curve.maxX = releaseEnd;
}

void RADSR::AssembleDrawnCurves() {
    delayEnd = 0;
    attackEnd = holdEnd = decayEnd = sampleRate * attack;
    sustainEnd = decayEnd + sampleRate * kSustainSeconds;
    releaseEnd = sustainEnd + sampleRate * release;

    // Points that a short stage has no room for come back with a longer one.
    computer.Reserve(customAttack.points.Count() + customRelease.points.Count());
    curve = customAttack;
    for (RGraphPoint& point : curve.points) point.x *= attackEnd;
    // The x range has to be set before `ValidatePoints`, which would otherwise squeeze all samples
    // into the range of the drawn attack.
    curve.minX = 0;
    curve.maxX = releaseEnd;

    RControlPointList& last = scaledRelease = customRelease;
    for (RGraphPoint& point : last.points) point.x = point.x * sampleRate * release + sustainEnd;
    if (!curve.points.IsEmpty() && !last.points.IsEmpty() && std::abs(last.points[0].y) >= 1e-50) {
        // The release takes over at the level that the attack has reached.
        const double scale = curve.points.Last().y / last.points[0].y;
        // The limits shrink with the values, as `NormalizeY` stretches over them: a release of 1,
        // 1, 0 scaled by 0.5 would otherwise get 1 as its second value.
        last.minY *= scale;
        last.maxY *= scale;
        for (RGraphPoint& point : last.points) point.y *= scale;
    }
    last.NormalizeY();
    for (const RGraphPoint& point : last.points) curve.points.Append(point);
    curve.ValidatePoints();
}

void RADSR::NoteOn(State& state, double start) const {
    state.remaining = kForever;
    if (state.position < holdEnd) return;
    if (state.position >= releaseEnd) {
        state.position = start;
        return;
    }
    // Climb on from where the attack has the present level, so that nothing jumps.
    const double level = computer.ValueAt(state.position);
    if (!customShape && std::abs(attackShape) < 1e-50) {
        state.position = (attackEnd - delayEnd) * level + delayEnd;
        return;
    }
    // Halves the attack 20 times, which narrows 441 samples down to less than 0.001.
    double low = delayEnd, high = attackEnd;
    for (int i = 0; i < 20; ++i) {
        const double middle = (low + high) * 0.5;
        (computer.ValueAt(middle) < level ? low : high) = middle;
    }
    state.position = (low + high) * 0.5;
}

void RADSR::NoteOff(State& state, double delaySamples) const {
    // What is left of attack and decay uses up the delay first, since `Advance` counts only from
    // `decayEnd` on. With 300 samples to go and a delay of 100, -200 remains and the sustain ends
    // at its first step.
    if (state.position < releaseEnd)
        state.remaining = delaySamples - std::max(decayEnd - state.position, 0.0);
}

double RADSR::Advance(State& state, double step) const {
    const double value = computer.ValueAt(state.position);
    if (state.position < decayEnd) {
        const double next = state.position + step;
        // A long step must not jump over the sustain: a held note would release by itself.
        state.position = next < sustainEnd ? next : decayEnd;
    } else if (state.position >= sustainEnd) {
        state.position += step;
    } else if (state.remaining < step) {
        state.position = sustainEnd;
    } else {
        // The position stands still meanwhile, so the sustain can last longer than its stretch of
        // the curve.
        state.remaining -= step;
    }
    return value;
}

namespace {
constexpr double kLongestStage = 10;

/// What does not count while the curves are drawn.
constexpr struct {
    const char* key;
    double RADSR::*setting;
    double lowest, highest;
} kStageSettings[] = {
    {"Delay", &RADSR::delay, 0, kLongestStage}, {"Hold", &RADSR::hold, 0, kLongestStage},
    {"Decay", &RADSR::decay, 0, kLongestStage}, {"AttackShape", &RADSR::attackShape, -1, 1},
    {"DecayShape", &RADSR::decayShape, -1, 1},  {"ReleaseShape", &RADSR::releaseShape, -1, 1},
    {"Sustain", &RADSR::sustain, 0, 1},         {"Smoothing", &RADSR::smoothing, 0, 1},
};
}  // namespace

void RADSR::ReadWriteXML(const RXmlContext& xml) {
    xml.Keep("Attack", attack, 0, kLongestStage);
    xml.Keep("Release", release, 0, kLongestStage);
    xml.Sparse("CustomShape", customShape, false);
    if (customShape || xml.GetItem().FindSubItem("EnvelopeAttack")) ReadWriteDrawnCurves(xml);
    // Loading takes the stages even beside drawn curves, as `StoreUnused` may have put them there.
    if (!customShape || !xml.IsSaving()) ReadWriteStages(xml);
    if (!xml.IsSaving()) Update();
}

void RADSR::StoreUnused(RXmlItem& item) {
    const RXmlContext xml = RXmlContext::Store(item);
    customShape ? ReadWriteStages(xml) : ReadWriteDrawnCurves(xml);
}

void RADSR::ReadWriteStages(const RXmlContext& xml) {
    for (const auto& row : kStageSettings) xml.Keep(row.key, this->*row.setting, row.lowest, row.highest);
}

void RADSR::ReadWriteDrawnCurves(const RXmlContext& xml) {
    customAttack.ReadWriteXML(xml.Sub("EnvelopeAttack"));
    customRelease.ReadWriteXML(xml.Sub("EnvelopeRelease"));
}
