/*
 * Checks the design of the upsampling filter's taps, then the block convolution that applies them.
 * The first test looks at the taps alone. The second sends a single impulse through the convolver,
 * so that the output must be the taps themselves, delayed.
 */
#include <gtest/gtest.h>

#include "dsp/filters/upsampler_kernel.h"
#include "response.h"

TEST(UpsamplerKernel, DesignsAWindowedSinc) {
    // With size 1024 the taps stop at 1024 / 2 + 1 = 513: 4000 is cut to that, and 512 becomes the
    // odd 513, which has a centre tap.
    const struct {
        int taps;
        double width;
        int length, active;
    } cases[] = {{512, -1, 513, 513}, {4000, 1000, 513, 513}, {513, 10000, 513, 221}};
    for (const auto& c : cases) {
        RUpsamplerKernel kernel(1024);
        kernel.DesignKernel(0.49f * 44100, 176400, c.taps, c.width, true);
        const std::vector<float>& taps = kernel.Taps();
        ASSERT_EQ(int(taps.size()), c.length);
        const int centre = c.length / 2;
        // A sinc low-pass has twice the cutoff over the rate at its centre: 2 * 21609 / 176400 =
        // 0.245.
        EXPECT_FLOAT_EQ(taps[centre], 0.245f);
        for (int i = 1; i <= centre; i++) {
            ASSERT_EQ(taps[centre - i], taps[centre + i]);
            // With 221 active taps, those up to 110 from the centre are nonzero and the rest are
            // exactly 0.
            ASSERT_EQ(taps[centre + i] == 0, i > c.active / 2) << i;
        }
    }
}

TEST(UpsamplerKernel, PassesTheHostsBandAndStopsTheRest) {
    for (int size : {1024, 4096}) {
        RUpsamplerKernel kernel(size);
        kernel.DesignKernel(0.49f * 44100, 176400, size, -1, true);
        kernel.PrepareSpectrum();
        RUpsamplerConvolver convolver;
        convolver.Reset(kernel.BlockSize());

        // The blocks that a host sends need not fit the transforms.
        std::vector<float> response(5 * size);
        response[0] = 1;
        for (int at = 0, block = 1; at < int(response.size()); at += block, block = block % 700 + 97)
            convolver.Process(kernel, &response[at], std::min(block, int(response.size()) - at));

        // One block of latency, plus the centre tap at a quarter of the size.
        const int delay = kernel.BlockSize() + size / 4;
        for (int i = 0; i < int(response.size()); i++) {
            const int tap = i - kernel.BlockSize();
            const bool inside = tap >= 0 && tap < int(kernel.Taps().size());
            ASSERT_NEAR(response[i], inside ? kernel.Taps()[tap] : 0, 1e-6) << i;
        }
        EXPECT_EQ(std::max_element(response.begin(), response.end()) - response.begin(), delay);
        EXPECT_NEAR(Decibels(std::abs(ResponseAt(response, 15000, 176400))), 0, 0.001);
        EXPECT_LT(Decibels(std::abs(ResponseAt(response, 30000, 176400))), -100);
    }
}
