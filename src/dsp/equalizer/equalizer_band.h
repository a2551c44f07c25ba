#pragma once
#include <array>

#include "dsp/filters/biquad.h"
#include "xml/xml_context.h"

/// The range of an equalizer in log10 of a frequency: 20 Hz to 20 kHz.
constexpr double kMinLogFrequency = 1.3010299956639813, kMaxLogFrequency = 4.301029995663981;
constexpr double kMaxBandGain = 24;  // dB, up and down

/// One band as the user sets it.
struct RBandPoint {
    static constexpr int kMostHarmonics = 16, kMostCopies = 9;

    double x = 3;  // log10 of the frequency in Hz
    double y = 0;  // gain in dB
    bool enabled = true;
    double q = 0.8746168546108434;  // width from 0 (a Q of 20) to 1 (0.05); here 1 / sqrt(2)
    RAudioFilters::FilterType type = RAudioFilters::FilterType::Peak;
    int order = 0;                   // further copies of a section without gain, each steepens the slope
    bool left = true, right = true;  // only stored
    double dynamicGain = 0;          // in dB; only for the editor, not stored

    // A band with gain can repeat itself above its frequency.
    struct Harmonics {
        double depth = 0;  // gain of each as a part of the one before
        int maxCount = kMostHarmonics;
        double semitones = 12;                     // between two of them
        bool linear = false;                       // at multiples of the frequency
        std::array<bool, kMostHarmonics> enabled;  // also switches the further copies of a section

        Harmonics() { enabled.fill(true); }
    } harmonics;

    /// Limits every value to what the editor offers.
    void Clamp();
    /// Loading limits the values.
    void ReadWriteXML(const RXmlContext& xml);
};

/// What the editor needs to know about a kind of band.
struct RBandTypeInfo {
    const char* name;
    int slope;  // of one section in dB an octave
    bool hasGain, hasQ, hasSlope;
};
const RBandTypeInfo& BandTypeInfo(RAudioFilters::FilterType type);

/// "Low-pass (24 dB/oct)" for two sections.
RString FormatFilterTypeName(RAudioFilters::FilterType type, int sections, const RString& separator);
