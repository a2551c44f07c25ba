/*
 * Sends one mix parameter through five blocks in a row and checks that the blend of dry and wet
 * moves evenly from the previous mix to the new one.
 */
#include "plugin/blocks/dry_wet_mix.h"

#include <gtest/gtest.h>

namespace {

TEST(DryWetMix, GlidesAcrossABlockWhenItMoves) {
    RPluginParameterInfo mix;
    mix.SetFloat("Dry/wet", "Depth", "", 0, 1, 0);
    const float dry[4] = {1, 1, 1, 1};
    const struct {
        double value;
        std::array<float, 4> result;  // of a wet signal of 3
    } kCases[] = {{0, {1, 1, 1, 1}},
                  {1, {1, 1.5f, 2, 2.5f}},
                  {1, {3, 3, 3, 3}},
                  {0.5, {3, 2.75f, 2.5f, 2.25f}},
                  {0.5, {2, 2, 2, 2}}};
    // Order matters, because each block starts from the mix before it. From 0 to 1 the four
    // samples use 0, 0.25, 0.5 and 0.75, so 1 + 2 * mix gives 1, 1.5, 2 and 2.5.
    for (const auto& row : kCases) {
        mix.value = row.value;
        std::array<float, 4> wet = {3, 3, 3, 3};
        const float* dryChannels[] = {dry};
        float* wetChannels[] = {wet.data()};
        MixDryWet(mix, dryChannels, wetChannels, 1, 4);
        EXPECT_EQ(wet, row.result) << row.value;
    }
}

}  // namespace
