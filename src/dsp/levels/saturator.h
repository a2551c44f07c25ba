#pragma once

/// Bends a signal softly towards full scale. An input of 1 gives 1, whatever the curve.
class RSaturator {
public:
    RSaturator() { Setup(6, 0); }
    /// Below `threshold`, from 0 to 1, the signal stays straight. An unknown mode bends nothing.
    void Setup(int mode, double threshold);
    /// In place or not.
    void ProcessBlock(float* dst, const float* src, int count) const;

    // What comes out is a mix, which may change before every block.
    double wet = 1;           // of the bent signal
    double dry = 0;           // of the signal itself
    double squareWeight = 0;  // of the square of their difference in the bent part, which adds even harmonics

private:
    /// The curve above the threshold.
    double Shape(double u) const;

    int mode = 0;
    double threshold = 0;
    double gain = 1;  // makes 1 of 1
    double inputScale = 1, outputScale = 1;
};
