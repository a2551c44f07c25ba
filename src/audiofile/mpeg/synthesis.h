#pragma once
#include "audiofile/mpeg/layer12.h"

namespace mp3dec {

/// Turns the subband samples of one channel into sound.
class Synthesis {
public:
    /// Makes the next 32 samples, full scale being 32768.
    void synthesize(const float (&subbands)[kSubbands], float (&out)[kSubbands]);

private:
    static constexpr int kHistory = 16;

    float history[kHistory][2 * kSubbands]{};
    int newest = 0;
};

}  // namespace mp3dec
