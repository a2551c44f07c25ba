#pragma once
#include <array>

/// Takes the step out of a signal whose source is switched: it goes on from where it was, and the difference
/// fades out over the following samples.
class RSmootherBank8 {
public:
    /// One signal.
    class Section {
    public:
        /// The next block comes from another source.
        void MarkJump() { jumpPending = true; }
        void Process(float* buffer, int count);

    private:
        friend RSmootherBank8;
        float lastButOne = 0, lastSample = 0;  // of the previous block, as they came out
        float correction = 0, correctionStep = 0;
        bool jumpPending = false;
        int rampLeft = 0, rampLength = 44100;
    };

    /// Silence in every section; a difference fades out over `samples`, at least 1.
    void Init(double samples);

    std::array<Section, 8> sections;
};
