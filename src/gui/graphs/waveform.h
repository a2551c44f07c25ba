#pragma once
#include "core/color.h"
#include "gui/graphs/graph_mapping.h"

class RAudioSampleBuffer;
class RBitmap;

/// Keeps the sign, and limits nothing.
inline double AudioImageScaleLinear(double value) {
    return value;
}

/// Scales of a magnitude, on which full scale is 1.
struct RSpectrumScale {
    static double Linear(double value);
    static double Power(double value);
    // 0 is so many decibels below full scale, or less.
    static double Decibel90(double value);
    static double Decibel120(double value);
};

enum class RWaveformScale { Linear, Absolute, Square, Decibel90, Decibel120 };

/// What a picture shows of a sample, and how.
struct RWaveformSettings {
    int first = 0, last = 0;  ///< frames
    RGraphRange values;       ///< after the scale
    RWaveformScale scale = RWaveformScale::Linear;
    bool vertical = false;       ///< time runs upwards
    RColor evenColor, oddColor;  ///< by the index of the channel
};

/// Draws every channel into a picture that is white and clear; throws when it has no pixels.
void DrawWaveform(const RAudioSampleBuffer& sample, RBitmap& image, const RWaveformSettings& settings);
