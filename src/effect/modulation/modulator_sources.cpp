/*
 * Turns sound, notes and chance into the values that `RLFO::ComputeOutput` blends with the
 * oscillator. Each source keeps its state from block to block and reads its settings anew in every
 * `Process`, since they may change while sound runs. Sample rates must be set first, for times in
 * seconds become counts of samples through them. Follower, envelope and pitch answer within 0 to
 * 1; the random curve is bounded only below. The follower answers one block late, with the level
 * it found before.
 */
#include "effect/modulation/modulator_sources.h"

#include <algorithm>
#include <cmath>

#include "values/formatters.h"

using Settings = RModulatorSettings;

namespace {

double ToAmplitude(double decibels) {
    return std::pow(10, decibels / 20);
}

}  // namespace

// --- Level ---

RFollowerParams RModulatorFollower::GetParams(const Settings& settings) const {
    // `stored` supplies what has no host parameter; the four times come from the settings and win
    // over what was loaded.
    RFollowerParams params = stored;
    params.attack = settings[Settings::FollowerAttack];
    params.release = settings[Settings::FollowerRelease];
    params.peakHold = settings[Settings::FollowerHold];
    params.rmsLength = settings[Settings::FollowerRMSLength];
    return params;
}

void RModulatorFollower::SetSampleRate(double sampleRate, const Settings& settings) {
    // The rate goes in first, because `ApplyTimes` carries it over into the parameters it builds.
    applied.sampleRate = sampleRate;
    ApplyTimes(settings);
    follower.ResetState(state);
    level = 0;
    filters.bandEnabled = true;
    filters.SetSampleRate(sampleRate);
    for (auto& channel : channels) channel.Reset();
}

// Takes over loaded parameters and filters, but unlike `SetSampleRate` keeps `level` and the
// channels' filter memory.
void RModulatorFollower::Configure(const Settings& settings) {
    ApplyTimes(settings);
    filters.bandEnabled = true;
    filters.UpdateBands();
}

void RModulatorFollower::ApplyTimes(const Settings& settings) {
    const double sampleRate = applied.sampleRate;
    // This replaces the whole structure, including the sample rate, which therefore has to be
    // saved before and put back after.
    applied = GetParams(settings);
    applied.sampleRate = sampleRate;
    follower.Configure(applied);
    follower.InitState(state);
}

void RModulatorFollower::SetDefaults() {
    stored = {};
    const RDynamicsProcessorFollower standard;
    follower.attackShape = standard.attackShape;
    follower.releaseShape = standard.releaseShape;
    // The band is off only for the moment: `RLFO::SetDefaults` goes on to `SetSampleRate`, which
    // switches it on again.
    filters.bandEnabled = filters.psychoAcousticPrefiltering = filters.threePhaseFiltering =
        filters.equalizerEnabled = false;
}

void RModulatorFollower::ReadWriteXML(const RXmlContext& xml, const Settings& settings) {
    // Without this, a state that lacks the element would leave the previous shapes and filters in
    // place.
    if (!xml.IsSaving() && !xml.GetItem().FindSubItem("Advanced")) return SetDefaults();
    const RXmlContext advanced = xml.Sub("Advanced");
    RFollowerParams params = GetParams(settings);
    params.ReadWriteXML(advanced);
    follower.attackShape.ReadWriteXML(advanced.Sub("CustomAttackShape"));
    follower.releaseShape.ReadWriteXML(advanced.Sub("CustomReleaseShape"));
    filters.ReadWriteXML(advanced);
    if (!xml.IsSaving()) stored = params;
}

void RModulatorFollower::ApplySettings(const Settings& settings) {
    const RFollowerParams wanted = GetParams(settings);
    // `ApplyTimes` also initializes the follower's state, so it runs only when one of the four
    // times has changed.
    if (wanted.attack != applied.attack || wanted.release != applied.release ||
        wanted.peakHold != applied.peakHold || wanted.rmsLength != applied.rmsLength)
        ApplyTimes(settings);

    const auto take = [](RAtomicValue<double>& setting, double value) {
        const bool changed = setting != value;
        if (changed) setting = value;
        return changed;
    };
    const double q = settings[Settings::FollowerBandQ];
    // The single `|` is needed: `||` would stop at the first change and leave the remaining filter
    // settings old until a later block.
    if (take(filters.lowestFrequency, std::pow(10, settings[Settings::FollowerBandMin])) |
        take(filters.highestFrequency, std::pow(10, settings[Settings::FollowerBandMax])) |
        take(filters.lowPassQ, q) | take(filters.highPassQ, q))
        filters.UpdateBands();
}

double RModulatorFollower::Process(const RModulatorInput& input, const Settings& settings) {
    ApplySettings(settings);
    const double before = level, amplitude = Measure(input, settings);

    const double minimum = settings[Settings::FollowerLevelMin];
    double maximum = settings[Settings::FollowerLevelMax];
    // Keeps the divisions below away from zero and from a reversed range: with both levels at -50
    // dB the maximum becomes -49.
    if (maximum <= minimum) maximum = minimum + 1;
    const double low = ToAmplitude(minimum), high = ToAmplitude(maximum);
    const double linear = std::clamp((amplitude - low) / (high - low), 0.0, 1.0);
    switch (settings.followerMode) {
        case RLFOFollowerMode::Linear:
            level = linear;
            break;
        case RLFOFollowerMode::Squared:
            level = std::sqrt(linear);
            break;
        case RLFOFollowerMode::Logarithmic:
            // With -50 to 0 dB, an amplitude of 0.1 is -20 dB and gives (-20 + 50) / 50 = 0.6.
            level = (20 * std::log10(std::clamp(amplitude, low, high)) - minimum) / (maximum - minimum);
            level = std::clamp(level, 0.0, 1.0);
            break;
        case RLFOFollowerMode::Direct:
            // In this mode the amplitude is signed: `-low` maps to 0 and `high` to 1.
            level = std::clamp((amplitude + low) / (high + low), 0.0, 1.0);
            break;
    }
    return before;
}

double RModulatorFollower::Measure(const RModulatorInput& input, const Settings& settings) {
    // The buffers are on the stack and of fixed size, so longer blocks go through in runs of 256,
    // the last one shorter.
    constexpr int kRun = 256;
    float filtered[kRun], power[kRun];
    const bool isDirect = settings.followerMode == RLFOFollowerMode::Direct, isFiltered = filters.IsActive();
    const bool maximize = settings.maximize;
    const float threshold = static_cast<float>(settings[Settings::FollowerThreshold]);
    const int channelCount = std::clamp(input.channelCount, 1, kMostChannels);

    // An empty block starts from 0, because the midpoint of the two infinities would not be a
    // number.
    float lowest = input.count > 0 ? INFINITY : 0, highest = -lowest;
    for (int done = 0; done < input.count; done += kRun) {
        const int run = std::min(input.count - done, kRun);
        std::fill_n(power, run, 0.0f);
        for (int c = 0; c < channelCount; c++) {
            const float* source = input.channels[c] + done;
            if (isFiltered) {
                filters.FilterChannel(channels[c], source, filtered, run);
                source = filtered;
            }
            if (isDirect) {
                const auto [low, high] = std::minmax_element(source, source + run);
                lowest = std::min(lowest, *low), highest = std::max(highest, *high);
            } else {
                for (int i = 0; i < run; i++) power[i] += source[i] * source[i];
            }
        }
        if (isDirect) continue;
        // Averages over channels: two samples of 0.5 add up to a power of 0.5, halved to 0.25.
        const float share = 1.0f / static_cast<float>(channelCount);
        for (int i = 0; i < run; i++)
            power[i] = (maximize ? static_cast<float>(power[i] >= threshold) : power[i]) * share;
        follower.Process(state, power, run);
    }
    return isDirect ? (static_cast<double>(lowest) + highest) / 2 : state.level;
}

// --- Envelope ---

void RModulatorEnvelope::SetSampleRate(double sampleRate) {
    adsr.sampleRate = sampleRate;
    adsr.Update();
    state = {};
    isOpen = false;
    openNotes = 0;
    triggered = false;
    power = 0;
}

void RModulatorEnvelope::ProcessNote(const RMIDINoteEvent& event) {
    // Notes that overlap on one channel count once: a start counts with fewer than two held there,
    // an end only with none left. Only the step from no open note triggers, so tied notes do not
    // restart the envelope.
    if (event.on && event.heldOnChannel < 2) {
        if (openNotes++ == 0) triggered = true;
    } else if (event.heldOnChannel == 0 && openNotes > 0) {
        openNotes--;
    }
}

void RModulatorEnvelope::FollowNotes() {
    // The exchange takes each trigger once. A note that started and ended between two blocks still
    // opens the envelope here and closes it right below, instead of being lost.
    if (triggered.exchange(false)) {
        adsr.NoteOn(state, 0);
        isOpen = true;
    }
    if (!isOpen || openNotes > 0) return;
    adsr.NoteOff(state, 0);
    isOpen = false;
}

void RModulatorEnvelope::FollowLevel(const RModulatorInput& input, const Settings& settings) {
    const double c = CoefficientOf(settings[Settings::EnvelopeRMSLength] * adsr.sampleRate);
    const double on = settings[Settings::EnvelopeThresholdOn], off = settings[Settings::EnvelopeThresholdOff];
    bool open = isOpen;
    int change = 0;
    for (int i = 0; i < input.count; i++) {
        double sum = 0;
        for (int channel = 0; channel < input.channelCount; channel++) {
            const double sample = input.channels[channel][i];
            sum += sample * sample;
        }
        // The tiny addend keeps the power from sinking into denormal numbers in silence.
        power = c * power + (1 - c) * sum + 1e-15;
        // Two thresholds stop a level near one of them from flickering: with 0.178 and 0.056 the
        // envelope opens above the first and closes only below the second.
        if (open ? power >= off : power <= on) continue;
        open = !open;
        change = i;
    }
    // Switching there and back within one block cancels out; otherwise only the place of the last
    // change counts.
    if (open == isOpen) return;
    isOpen = open;
    if (open)
        adsr.NoteOn(state, change);
    else
        adsr.NoteOff(state, change);
}

double RModulatorEnvelope::Process(const RModulatorInput& input, const Settings& settings) {
    if (settings.envelopeMode == RLFOEnvelopeMode::Audio)
        FollowLevel(input, settings);
    else
        FollowNotes();
    return std::clamp(adsr.Advance(state, input.count), 0.0, 1.0);
}

// --- Chance ---

namespace {
/// The curve's point at a whole position, 0 to 1. Whole numbers only: it must be the same everywhere.
double RandomPoint(uint64_t position) {
    // Unsigned overflow wraps by definition, so a position gives the same point on every machine.
    // Position 0 gives 0, and the division by 65535 lets 1 be reached, too.
    const uint64_t u = position * 0x7F902C850237D73D;
    return static_cast<double>(((((u >> 18) ^ u) >> 19) ^ u) & 0xFFFF) / 65535;
}
}  // namespace

double RModulatorRandom::Process(double songPosition, double seconds, const Settings& settings) {
    constexpr double kBeatsPerSecond = 2;
    double time = songPosition;
    // A negative position stands for no song position; an own clock of two beats a second then
    // runs on.
    if (songPosition < 0) {
        time = beats;
        beats += seconds * kBeatsPerSecond;
    }
    // Each step of speed doubles the pace: beat 3 at speed 1 reads position 6. The cap keeps the
    // conversion to 64 bits defined and leaves room for `whole + 3`.
    const double position = std::min(time * std::exp2(settings[Settings::RandomSpeed]), 0x1p63);
    const auto whole = static_cast<uint64_t>(position);
    const double t = position - static_cast<double>(whole);

    const double p0 = RandomPoint(whole), p1 = RandomPoint(whole + 1), p2 = RandomPoint(whole + 2),
                 p3 = RandomPoint(whole + 3);
    // Catmull-Rom.
    const double cubic = ((p1 - p2) * 3 - p0 + p3) * 0.5, quadratic = 2 * p2 + p0 - (5 * p1 + p3) * 0.5;
    // Runs from `p1` at `t` = 0 to `p2` at 1, so neighbouring pieces meet; the outer points only
    // shape the slope.
    const double smooth = ((cubic * t + quadratic) * t + (p2 - p0) * 0.5) * t + p1;
    const double linear = (1 - t) * p1 + t * p2, smoothness = settings[Settings::RandomSmoothness];
    return std::max(smoothness * smooth + (1 - smoothness) * linear, 0.0);
}

// --- Pitch ---

void RAutoTune::SetSampleRate(double newSampleRate) {
    sampleRate = newSampleRate;
    note = -1;
    UpdateAutoTuneCoefficients();
}

void RAutoTune::UpdateAutoTuneCoefficients() {
    // Speed 1 gives a step of 1, a full correction after one sample; speed 0 takes about a second.
    // `deviationTime` is in samples, too: depth 0.5 gives a sixteenth of a second.
    rampStep = 1 / (std::pow(1 - speed, 4) * sampleRate + 1);
    deviationTime = std::pow(1 - depth, 4) * sampleRate;
}

double RAutoTune::Process(double pitch, int count, double newSpeed, double newDepth) {
    if (newSpeed != speed || newDepth != depth) {
        speed = newSpeed, depth = newDepth;
        UpdateAutoTuneCoefficients();
    }
    const int nearest = static_cast<int>(std::floor(pitch + 0.5));
    if (nearest < 0) {
        note = -1;
        return pitch;
    }
    // A new note starts uncorrected and the correction fades in, which avoids a jump.
    if (nearest != note) ramp = deviation = 0;
    note = nearest;
    // A slow distance is corrected, a fast one such as vibrato passes.
    const double g = CoefficientOf(deviationTime / count);
    deviation = (1 - g) * (pitch - note) + g * deviation;
    // At pitch 60.3 with a settled deviation of 0.3 and half the ramp, the result is 60.15.
    const double tuned = pitch - deviation * ramp;
    ramp = std::min(ramp + count * rampStep, 1.0);
    return tuned;
}

void RModulatorPitch::SetSampleRate(double sampleRate) {
    detector.Prepare(sampleRate);
    autoTune.SetSampleRate(sampleRate);
    // The middle of the range is the answer until a first pitch is found.
    value = 0.5;
}

double RModulatorPitch::Process(const RModulatorInput& input, const Settings& settings) {
    detector.levelThreshold = settings[Settings::PitchThreshold] * settings[Settings::PitchThreshold];
    detector.minFrequency = std::pow(10, settings[Settings::PitchRecognizedMin]);
    detector.maxFrequency = std::pow(10, settings[Settings::PitchRecognizedMax]);
    const double inaccuracy = 1 - settings[Settings::PitchAccuracy];
    // Full accuracy gives an overlap of 0.995, none gives 0.7, and the standard 0.8 gives 0.9832.
    const double newOverlap = 0.995 - inaccuracy * inaccuracy * 0.295;
    if (newOverlap != overlap) detector.SetOverlap(overlap = newOverlap);
    detector.stabilizationTime = settings[Settings::PitchStabilization];
    detector.speed = settings[Settings::PitchSpeed];
    detector.UpdateStabilizationCount();
    detector.UpdateGlide();
    detector.AnalyzeBlock(input.channels[0], input.count);

    double frequency = detector.GetPitch();
    // Below 20 Hz the last value is held, so the targets stay put through pauses.
    if (frequency < 20) return value;
    if (settings.autoTune) {
        const double tuned =
            autoTune.Process(NoteOfFrequency(frequency), input.count, settings[Settings::AutoTuneSpeed],
                             settings[Settings::AutoTuneDepth]);
        frequency = FrequencyOfNote(tuned);
    }
    double minimum = settings[Settings::PitchMin], maximum = settings[Settings::PitchMax];
    // An empty or reversed range falls back to 20 to 20000 Hz, which also keeps the division below
    // away from zero.
    if (maximum <= minimum + 1e-50) minimum = std::log10(20), maximum = std::log10(20000);
    const double octaves = settings[Settings::PitchOctaves] + settings[Settings::PitchSemitones] / 12 +
                           settings[Settings::PitchCents] / 1200;
    const double shifted = std::log10(frequency * std::exp2(octaves));
    // Over the full range 440 Hz gives (2.643 - 1.301) / 3 = 0.447, and an octave more gives
    // 0.548.
    return value = std::clamp((shifted - minimum) / (maximum - minimum), 0.0, 1.0);
}
