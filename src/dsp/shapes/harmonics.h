#pragma once
#include <memory>
#include <span>

#include "audiofile/analysis/fft_holder.h"
#include "audiofile/sample_buffer.h"
#include "core/random.h"
#include "core/string.h"
#include "dsp/shapes/shape_tables.h"

/// What harmonics a shape is made of, and how they are generated.
struct RHarmonicsSettings {
    static constexpr int kCount = 256;
    using Levels = std::array<float, kCount>;

    int count = 32;  // harmonics in use
    Levels magnitudes{1};
    Levels phases{};  // in cycles

    // A seeded series.
    double harmonicity = 0.5;          // -1 to 1
    double slope = -0.5;               // -1 to 1
    double fullness = 0.5;             // 0 to 1, as all that follow but `sharpen`
    double fundamentalMinimum = 0.75;  // lowest level of the first harmonic
    uint64_t seed = RRandom64::Next();

    // One period of a sample file.
    double sampleRatio = 1;       // its share in the mix
    double samplePosition = 0.2;  // where in the sample the analysis starts

    // What happens to the mix of both.
    double sharpen = 0;  // -1 to 1
    double noise = 0;
    double clean = 0;
    double compress = 0;
    double harmonize = 0;

    bool operator==(const RHarmonicsSettings&) const = default;
};

/// Generates harmonics and turns them into shapes. Copies share the sample.
class RHarmonics : public RHarmonicsSettings {
public:
    void SetSample(RAudioSampleBuffer newSample, const RString& path);
    void SwapSample(RHarmonics& other);
    const RAudioSampleBuffer& GetSample() const { return *sample; }
    /// The period that the last analysis found, stretched to the length of a shape.
    const RAudioSampleBuffer& GetPeriod() const { return period; }
    const RString& GetAnalysisMessage() const { return analysisMessage; }

    /// The slow part of `Generate`, which keeps its result. Returns whether the sample has a pitch.
    bool AnalyzeSample();
    /// Takes that result from a copy, unless the sample is another by now.
    void AdoptAnalysis(const RHarmonics& copy);
    /// Makes new harmonics from all settings. Returns whether the sample had a pitch.
    bool Generate(RFFTHolder& fft, RShape& work);
    /// Measures one cycle of a shape.
    void ReadFromShape(const float* shape, RFFTHolder& fft, RShape& work);
    /// Writes one cycle, its peak at 1.
    void Render(RShape& shape, RFFTHolder& fft) const;
    /// Moves the settings about by up to `amount`, or draws all of them anew from 1 on.
    void Randomize(double amount);
    /// Back to the fundamental alone. The sample stays for settings that return to it.
    void Clear();
    bool IsClear() const;

    RString sampleFilePath;  // stored; the sample itself is not

private:
    void CutPeriod(std::span<const float> from, double pitch);
    void AddSeries(double share, RRandom64State& random);
    void PostProcess(RRandom64State& random);

    std::shared_ptr<const RAudioSampleBuffer> sample = std::make_shared<RAudioSampleBuffer>();
    RAudioSampleBuffer period;
    RString analysisMessage;
    double analysedPosition = -1;  // for which the period and the message were made
    bool hasPeriod = false;
};
