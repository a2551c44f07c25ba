#pragma once
#include "audiofile/analysis/fft_holder.h"
#include "core/float_queue.h"
#include "dsp/shapes/signal_window.h"

/// The steep low-pass of the upsampler: a windowed sinc of up to N / 2 + 1 taps, applied by transforms of N
/// samples. It holds no signal.
class RUpsamplerKernel {
public:
    /// N is a power of two.
    explicit RUpsamplerKernel(int transformSize);

    /// Frequencies in Hz. A `transitionWidth` above 0 shortens the filter to what that width needs.
    void DesignKernel(float cutoff, float sampleRate, int taps, double transitionWidth, bool windowed);
    /// Must follow a design before anything is filtered.
    void PrepareSpectrum();

    int BlockSize() const { return size / 2; }
    const std::vector<float>& Taps() const { return taps; }
    /// Turns N samples into their convolution with the kernel.
    void Convolve(float* frame) { transform.Convolve(frame, spectrum.data()); }

private:
    int size;
    std::vector<float> taps, spectrum;
    RSignalWindow window;
    RFFTHolder transform;
};

/// One signal on its way through a kernel. It comes out a block late, besides the kernel's own delay of half
/// its taps.
class RUpsamplerConvolver {
public:
    /// Silence, for a kernel of this block size. Buffers of up to `longest` samples then allocate nothing.
    void Reset(int blockSize, int longest = 0);
    /// Filters in place. `kernel` has the block size of the last reset.
    void Process(RUpsamplerKernel& kernel, float* buffer, int count);

private:
    RArrayQueue<float> input, output;
    std::vector<float> overlap;  // what the last block adds to the next
    std::vector<float> frame;
};
