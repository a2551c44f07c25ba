/*
 * Fills two tables of Fourier transforms of 1 to 32 values, one forward and one inverse, for real
 * samples and for complex values. A complex kernel transforms inputs that lie a quarter of the
 * size apart, turns the results and joins them in a second pass. A real kernel recurses: sums of
 * the two halves lead to the even bins, while the differences go through one complex transform of
 * a quarter of the size. Each kernel has read all of `src` into local arrays before it writes
 * `dst`, so the two may be the same.
 */
#include "numeric/fft/small_kernels.h"

#include <utility>

#include "numeric/fft/butterflies.h"

// The order of every operation is part of the result. Multiplying by a scale of 1 changes nothing,
// so there are no kernels without one.
//
// An inverse operation is the forward one with real and imaginary parts exchanged before and after.

namespace {

using Value = ComplexLanes<float>;

/// e^(-2 pi i turns / count) for counts up to 32.
constexpr Value Turn(int turns, int count) {
    // Cosines of 0 to 8 steps of 1/32 turn; read backwards, the entries are the sines.
    constexpr float kQuarter[] = {1,           0.98078525f, 0.9238795f,  0.8314696f, 0.70710677f,
                                  0.55557024f, 0.38268343f, 0.19509032f, 0};
    // Angles count in 32nds of a turn, so `count` must divide 32. Turn(3, 8) gives at = 12, both
    // factors are entry 4, and the second quarter makes (-0.7071, -0.7071).
    const int at = turns * (32 / count) % 32;
    const float cosine = kQuarter[at % 8], sine = kQuarter[8 - at % 8];
    return at < 8    ? Value{cosine, -sine}
           : at < 16 ? Value{-sine, -cosine}
           : at < 24 ? Value{-cosine, sine}
                     : Value{sine, cosine};
}

constexpr Value operator*(Value x, float factor) {
    return {x.re * factor, x.im * factor};
}
constexpr Value operator*(Value x, Value w) {
    return {x.re * w.re - x.im * w.im, x.im * w.re + x.re * w.im};
}
/// x e^(-i pi/4), adding before it multiplies.
constexpr Value TurnEighth(Value x) {
    return {(x.re + x.im) * kHalfRoot, (x.im - x.re) * kHalfRoot};
}
// The result is i times the conjugate of x, which is why a forward transform between two exchanges
// runs with conjugated factors.
constexpr Value Exchange(Value x) {
    return {x.im, x.re};
}

/// The transform of 1, 2 or 4 values, in place, with scaled first sums.
template <int kCount>
void ScaledButterfly(Value* x, float scale) {
    if constexpr (kCount == 1) x[0] = x[0] * scale;
    if constexpr (kCount == 2) {
        const Value sum = (x[0] + x[1]) * scale;
        x[1] = (x[0] - x[1]) * scale;
        x[0] = sum;
    }
    if constexpr (kCount == 4) {
        const Value even = (x[0] + x[2]) * scale, evenTurn = (x[0] - x[2]) * scale;
        const Value odd = (x[1] + x[3]) * scale, oddTurn = (x[1] - x[3]) * scale;
        x[0] = even + odd, x[2] = even - odd;
        x[1] = SubTurned(evenTurn, oddTurn), x[3] = AddTurned(evenTurn, oddTurn);
    }
}
template <int kCount>
void Butterfly(Value* x) {
    // A single value is its own transform, so a count of 1 does nothing. Cplx relies on that up to
    // order 2.
    if constexpr (kCount == 2) Radix2(x);
    if constexpr (kCount == 4) Radix4(x);
    if constexpr (kCount == 8) Radix8<false>(x, kHalfRoot);
}

/// Fours far apart are transformed, turned, and joined by transforms of what stands side by side.
template <int kOrder, bool kInverse>
void Cplx(const float* src, float* dst, float first, float last) {
    constexpr int kCount = 1 << kOrder, kParts = kOrder < 2 ? kCount : 4, kRest = kCount / kParts;
    Value x[kParts][kRest];
    for (int n = 0; n < kRest; ++n) {
        Value y[kParts];
        for (int k = 0; k < kParts; ++k) {
            std::memcpy(&y[k], src + 2 * (n + k * kRest), sizeof(Value));
            if (kInverse) y[k] = Exchange(y[k]);
        }
        ScaledButterfly<kParts>(y, first);
        for (int k = 0; k < kParts; ++k) {
            // Value n of part k turns by n * k / kCount. At size 8, a product of 3 is a quarter
            // turn, (re, im) to (im, -re), and then an eighth.
            x[k][n] = n * k == 0                  ? y[k]
                      : kCount == 8 && n * k == 1 ? TurnEighth(y[k])
                      : kCount == 8 && n * k == 3 ? TurnEighth({y[k].im, -y[k].re})
                                                  : y[k] * Turn(n * k, kCount);
        }
    }
    for (int k = 0; k < kParts; ++k) {
        Butterfly<kRest>(x[k]);
        // Part k holds every kParts-th result: at size 32, part 1 yields values 1, 5, 9 and so on
        // up to 29.
        for (int n = 0; n < kRest; ++n) {
            const Value scaled = (kInverse ? Exchange(x[k][n]) : x[k][n]) * last;
            std::memcpy(dst + 2 * (k + n * kParts), &scaled, sizeof(Value));
        }
    }
}

/// The spectrum's values `step` apart: those with even numbers come from the sums of both halves of
/// the samples, the others from the differences.
template <int kCount, bool kNested>
void RealFwdStep(const float* x, Value* spectrum, int step, float scale) {
    if constexpr (kCount == 1) {
        spectrum[0].re = x[0] * scale;
    } else if constexpr (kCount == 2) {
        spectrum[0].re = (x[0] + x[1]) * scale;
        spectrum[step].re = (x[0] - x[1]) * scale;
    } else {
        constexpr int kHalf = kCount / 2, kQuarter = kCount / 4;
        float sums[kHalf], difs[kHalf];
        for (int n = 0; n < kHalf; ++n) {
            sums[n] = (x[n] + x[n + kHalf]) * scale;
            difs[n] = (x[n] - x[n + kHalf]) * scale;
        }
        // The sums already carry the scale, so the recursion gets 1. Its bins are the even ones
        // here, hence twice the step.
        RealFwdStep<kHalf, true>(sums, spectrum, 2 * step, 1);
        Value odd[kQuarter];
        for (int n = 0; n < kQuarter; ++n) {
            // Joining two differences a quarter of the size apart into one complex value leaves
            // bins 1, 5, 9 and so on to a single short transform.
            const Value pair = {difs[n], -difs[n + kQuarter]};
            // The eighth of a turn falls on n = kCount / 8. Nested steps multiply by it instead,
            // which can round differently.
            odd[n] = !kNested && 8 * n == kCount ? TurnEighth(pair) : pair * Turn(n, kCount);
        }
        Butterfly<kQuarter>(odd);
        for (int k = 1, n = 0; k < kHalf; k += 4, ++n) spectrum[k * step] = odd[n];
        // Bins 3, 7, 11 and so on are conjugates of bins mirrored at kCount: at size 32, odd[7] is
        // bin 29, whose conjugate is bin 3.
        for (int k = 3, n = kQuarter - 1; k < kHalf; k += 4, --n)
            spectrum[k * step] = {odd[n].re, -odd[n].im};
    }
}

template <int kOrder>
void RealFwd(const float* src, float* dst, float scale) {
    constexpr int kCount = 1 << kOrder, kHalf = kCount / 2;
    float x[kCount];
    std::memcpy(x, src, sizeof x);
    Value spectrum[kHalf + 1];
    RealFwdStep<kCount, false>(x, spectrum, 1, scale);
    // Bins 0 and kCount / 2 of real samples have no imaginary part, so the latter travels in the
    // free slot and kCount floats hold everything. One sample has only bin 0.
    if (kHalf) spectrum[0].im = spectrum[kHalf].re;
    std::memcpy(dst, spectrum, sizeof x);
}

/// The way back.
template <int kCount>
void RealInvStep(const Value* spectrum, int step, float* x, float scale) {
    if constexpr (kCount == 1) {
        x[0] = spectrum[0].re * scale;
    } else if constexpr (kCount == 2) {
        x[0] = (spectrum[0].re + spectrum[step].re) * scale;
        x[1] = (spectrum[0].re - spectrum[step].re) * scale;
    } else {
        constexpr int kHalf = kCount / 2, kQuarter = kCount / 4;
        float sums[kHalf];
        // Here the scale goes down the recursion, because each level scales only the bins it reads
        // itself.
        RealInvStep<kHalf>(spectrum, 2 * step, sums, scale);
        Value odd[kQuarter];
        for (int k = 1, n = 0; k < kHalf; k += 4, ++n) odd[n] = Exchange(spectrum[k * step]);
        for (int k = 3, n = kQuarter - 1; k < kHalf; k += 4, --n)
            odd[n] = {-spectrum[k * step].im, spectrum[k * step].re};
        if constexpr (kQuarter == 8) {
            // ScaledButterfly has no case for 8 values, so two transforms of 4 do it. The second
            // needs n/8 of a turn to join the first and n/32 like the rest, together 5n/32.
            Value even[4] = {odd[0], odd[2], odd[4], odd[6]}, rest[4] = {odd[1], odd[3], odd[5], odd[7]};
            ScaledButterfly<4>(even, scale);
            ScaledButterfly<4>(rest, scale);
            for (int n = 0; n < 4; ++n) {
                const Value a = even[n] * Turn(n, 32), b = rest[n] * Turn(5 * n, 32);
                odd[n] = a + b, odd[n + 4] = TurnEighth(a - b);
            }
        } else {
            ScaledButterfly<kQuarter>(odd, scale);
            for (int n = 1; n < kQuarter; ++n)
                odd[n] = 8 * n == kCount ? TurnEighth(odd[n]) : odd[n] * Turn(n, kCount);
        }
        for (int n = 0; n < kQuarter; ++n) {
            // The parts are exchanged back here. An odd bin and its conjugate add equal real
            // parts, hence the 2. The forward step negated the later difference of each pair, so
            // `im` is subtracted first and added half a block later.
            const float re = 2 * odd[n].im, im = 2 * odd[n].re;
            x[n] = sums[n] + re, x[n + kHalf] = sums[n] - re;
            x[n + kQuarter] = sums[n + kQuarter] - im, x[n + kQuarter + kHalf] = sums[n + kQuarter] + im;
        }
    }
}

template <int kOrder>
void RealInv(const float* src, float* dst, float scale) {
    constexpr int kCount = 1 << kOrder, kHalf = kCount / 2;
    Value spectrum[kHalf + 1];
    std::memcpy(spectrum, src, kCount * sizeof(float));
    if (kHalf) spectrum[kHalf].re = spectrum[0].im;
    float x[kCount];
    RealInvStep<kCount>(spectrum, 1, x, scale);
    std::memcpy(dst, x, sizeof x);
}

template <int... kOrders>
constexpr FftSmallKernels Forward(std::integer_sequence<int, kOrders...>) {
    return {{&RealFwd<kOrders>...}, {&Cplx<kOrders, false>...}};
}
template <int... kOrders>
constexpr FftSmallKernels Inverse(std::integer_sequence<int, kOrders...>) {
    return {{&RealInv<kOrders>...}, {&Cplx<kOrders, true>...}};
}

}  // namespace

constexpr auto kOrders = std::make_integer_sequence<int, kFftSmallOrders>();
// The place in each array is the order, 0 to 5.
const FftSmallKernels fftSmallFwd = Forward(kOrders), fftSmallInv = Inverse(kOrders);
