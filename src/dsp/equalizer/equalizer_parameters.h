#pragma once
#include "dsp/equalizer/equalizer.h"

/// The bands of an equalizer as hosts automate them: seven numbers from 0 to 1 for each band.
class REqualizerParameters {
public:
    static constexpr int kCount = REqualizerProcessor::kBands * 7;

    explicit REqualizerParameters(REqualizerProcessor& equalizer) : equalizer(equalizer) {}

    static RString NameOf(int index);
    double Get(int index) const;
    /// Only stores the value; the sound changes with the next `Update`.
    void Set(int index, double value);
    RString TextOf(int index) const;
    /// The text of another value than the present one.
    static RString TextOf(int index, double value);
    static double ValueOf(int index, const RString& text);

private:
    REqualizerProcessor& equalizer;
};
