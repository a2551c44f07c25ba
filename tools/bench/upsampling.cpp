// What the upsampler takes for both ways of a stereo sound, in either quality.
#include <cstdio>
#include <vector>

#include "bench.h"
#include "plugin/blocks/upsampler.h"

static void Upsampling() {
    constexpr int kBlock = 256;
    std::printf("%8s %10s %14s  ns for a frame\n", "factor", "plain", "high quality");
    for (int factor : {2, 4, 8, 16}) {
        std::vector<float> sound(kBlock, 0.5f), raised(kBlock * factor);
        double times[2];
        for (bool highQuality : {false, true}) {
            RUpsampler upsampler;
            upsampler.Configure(48000, factor, highQuality, 2, kBlock);
            // The bool serves as index: false fills the plain column, true the other.
            times[highQuality] = Microseconds([&] {
                for (int channel : {0, 1}) {
                    upsampler.Up(channel, sound.data(), raised.data(), kBlock);
                    // Writes back into the sound, so a repeated run takes the former result as its
                    // input.
                    upsampler.Down(channel, raised.data(), sound.data(), kBlock);
                }
            });
        }
        // One frame stands for both channels, up and down: 2.56 us for the 256 frames print as 10
        // ns.
        std::printf("%8d %10.0f %14.0f\n", factor, times[0] * 1000 / kBlock, times[1] * 1000 / kBlock);
    }
}
static const Topic topic("upsampling", &Upsampling);
