#pragma once
#include "audiofile/mpeg/layer12.h"

namespace mp3dec {

/// Turns the subband samples of one channel into sound. With fewer subbands the rate falls along.
class Synthesis {
public:
    /// Makes as many samples as there are subbands: 32, 16 or 8. Full scale is 32768.
    void synthesize(const float* subbands, int count, float* out);

private:
    static constexpr int kHistory = 16;

    template <int Bands>
    void run(const float* subbands, float* out);

    float history[kHistory][2 * kSubbands]{};
    int newest = 0;
};

}  // namespace mp3dec
