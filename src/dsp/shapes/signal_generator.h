#pragma once
#include <atomic>

#include "audiofile/analysis/smoothing_kernel.h"
#include "core/atomic_value.h"
#include "core/lock.h"
#include "dsp/envelopes/envelope_computer.h"
#include "dsp/shapes/shape_settings.h"
#include "dsp/shapes/wave_table.h"
#include "xml/current_preset.h"

/// A periodic shape for modulation: built from its settings now and then, read by phase all the time.
///
/// Whoever changes `settings` while other threads may rebuild holds the lock, or leaves the change to single
/// numbers and requests an update, which the next processed block carries out.
class RSignalGenerator {
public:
    RSignalGenerator();

    RShapeSettings settings;

    /// The lock that rebuilds hold; null for the generator's own.
    void SetLock(RSynchronizer* newLock) { lock = newLock ? newLock : &ownLock; }
    RSynchronizer* GetLock() const { return lock; }

    /// The shape's value at a phase in cycles, 0 or more. Never waits.
    double LookupLinear(double phase) const { return table.LookupLinear(phase); }
    /// The whole cycle, to be read under the lock.
    const RShape& GetShape() const { return shape; }

    /// Rebuilds the shape from its settings.
    void Update();
    /// Leaves a rebuild to `UpdateIfNeeded`; `analyze` makes new harmonics first.
    void RequestUpdate(bool analyze);
    /// Returns whether the shape was rebuilt.
    bool UpdateIfNeeded();
    /// Whether a rebuild was requested since the last one.
    bool IsStale() const { return stale; }
    /// Grows with every rebuild and every request for one.
    unsigned GetRevision() const { return revision; }
    /// Takes all settings of another generator, and so its shape. The lock stays this one's.
    void CopyFrom(const RSignalGenerator& source);

    // For threads that a block must not wait for. The work is done in `scratch`, which nobody else uses, and
    // the lock is held only to fetch the settings and to hand the result over.
    void UpdateAside(RSignalGenerator& scratch);
    void AnalyzeAside(RSignalGenerator& scratch);

    void SetDefaults();
    void Store(RXmlItem& item);
    void StoreUnused(RXmlItem& item) { CopySettings().StoreUnused(item); }
    void Load(RXmlItem& item);

    /// Makes one cycle of a sample the custom shape; heard after the next update.
    void SetCustomSample(const RAudioSampleBuffer& sample);
    /// Takes over a sample for the harmonics; heard after `AnalyzeSamplePitch` and an update.
    void SetAnalysisSample(RAudioSampleBuffer sample, const RString& path);
    /// Makes new harmonics from the generator's settings and the sample.
    void AnalyzeSamplePitch();
    /// Turns a shape, such as the present one, into harmonics.
    void HarmonicsFromShape(const RShape& shape);

    /// Writes the step sequence alone.
    void RenderSteps(RShape& out, double depth) const;

    RCurrentPreset currentPreset;  // of the presets of shapes; stored with the settings

    /// For work that takes long: a block may wait for the lock.
    RShapeSettings CopySettings() const;

private:
    void Publish();
    void CombineLayers();
    void RenderMorph();
    void RenderCurve(const RControlPointList& list, double dx, RShape& out);
    void ApplyOperations();
    template <class Real, class Position>
    void Warp(Position position);
    void AddHarmonics();
    void Normalize();

    RWaveTable table;
    RShape shape, before, other;  // being built, its state before an operation, and a further layer
    REnvelopeComputer curve;
    RSmoothingKernel smoothing{kShapeLength, kLongestSmoothing};
    RFFTHolder fft;
    RLock ownLock;
    RSynchronizer* lock = &ownLock;
    std::atomic<bool> needsUpdate = false;
    std::atomic<bool> needsAnalysis = false;
    std::atomic<bool> stale = false;
    std::atomic<unsigned> revision = 0;

    static constexpr int kLongestSmoothing = 256;  // values to either side at full smoothness
};
