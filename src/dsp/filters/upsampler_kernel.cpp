/*
 * Designs a windowed sinc low-pass and applies it by overlap-add with transforms. DesignKernel
 * makes the taps, PrepareSpectrum pads them with zeros and transforms them, and
 * RUpsamplerConvolver collects input until a block of half a transform is full. The convolver has
 * to be reset to that block size before it processes.
 */
#include "dsp/filters/upsampler_kernel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "numeric/vector/sse_buffers.h"

RUpsamplerKernel::RUpsamplerKernel(int transformSize) : size(transformSize) {
    window.attenuation = 170;
}

void RUpsamplerKernel::DesignKernel(float cutoff, float sampleRate, int wantedTaps, double transitionWidth,
                                    bool windowed) {
    // A block of N / 2 samples and N / 2 + 1 taps convolve to exactly N samples, so nothing wraps
    // around: 512 + 513 - 1 = 1024. An odd count gives the sinc a centre.
    const int length = std::min(wantedTaps | 1, size / 2 + 1);
    int active = length;
    if (transitionWidth > 0) {
        // Kaiser's estimate for this attenuation.
        const double needed = 180 / (transitionWidth / sampleRate * 14.357078426905355);
        active = std::min(int(std::min<double>(needed, length)) | 1, length);
    }
    // Keeps the full length even when fewer taps are active, so that the delay does not depend on
    // the transition width.
    taps.assign(length, 0);
    const float fc = cutoff * 2 / sampleRate;
    const int centre = length / 2;
    taps[centre] = fc;
    for (int i = 1; i <= active / 2; i++) {
        using std::numbers::pi;
        taps[centre + i] = taps[centre - i] = float(std::sin(i * double(fc) * pi) / (i * pi));
    }
    if (!windowed) return;
    if (int(window.values.size()) != active) window.Generate(active, RSignalWindow::Kaiser);
    float* first = taps.data() + (length - active) / 2;
    SseMultiply(first, first, window.values.data(), active);
}

void RUpsamplerKernel::PrepareSpectrum() {
    spectrum = taps;
    spectrum.resize(size);
    transform.Prepare(size);
    transform.Forward(spectrum.data());
}

void RUpsamplerConvolver::Reset(int blockSize, int longest) {
    for (auto* queue : {&input, &output}) queue->Reserve(2 * blockSize + longest);
    overlap.assign(blockSize, 0);
    frame.assign(2 * blockSize, 0);
    input.Clear();
    output.Clear();
    // This block of silence lets Process read count samples even while part of a block is still
    // waiting in the input.
    output.AppendZeros(blockSize);
}

void RUpsamplerConvolver::Process(RUpsamplerKernel& kernel, float* buffer, int count) {
    const int block = kernel.BlockSize();
    input.Append(buffer, count);
    while (input.Count() >= block) {
        input.Read(frame.data(), block);
        std::fill(frame.begin() + block, frame.end(), 0.0f);
        kernel.Convolve(frame.data());
        VecAddInPlace_F32(overlap.data(), frame.data(), block);
        output.Append(frame.data(), block);
        std::copy(frame.begin() + block, frame.end(), overlap.begin());
    }
    output.Read(buffer, count);
}
