/*
 * Runs complex recursive filters over a block: IirFeedForward sums weighted inputs into `w`, then
 * IirFeedback makes outputs from `w` and earlier outputs. Feedback takes steps of two outputs in
 * double precision and four in single. Within a step, `table` expresses each output by those
 * before the step, so none waits for its neighbour. The grouping of additions depends on N, on the
 * place in the block and, in double precision, partly on the alignment of an array, and it shapes
 * the rounded result.
 */
#pragma once
#include "numeric/iir/block_real.h"

// The two passes of block_real.h for complex filters. These overloads have the same contract and
// orders of addition of their own.

/// In double precision sums run from the oldest input to the newest.
template <class Sample>
void IirFeedForward(const Sample* x, Complex<double>* w, int64_t count, const Complex<double>* b, int32_t N) {
    for (int64_t n = 0; n < count; ++n) {
        Complex<double> sum = 0;
        for (int32_t j = 0; j <= N; ++j) sum = sum + b[N - j] * Complex<double>(Load(x + n + j));
        w[n] = sum;
    }
}

/// Inputs that need no conversion are taken in passes over a few taps. Each pass adds the sum so far
/// after its first terms.
inline void IirFeedForward(const Complex<double>* x, Complex<double>* w, int64_t count,
                           const Complex<double>* b, int32_t N) {
    // Alignment decides only how many taps a pass takes, and with that the rounding.
    const int32_t most = uintptr_t(w) % 16 == 0 ? 8 : 4;
    for (int32_t done = 0; done <= N; done += most) {
        const int32_t taps = std::min(most, N + 1 - done);
        // `w` keeps the partial sums between passes while later passes still read `x`, so the
        // arrays must not overlap.
        for (int64_t n = 0; n < count; ++n) {
            auto term = [=](int32_t j) { return b[N - done - j] * Load(x + n + done + j); };
            const bool alone = count % 2 && n == count - 1;
            // The earlier sum comes first for the last output of an odd count, last when a pass
            // has one or two taps, and otherwise after one term for odd n or two for even n. With
            // N = 9 and passes of 8, the second pass usually makes (t0 + t1) + before.
            const int32_t joins = done == 0 ? -1 : alone ? 0 : taps <= 2 ? taps : n % 2 ? 1 : 2;
            const Complex<double> before = done == 0 ? 0 : w[n];
            Complex<double> sum = 0;
            // The loop includes j = taps so that the earlier sum can follow the last term.
            for (int32_t j = 0; j <= taps; ++j) {
                if (j == joins) sum = sum + before;
                if (j < taps) sum = sum + term(j);
            }
            w[n] = sum;
        }
    }
}

/// Two outputs at a time.
inline void IirFeedback(const Complex<double>* w, Complex<double>* y, int64_t count,
                        const Complex<double>* table, int32_t N) {
    using Value = Complex<double>;
    const bool aligned = uintptr_t(y) % 16 == 0;
    int64_t i = N;
    const int64_t end = N + count;
    auto c = [&](int32_t k) { return table[(k - 1) * kWeights] * Load(y + i - k); };
    auto d = [&](int32_t k) { return table[(k - 1) * kWeights + 1] * Load(y + i - k); };
    for (; i + 2 <= end; i += 2, w += 2) {
        // This is the share of w[0] that reaches output i + 1 through output i. With N = 1,
        // weights 0.5 and 0.25, y[i - 1] = 4 and w = 1, 2, first is 2 + 1 = 3 and second is 1 + 2
        // + 0.5 = 3.5, the same as 0.5 * 3 + 2.
        const Value p = table[0] * w[0];
        Value first = 0, second = 0;
        if (N == 2) {
            first = (c(2) + c(1)) + w[0];
            second = aligned ? ((d(1) + p) + d(2)) + w[1] : ((d(1) + d(2)) + w[1]) + p;
        } else if (N == 4 && aligned) {
            first = (((c(4) + w[0]) + c(3)) + c(2)) + c(1);
            second = ((((d(4) + w[1]) + d(3)) + d(2)) + p) + d(1);
        } else {
            // Pairs run from the oldest output to the newest; an odd N leaves k = 1.
            int32_t k = N;
            for (; k >= 2; k -= 2) {
                second = (second + d(k - 1)) + d(k);
                first = first + (c(k) + c(k - 1));
            }
            if (k == 1) first = first + c(1), second = second + d(1);
            first = first + w[0];
            second = (second + w[1]) + p;
        }
        Store(y + i, first);
        Store(y + i + 1, second);
    }
    // An odd count leaves one output, and `w` already points at its sum.
    if (i == end) return;
    Value sum = 0;
    if (N == 4 && aligned) {
        sum = (((c(4) + c(3)) + *w) + c(2)) + c(1);
    } else {
        for (int32_t k = N; k > 0; --k) sum = sum + c(k);
        sum = sum + *w;
    }
    Store(y + i, sum);
}

/// In single precision the products with the real and the imaginary part of a tap add up apart.
template <class Sample>
void IirFeedForward(const Sample* x, Complex<float>* w, int64_t count, const Complex<float>* b, int32_t N) {
    using Value = Complex<float>;
    for (int64_t n = 0; n < count; ++n) {
        auto input = [=](int32_t j) { return Value(Load(x + n + N - j)); };
        // r(j) + s(j) is the whole product: input 1 + 2i and tap 3 + 4i give r = (3, 6) and s =
        // (-8, 4), together -5 + 10i.
        auto r = [=](int32_t j) { return Value(input(j).re * b[j].re, input(j).im * b[j].re); };
        auto s = [=](int32_t j) { return Value(input(j).im * -b[j].im, input(j).re * b[j].im); };
        Value sum = 0;
        int32_t j = N;
        if (N == 1) {
            sum = (r(1) + s(1)) + (r(0) + s(0));
        } else if (N == 2) {
            sum = (r(2) + r(1)) + ((r(0) + s(2)) + (s(1) + s(0)));
        } else if (N == 3) {
            sum = ((r(3) + r(2)) + (r(1) + r(0))) + ((s(3) + s(2)) + (s(1) + s(0)));
        } else if (N > 3 && count % 2 && n == count - 1) {
            for (; j >= 0; --j) sum = (sum + r(j)) + s(j);
        } else {
            for (; j >= 3; j -= 4) {
                sum = sum + ((r(j) + r(j - 1)) + (r(j - 2) + r(j - 3)));
                sum = sum + ((s(j) + s(j - 1)) + (s(j - 2) + s(j - 3)));
            }
            // Taps remain unless N + 1 is a multiple of 4: N = 6 takes taps 6 to 3 above and
            // arrives here with j = 2.
            if (j == 2) sum = (sum + (s(1) + s(0))) + ((r(2) + r(1)) + (r(0) + s(2)));
            if (j == 1) sum = sum + ((r(1) + r(0)) + (s(1) + s(0)));
            if (j == 0) sum = sum + (r(0) + s(0));
        }
        w[n] = sum;
    }
}

/// Four outputs at a time.
inline void IirFeedback(const Complex<float>* w, Complex<float>* y, int64_t count,
                        const Complex<float>* table, int32_t N) {
    using Value = Complex<float>;
    const Value inputs[] = {1, table[0], table[1], table[2]};  // weights of a sum in the outputs after it
    int64_t i = N;
    const int64_t end = N + count;
    for (; i + kWeights <= end; i += kWeights, w += kWeights)
        for (int32_t l = 0; l < kWeights; ++l) {
            // Only outputs before i are read, so each of the four can be stored as soon as it is
            // made.
            auto q = [&](int32_t k) { return Load(y + i - k) * table[(k - 1) * kWeights + l]; };
            Value sum = 0;
            int32_t k = N;
            for (; k >= 2; k -= 2) sum = sum + (q(k) + q(k - 1));
            if (k == 1) sum = sum + q(1);
            // w[m] enters output l with weight inputs[l - m]. Output 3 thus gets w[0] * table[2],
            // w[1] * table[1], w[2] * table[0] and plain w[3].
            sum = sum + w[0] * inputs[l];
            if (l >= 2) sum = (sum + w[1] * inputs[l - 1]) + w[2] * inputs[l - 2];
            if (l % 2) sum = sum + w[l];
            Store(y + i + l, sum);
        }
    // At most three outputs remain. Each may need the one just stored, so they go singly and use
    // only the first entry of each row.
    for (; i < end; ++i, ++w) {
        // The products with the real and the imaginary part of an earlier output.
        auto r = [&](int32_t k) { return Value(Load(y + i - k).re) * table[(k - 1) * kWeights]; };
        auto s = [&](int32_t k) { return Value(0, Load(y + i - k).im) * table[(k - 1) * kWeights]; };
        Value sum = 0;
        if (N == 1) {
            sum = r(1) + (*w + s(1));
        } else if (N == 2) {
            sum = (r(1) + r(2)) + (*w + (s(1) + s(2)));
        } else {
            // From N = 3 on, the products stay whole and add up from the oldest output, with the
            // new sum last.
            for (int32_t k = N; k > 0; --k) sum = sum + Load(y + i - k) * table[(k - 1) * kWeights];
            sum = sum + *w;
        }
        Store(y + i, sum);
    }
}
