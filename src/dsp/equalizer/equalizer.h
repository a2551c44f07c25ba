#pragma once
#include <atomic>

#include "core/ranked_lock.h"
#include "dsp/equalizer/equalizer_band.h"
#include "dsp/equalizer/frequency_areas.h"
#include "dsp/filters/filter_cascade.h"

/// An equalizer of six bands with a high-pass and a low-pass.
///
/// Whoever changes its settings holds `settingsLock` and calls `Update` afterwards. Filtering only tries that
/// lock: while it is taken, the sound stays as it was. A block that moves a band waits, so hold it briefly.
class REqualizerProcessor {
public:
    static constexpr int kBands = 6, kMostSections = 104;

    /// The memory of one channel.
    struct ChannelState {
        std::array<RIIRFilterSet, kMostSections> bands;
        std::array<RIIRFilterSet, RFilterCascade::kMostSections> highPass, lowPass;

        /// Silence. Processing allocates nothing afterwards.
        void Prepare();
    };

    /// Off at the end of the range.
    struct PassFilter {
        double logFrequency;
        int order = 1;  // 12 dB an octave for each, 6 dB for 0
    };

    /// All sections that the signal passes.
    struct Sections {
        std::array<RAudioFilters::Filter, kMostSections> bands;
        int count = 0;
        RFilterCascade highPass, lowPass;  // without sections when off
        double sampleRate = 44100;

        /// In decibels; minus infinity where nothing passes.
        double GainAt(double hertz) const;
    };

    REqualizerProcessor() { ResetBands(); }

    // Settings.
    std::array<RBandPoint, kBands> bands;
    PassFilter highPass{kMinLogFrequency}, lowPass{kMaxLogFrequency};
    bool autoListen = false;   // the band under edit is heard alone
    double bandGainScale = 1;  // of every band's gain; 0 takes the bands out
    double sampleRate = 44100;
    RFrequencyAreas areas;  // only shown
    RRankedLock settingsLock{RLockRank::Equalizer};

    // What the editor is doing.
    int bandUnderEdit = -1;
    bool pointerListening = false;  // only a narrow band at the pointer is heard
    double listenFrequency = 1000;  // Hz
    double listenWidth = 0;         // as the width of a band

    /// As log10; the bands start at even distances.
    static double DefaultFrequencyOf(int band);
    void ResetBands();
    /// The "point" sub-items, one for each band. Loading leaves the bands alone that have none.
    void ReadWriteBands(const RXmlContext& xml);
    void Update();
    /// As the last `Update` has left them.
    Sections GetSections();
    /// Moves with every `Update`.
    uint32_t GetRevision() const { return revision; }
    /// Filters one channel, in place or not.
    void FilterChannelInto(ChannelState& state, const float* input, float* output, int count);
    void ReadWriteXML(const RXmlContext& xml);

private:
    void UpdatePassFilters();
    void ExpandBand(const RBandPoint& band);
    void ExpandBandAlone(const RBandPoint& band);
    void AddSection(RAudioFilters::FilterType type, double gain, double frequency, double q);

    Sections built;    // guarded by the lock
    Sections playing;  // the audio thread's copy
    std::atomic<bool> changed = false;
    std::atomic<uint32_t> revision = 0;
};
