/*
 * Turns `RShapeSettings` into one cycle of values and publishes it to a table that is read by
 * phase without waiting. `Update` does the whole rebuild under the lock, either from harmonics or
 * from blended layers that are then warped, smoothed and normalized. The steps share the buffers
 * `before` and `other` and the one `curve`, so none of them may run outside the lock. Changes are
 * either rebuilt at once or flagged by `RequestUpdate` and picked up by `UpdateIfNeeded`;
 * `UpdateAside` does the work in a second generator and uses `revision` to tell whether its result
 * is still current.
 */
#include "dsp/shapes/signal_generator.h"

#include <cmath>

#include "audiofile/analysis/resampling.h"
#include "core/translate.h"
#include "numeric/vector/sse_buffers.h"

namespace {

constexpr int kUsualPoints = 64;  // of a curve that is being drawn, while a block may rebuild the shape

// Depths this close to 0 or 1 count as exactly that, which lets `CombineLayers` leave out layers
// that would not be heard.
bool IsOn(double depth) {
    return depth >= 0.00001;
}
bool IsFull(double depth) {
    return depth >= 0.99999;
}
bool IsZero(double value) {
    return std::abs(value) < 1e-50;
}

/// target = (1 - share) * target + share * layer
void Blend(RShape& target, const RShape& layer, double share) {
    SseMix2(target.data(), target.data(), static_cast<float>(1 - share), layer.data(),
            static_cast<float>(share), kShapeLength);
}

// The mask needs a length that is a power of two, and it wraps negative places as well: -1 becomes
// 8191 and 8192 becomes 0.
int Wrapped(int64_t index) {
    return static_cast<int>(index & (kShapeLength - 1));
}

/// The smallest prime in each number.
constexpr auto kSmallestFactors = [] {
    std::array<uint16_t, kShapeLength> factors{};
    // Going down lets smaller divisors overwrite larger ones: 15 is marked by 15, then 5, then 3,
    // and 3 stays. Entries 0 and 1 stay 0.
    for (int n = kShapeLength - 1; n > 1; --n)
        for (int multiple = n; multiple < kShapeLength; multiple += n)
            factors[multiple] = static_cast<uint16_t>(n);
    return factors;
}();

/// The places of a cycle, from 0 to 1, to a power. A modulator may move the exponent with every block, so
/// only those of primes are computed; the others are their products.
std::array<double, kShapeLength> PowersOfPlaces(double exponent) {
    std::array<double, kShapeLength> powers;
    powers[0] = 0;
    powers[1] = 1;
    for (int i = 2; i < kShapeLength; ++i) {
        const int factor = kSmallestFactors[i];
        // Both factors are smaller than i and so already computed: the power of 12 is that of 2
        // times that of 6.
        powers[i] = factor == i ? std::pow(i, exponent) : powers[factor] * powers[i / factor];
    }
    // Dividing by the power of 8191 brings the last place to 1. Before that, an exponent of 10
    // reaches about 1e39, too much for a float.
    const double scale = 1 / powers.back();
    for (double& power : powers) power *= scale;
    return powers;
}

float PeakOf(const RShape& shape) {
    float peak;
    SseMaxAbs(shape.data(), kShapeLength, &peak);
    return peak;
}

}  // namespace

RSignalGenerator::RSignalGenerator() {
    fft.Prepare(kShapeLength);
    curve.Reserve(kUsualPoints);
    // Publishes a first shape, so that lookups have one before anything is requested.
    Update();
}

void RSignalGenerator::RequestUpdate(bool analyze) {
    // `needsUpdate` is set after the other two flags: whoever sees it also sees whether to
    // analyze, and a rebuild that starts at once can still clear `stale`.
    needsAnalysis = analyze;
    needsUpdate = stale = true;
    revision++;
}

bool RSignalGenerator::UpdateIfNeeded() {
    // Taking the flag before the work gives a request to one caller only, and a request that comes
    // in during the rebuild raises it again for the next call.
    if (!needsUpdate.exchange(false)) return false;
    if (needsAnalysis) AnalyzeSamplePitch();
    Update();
    return true;
}

void RSignalGenerator::SetDefaults() {
    RLocker locker(lock);
    settings.SetDefaults();
    Update();
}

RShapeSettings RSignalGenerator::CopySettings() const {
    RLocker locker(lock);
    return settings;
}

void RSignalGenerator::Store(RXmlItem& item) {
    // Writes from a copy, so the lock is free while the XML is being made.
    CopySettings().Store(item);
    currentPreset.ReadWriteXML(RXmlContext::Store(item));
}

void RSignalGenerator::Load(RXmlItem& item) {
    // The lock must allow the same thread to take it twice, since `Update` locks again; other
    // methods here rely on that too.
    RLocker locker(lock);
    needsUpdate = needsAnalysis = false;  // those were for the old settings
    try {
        settings.Load(item);
    } catch (...) {
        Update();  // what was read in front of the damage counts
        throw;
    }
    currentPreset.ReadWriteXML(RXmlContext::Load(item));
    Update();
}

void RSignalGenerator::SetCustomSample(const RAudioSampleBuffer& sample) {
    if (sample.ChannelCount() < 1 || sample.Length() < 1)
        throw RException(RTranslate("Specified sample is empty"));
    RLocker locker(lock);
    RShape& custom = settings.custom.shape;
    for (int64_t i = 0; i < kShapeLength; ++i) {
        // Takes the nearest earlier value of the first channel. With 441 samples, i = 4096 reads
        // 220 and i = 8191 reads 440, so the end is never passed; the 64-bit i keeps the product
        // from overflowing for long samples.
        const float value = sample.Channel(0)[i * sample.Length() / kShapeLength];
        custom[i] = std::isfinite(value) ? value : 0;
    }
    // Brings the peak to 1, except for near silence, where the division would fail or blow up
    // noise.
    const float peak = PeakOf(custom);
    if (peak > 1e-8f) SseScale(custom.data(), kShapeLength, static_cast<float>(1.0 / peak));
    settings.custom.inUse = true;
}

void RSignalGenerator::SetAnalysisSample(RAudioSampleBuffer sample, const RString& path) {
    // Checking the new sample and freeing the old one take too long for the lock.
    RHarmonics aside;
    aside.SetSample(std::move(sample), path);
    RLocker locker(lock);
    // `aside` now holds the old sample. It was declared before `locker` and is therefore destroyed
    // after it, when the lock is already released.
    settings.harmonics.SwapSample(aside);
}

void RSignalGenerator::AnalyzeSamplePitch() {
    RLocker locker(lock);
    // The mode changes only if harmonics were made. The shape itself waits for an `Update`.
    if (settings.harmonics.Generate(fft, other)) settings.mode = RShapeSettings::Harmonics;
}

void RSignalGenerator::HarmonicsFromShape(const RShape& from) {
    RLocker locker(lock);
    // `from` may be this generator's own shape, so it has to be read before `Update` overwrites
    // it.
    settings.harmonics.ReadFromShape(from.data(), fft, other);
    settings.mode = RShapeSettings::Harmonics;
    Update();
}

void RSignalGenerator::Update() {
    RLocker locker(lock);
    // Also for the curves that are off: it may be a block that needs them next.
    for (const RControlPointList* list :
         {&settings.envelope, &settings.transform, &settings.amplitudeTransform})
        curve.Reserve(list->points.Count());
    // Harmonics give the finished shape; the layers, operations, smoothing and normalization apply
    // to the other modes only.
    if (settings.mode == RShapeSettings::Harmonics) {
        settings.harmonics.Render(shape, fft);
    } else {
        CombineLayers();
        ApplyOperations();
        // Comes after the operations, to round the edges they make as well, and before
        // `Normalize`, because it can lower the peak. A smoothness of 0.25 reaches 64 values to
        // either side.
        if (!IsZero(settings.smoothness)) {
            smoothing.Prepare(settings.smoothness * kLongestSmoothing);
            smoothing.Apply(shape.data());
        }
        Normalize();
    }
    Publish();
}

// Expects the lock to be held, so that `shape` is complete and `UpdateAside` can compare
// revisions.
void RSignalGenerator::Publish() {
    table.Publish(shape);
    stale = false;
    revision++;
}

void RSignalGenerator::CopyFrom(const RSignalGenerator& source) {
    // The source's lock is released again before this one's is taken, so two generators that copy
    // from each other do not block each other here.
    RShapeSettings copy = source.CopySettings();
    RLocker locker(lock);
    settings = std::move(copy);
    currentPreset.Set(source.currentPreset.Get());
    Update();
}

void RSignalGenerator::UpdateAside(RSignalGenerator& scratch) {
    if (&scratch == this) return Update();
    unsigned earlier;
    {
        RLocker locker(lock);  // a rebuild that is under way may have missed the latest change
        earlier = revision;
    }
    // The long part: it holds this generator's lock only while the settings are copied and
    // rebuilds in `scratch`.
    scratch.CopyFrom(*this);
    RLocker locker(lock);
    // Swapped even if the result is then dropped, so that a later rebuild in a block finds enough
    // memory reserved.
    std::swap(curve, scratch.curve);  // which has the memory for these settings
    // If 7 was read above and a request has made it 8, the result belongs to old settings and must
    // not replace a newer shape.
    if (revision != earlier) return;  // a rebuild from newer settings is done or requested
    shape = scratch.shape;
    Publish();
}

void RSignalGenerator::AnalyzeAside(RSignalGenerator& scratch) {
    if (&scratch != this) scratch.settings = CopySettings();
    // The slow analysis works on the copied settings; only its result is adopted under the lock.
    // The shape is not rebuilt here.
    scratch.settings.harmonics.AnalyzeSample();
    RLocker locker(lock);
    settings.harmonics.AdoptAnalysis(scratch.settings.harmonics);
    AnalyzeSamplePitch();
}

void RSignalGenerator::CombineLayers() {
    RShapeSettings::Custom& custom = settings.custom;
    // Changes the setting itself, so the checks below find the custom layer off.
    if (!custom.inUse) WriteWhole(custom.depth, 0);  // an editor may be showing it
    const double envelopeDepth = settings.envelopeDepth, stepDepth = settings.steps.depth;
    const bool envelopeOn = IsOn(envelopeDepth), envelopeFull = IsFull(envelopeDepth);
    const bool stepsOn = IsOn(stepDepth), stepsFull = IsFull(stepDepth);
    const auto renderEnvelope = [this](RShape& out) {
        RenderCurve(settings.envelope, 1.0 / kShapeLength, out);
    };

    if (IsFull(custom.depth)) {
        shape = custom.shape;
        return;
    }
    if (!IsOn(custom.depth)) {
        if (stepsFull) return RenderSteps(shape, stepDepth);
        if (envelopeFull && !stepsOn) return renderEnvelope(shape);
        if (envelopeFull) {
            // The steps already have their depth and are not weakened again.
            RenderSteps(shape, stepDepth);
            renderEnvelope(other);
            SseAddScaled(shape.data(), other.data(), kShapeLength, static_cast<float>(1 - stepDepth));
            return;
        }
    }
    // Reached with a full layer only if the custom shape is partly on. The morph would be covered
    // completely, so it is not computed.
    if (envelopeFull || stepsFull)
        shape.fill(0);
    else
        RenderMorph();
    // Each layer is laid over the result so far: envelope, steps, then the custom shape. `other`
    // must be blended in before the next layer reuses it.
    if (envelopeOn && !stepsFull) {
        renderEnvelope(other);
        Blend(shape, other, envelopeDepth);
    }
    if (stepsOn) {
        RenderSteps(other, stepDepth);
        Blend(shape, other, stepDepth);
    }
    if (IsOn(custom.depth)) Blend(shape, custom.shape, custom.depth);
}

void RSignalGenerator::RenderMorph() {
    constexpr int last = RShapeTables::kShapeCount - 1;
    const double position = std::clamp<double>(settings.shape, 0, last);
    // Stops at 14 so that `first + 1` exists: position 15 gives shape 14 with a share of 1 for
    // shape 15, and 2.25 gives three quarters of shape 2 and one of shape 3.
    const int first = std::min(static_cast<int>(position), last - 1);
    const auto& shapes = RShapeTables::Get().shapes;
    shape = shapes[first];
    Blend(shape, shapes[first + 1], position - first);
}

void RSignalGenerator::RenderSteps(RShape& out, double depth) const {
    const RShapeSettings::Steps& steps = settings.steps;
    const int count = std::clamp(steps.count, 1, RShapeSettings::Steps::kCapacity);
    int start = 0;
    for (int s = 0; s < count; ++s) {
        // Multiplying first keeps rounding from adding up. Three steps end at 2730, 5461 and 8192,
        // without gaps.
        const int end = kShapeLength * (s + 1) / count;
        const double level = steps.levels[s] * depth;
        const int type = std::clamp<int>(steps.types[s], 0, RShapeTables::kStepTypeCount - 1);
        const auto& way = RShapeTables::Get().stepTypes[type];
        for (int i = start; i < end; ++i) {
            // Stretches the curve over the step: value 1365 of 2730 reads entry 512. The index
            // stays below 1024 because i is below `end`.
            const float at = way[(i - start) * RShapeTables::kStepTypeLength / (end - start)];
            // Type 0 holds the level throughout. Other curves start from 0, or from -1 with
            // `baseLowest`: halfway to a level of 0.5 that gives 0.25 or -0.25.
            if (type == 0)
                out[i] = static_cast<float>(level);
            else if (steps.baseLowest)
                out[i] = static_cast<float>(at * (level + 1)) - 1;
            else
                out[i] = static_cast<float>(at * level);
        }
        start = end;
    }
}

// Replaces whatever `curve` held. A `dx` of 1 / 8192 stops one value short of 1, where the next
// cycle begins; 1 / 8191 puts the last value at 1.
void RSignalGenerator::RenderCurve(const RControlPointList& list, double dx, RShape& out) {
    curve.BuildItems(list);
    curve.ComputeBlock(out.data(), 0, dx, kShapeLength);
}

/// Reads the shape anew at `position(i)`, counted in values and wrapped into the cycle.
template <class Real, class Position>
void RSignalGenerator::Warp(Position position) {
    // The reading may go to any place, also to ones already overwritten, hence the copy.
    before = shape;
    constexpr int kRun = 64;  // positions first: side by side they take half the time
    for (int start = 0; start < kShapeLength; start += kRun) {
        Real positions[kRun];
        for (int i = 0; i < kRun; ++i) positions[i] = position(start + i);
        for (int i = 0; i < kRun; ++i) {
            // The cast rounds towards 0, so negative positions go one lower: -0.25 gives k = -1
            // and f = 0.75, between the last value and the first.
            const int64_t k = static_cast<int64_t>(positions[i]) - (positions[i] < 0);  // rounded down
            const Real f = positions[i] - static_cast<Real>(k);
            shape[start + i] = static_cast<float>((1 - f) * before[Wrapped(k)] + f * before[Wrapped(k + 1)]);
        }
    }
}

// Each operation works on the result of the one before, so their order is part of the sound.
void RSignalGenerator::ApplyOperations() {
    const RShapeSettings::Operations& operations = settings.operations;
    constexpr double last = kShapeLength - 1;

    if (!IsZero(operations.phase)) {
        // Moves the shape later by whole values: a phase of 0.25 shifts by 2048, and -0.25 wraps
        // to 6144.
        const int shift = Wrapped(static_cast<int>(std::floor(operations.phase * kShapeLength + 0.5)));
        std::rotate(shape.begin(), shape.end() - shift, shape.end());
    }
    if (!IsZero(operations.skew)) {
        // The cubic below keeps 0, 0.5 and 1 in place. At a skew of 1 the slope is 3 and the
        // reading just stands still in the middle; a steeper one would make it run backwards
        // there.
        const double slope = std::pow(3, operations.skew);  // at both ends of the cycle
        Warp<double>([&](int i) {
            const double x = i / last;
            return static_cast<float>(((2 * slope - 2) * x + (3 - 3 * slope)) * x * x + slope * x) * last;
        });
    }
    if (!IsZero(operations.fullSkew)) {
        // A skew of 0.3 gives an exponent of about 2, so the middle is read from about 0.25. The
        // negative case turns the same curve around and reads from about 0.75.
        const auto powers = PowersOfPlaces(std::pow(10, std::abs(operations.fullSkew)));
        if (operations.fullSkew > 0)
            Warp<double>([&](int i) { return powers[i] * last; });
        else
            Warp<double>([&](int i) { return (1 - powers[kShapeLength - 1 - i]) * last; });
    }
    constexpr int half = kShapeLength / 2;
    // Moves the border between the halves. At 0.5 the first is stretched to 6143 values and the
    // second squeezed into 2049; the 2 leaves each half two values at the extremes of -1 and 1.
    const int middle = half + static_cast<int>(operations.halve * (half - 2));
    if (middle != half) {
        before = shape;
        ResampleLinear(shape.data(), middle, before.data(), half);
        ResampleLinear(shape.data() + middle, kShapeLength - middle, before.data() + half, half);
    }
    AddHarmonics();
    if (operations.transformEnable) {
        RenderCurve(settings.transform, 1 / last, other);
        Warp<float>([this](int i) { return other[i] * kShapeLength; });
    }
}

void RSignalGenerator::AddHarmonics() {
    const RShapeSettings::Operations& operations = settings.operations;
    // Every harmonic reads this copy, so those already added do not feed the later ones.
    before = shape;
    for (int n = 0; n < RShapeSettings::Operations::kHarmonics; ++n) {
        const double level = operations.harmonics[n];
        if (level == 0) continue;
        // Brings the phase into the cycle: -0.25 becomes 0.75, which starts at 6144.
        double phase = std::fmod(operations.harmonicPhases[n], 1);
        if (phase < 0) phase += 1;
        const int start = static_cast<int>(phase * kShapeLength);
        const double f = phase * kShapeLength - start;
        for (int i = 0; i < kShapeLength; ++i) {
            // Entry n runs through the shape n + 2 times per cycle. The steps are whole, so f is
            // the same for all values, and a phase of 0 needs no interpolation.
            const int k = start + i * (n + 2);
            if (phase == 0)
                shape[i] += static_cast<float>(level) * before[Wrapped(k)];
            else
                shape[i] +=
                    static_cast<float>(((1 - f) * before[Wrapped(k)] + f * before[Wrapped(k + 1)]) * level);
        }
    }
}

void RSignalGenerator::Normalize() {
    // A shape that is nearly silent stays quiet.
    SseScale(shape.data(), kShapeLength, static_cast<float>(1 / std::max<double>(PeakOf(shape), 0.1)));
    if (!settings.operations.amplitudeTransformEnable) return;
    // Done after scaling, so the curve is read within -1 to 1. Nothing scales the result again.
    curve.BuildItems(settings.amplitudeTransform);
    for (float& value : shape) value = static_cast<float>(curve.ValueAt(value));
}
