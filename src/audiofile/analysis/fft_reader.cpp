/*
 * Collects samples of any block length into whole frames, windows a copy of each and passes its
 * spectrum on.
 */
#include "audiofile/analysis/fft_reader.h"

#include <algorithm>

#include "numeric/vector/sse_buffers.h"

void RAudioFFTReader::Configure(int frameSize, double overlap) {
    if (frameSize != FrameSize()) {
        fft.Prepare(frameSize);
        window.assign(frameSize, 1);
        WinHann_F32(window.data(), frameSize);
        spectrum.resize(frameSize);
        frame.resize(frameSize);
        filled = std::min(filled, frameSize);
    }
    // Staying below the frame size makes every frame need at least one new sample, so the loop in
    // AnalyzeBlock ends.
    overlapSamples = std::clamp(static_cast<int>(frameSize * overlap), 0, frameSize - 1);
}

void RAudioFFTReader::AnalyzeBlock(const float* samples, int count) {
    const int size = FrameSize();
    while (count > 0) {
        const int taken = std::min(size - filled, count);
        std::copy_n(samples, taken, frame.data() + filled);
        filled += taken;
        samples += taken;
        count -= taken;
        if (filled < size) return;
        SseMultiply(spectrum.data(), frame.data(), window.data(), size);
        fft.Forward(spectrum.data());
        AnalyzeFrame(spectrum.data());
        // The frame itself is unwindowed, so its tail can start the next one.
        std::copy(frame.end() - overlapSamples, frame.end(), frame.begin());
        filled = overlapSamples;
    }
}
