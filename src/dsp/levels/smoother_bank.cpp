/*
 * Adds a fading ramp after a switch of source, so that the signal first continues in a straight
 * line.
 */
#include "dsp/levels/smoother_bank.h"

#include <algorithm>

void RSmootherBank8::Init(double samples) {
    for (Section& section : sections) {
        section = Section();
        section.rampLength = std::max(int(samples), 1);
    }
}

void RSmootherBank8::Section::Process(float* buffer, int count) {
    if (count <= 0) return;
    if (jumpPending) {
        jumpPending = false;
        // Last samples 0.4 and 0.5 lead on to 0.6; a new 0.1 leaves a jump of 0.5. Over 5 samples
        // the corrections are 0.4, 0.3, 0.2, 0.1 and 0.
        const float jump = lastSample * 2 - lastButOne - buffer[0];
        rampLeft = rampLength;
        correctionStep = float(-double(jump) / rampLength);
        correction = correctionStep + jump;
    }
    if (rampLeft > 0) {
        const int corrected = std::min(rampLeft, count);
        for (int i = 0; i < corrected; i++, correction += correctionStep) buffer[i] += correction;
        rampLeft -= corrected;
    }
    lastButOne = count > 1 ? buffer[count - 2] : lastSample;
    lastSample = buffer[count - 1];
}
