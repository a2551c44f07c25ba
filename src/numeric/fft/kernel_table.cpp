#include "numeric/fft/kernel_table.h"

#include "numeric/fft/first_passes.h"
#include "numeric/fft/real_spectrum.h"

namespace {

// The outermost function around each kernel. It names the instruction set for all that is inlined.
struct Baseline {
    template <auto kernel, class... Arguments>
    static void Run(Arguments... arguments) {
        kernel(arguments...);
    }
};
struct Avx {
    template <auto kernel, class... Arguments>
    [[gnu::target("avx")]] static void Run(Arguments... arguments) {
        kernel(arguments...);
    }
};

template <class Set, class W, class Vector = typename W::Vector>
constexpr FftKernelTable Kernels() {
    return {
        .lanes = kLanes<Vector>,
        .twiddleFloats = W::kFloats,
        .gather = {&Set::template Run<&FirstPasses<false, true, W>>,
                   &Set::template Run<&FirstPasses<true, true, W>>},
        .first = {&Set::template Run<&FirstPasses<false, false, W>>,
                  &Set::template Run<&FirstPasses<true, false, W>>},
        .pass = {nullptr, &Set::template Run<&Pass<2, false, W>>, &Set::template Run<&Pass<4, false, W>>,
                 &Set::template Run<&Pass<8, false, W>>},
        .joinEight = &Set::template Run<&Pass<8, true, W>>,
        .last = {{},
                 {&Set::template Run<&LastPass<2, false, W>>, &Set::template Run<&LastPass<2, true, W>>},
                 {&Set::template Run<&LastPass<4, false, W>>, &Set::template Run<&LastPass<4, true, W>>},
                 {&Set::template Run<&LastPass<8, false, W>>, &Set::template Run<&LastPass<8, true, W>>}},
        .lastRow = {nullptr, &Set::template Run<&LastPass<2, false, W, Blocks>>,
                    &Set::template Run<&LastPass<4, false, W, Blocks>>,
                    &Set::template Run<&LastPass<8, false, W, Blocks>>},
        .turn = &Set::template Run<&Turn<Vector>>,
        .interleave = {&Set::template Run<&Interleave<false, Vector>>,
                       &Set::template Run<&Interleave<true, Vector>>},
        .realSpectrum = {&Set::template Run<&FftRealSpectrum<false, Vector>>,
                         &Set::template Run<&FftRealSpectrum<true, Vector>>},
    };
}

}  // namespace

const FftKernelTable& fftKernels(int level, int halfOrder) {
    static constexpr FftKernelTable plain = Kernels<Baseline, FactoredTwiddle<Float4>>();
    static constexpr FftKernelTable sse = Kernels<Baseline, Twiddle<Float4>>();
    static constexpr FftKernelTable avx = Kernels<Avx, Twiddle<Float8>>();
    // The smallest transforms have fewer values than the first passes of long vectors take.
    return level == 0 ? plain : level == 4 && halfOrder > 6 ? avx : sse;
}
