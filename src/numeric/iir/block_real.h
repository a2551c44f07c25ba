#pragma once
#include <concepts>

#include "numeric/vector/elements.h"
#include "numeric/vector/lanes.h"

// Filtering a long block takes two passes: the feed-forward sums of all samples, which do not depend
// on each other, then the recursion, four outputs at a time. `Value` is the filter's precision. The
// order of additions is part of the result: sounds must not change with the build.

/// w[n] = b0 x[n+N] + b1 x[n+N-1] + ... + bN x[n].
template <class Value, class Sample>
void IirFeedForward(const Sample* x, Value* w, int64_t count, const Value* b, int32_t N) {
    constexpr bool wide = std::same_as<Value, double>;
    auto term = [=](int64_t n, int32_t j) { return b[j] * Value(Load(x + n + N - j)); };
    int64_t n = 0;
    auto fill = [&](int64_t end, auto sum) {
        for (; n < end; ++n) w[n] = sum(n);
    };
    if (N == 0) return fill(count, [=](int64_t n) { return term(n, 0); });
    if (N == 1) return fill(count, [=](int64_t n) { return term(n, 1) + term(n, 0); });
    if (N == 2) {
        if (wide) fill(count & ~7, [=](int64_t n) { return term(n, 2) + (term(n, 1) + term(n, 0)); });
        return fill(count, [=](int64_t n) { return (term(n, 2) + term(n, 1)) + term(n, 0); });
    }
    if (N == 3)
        return fill(count, [=](int64_t n) { return (term(n, 3) + term(n, 2)) + (term(n, 1) + term(n, 0)); });

    fill(count & ~3, [=](int64_t n) {
        Value sum = 0;
        int32_t j = N;
        for (; j >= 3; j -= 4) {
            const Value t0 = term(n, j), t1 = term(n, j - 1), t2 = term(n, j - 2), t3 = term(n, j - 3);
            sum = wide && n % 4 < 2 ? ((sum + t0) + t1) + (t2 + t3) : sum + ((t0 + t1) + (t2 + t3));
        }
        if (j == 2 && wide) return sum + ((term(n, 2) + term(n, 1)) + term(n, 0));
        if (j == 2) return (sum + term(n, 0)) + (term(n, 2) + term(n, 1));
        if (j == 1) return sum + (term(n, 1) + term(n, 0));
        return j == 0 ? sum + term(n, 0) : sum;
    });
    fill(count, [=](int64_t n) {
        Value sum = 0;
        for (int32_t j = N; j >= 0; --j) sum += term(n, j);
        return sum;
    });
}

/// Weights of earlier outputs in four outputs: a row for y[i-1], one for y[i-2] and so on. A row's
/// first entry is the coefficient of the recursion itself.
constexpr int kWeights = 4;

/// y[i] = w[i-N] + c1 y[i-1] + ... + cN y[i-N], alone.
template <class Value>
Value IirSingleOutput(Value w, const Value* y, const Value* table, int32_t N) {
    auto term = [=](int32_t k) { return y[-k] * table[(k - 1) * kWeights]; };
    if (N == 1) return term(1) + w;
    if (N == 2) return std::same_as<Value, double> ? (term(1) + w) + term(2) : term(1) + (w + term(2));
    if (N == 3) return (term(1) + term(2)) + (w + term(3));
    if (N == 4) return (term(1) + term(2)) + ((term(3) + term(4)) + w);
    Value sum = 0;
    for (int32_t k = N; k > 0; --k) sum += term(k);
    return sum + w;
}

/// The part of the output i+l that earlier outputs make; `term(k)` is that of y[i-k].
template <class Term>
double IirHistoryPart(Term term, int32_t N) {
    if (N == 1) return term(1);
    if (N == 2) return term(1) + term(2);
    if (N == 3) return term(2) + (term(1) + term(3));
    if (N == 4) return (term(1) + term(2)) + (term(3) + term(4));
    double sum = 0;
    int32_t k = N;
    for (; k > 4; k -= 4) sum = (sum + (term(k) + term(k - 1))) + (term(k - 2) + term(k - 3));
    if (k == 1) return sum + term(1);
    if (k == 2) return sum + (term(2) + term(1));
    if (k == 3) return sum + ((term(1) + term(2)) + term(3));
    return (sum + ((term(2) + term(3)) + term(4))) + term(1);
}

/// Output i+l of a step in double precision: what came before, then the new sums w.
inline double IirStepOutput(const double* w, const double* y, const double* table, int32_t N, int32_t l) {
    const double history =
        IirHistoryPart([=](int32_t k) { return y[-k] * table[(k - 1) * kWeights + l]; }, N);
    const double c = table[0], d = table[1], e = table[2];
    const double input[] = {w[0], w[1] + w[0] * c, (w[1] * c + w[0] * d) + w[2],
                            (w[1] * d + w[0] * e) + (w[2] * c + w[3])};
    return history + input[l];
}

/// The same in single precision, where old and new parts mix.
inline float IirStepOutput(const float* w, const float* y, const float* table, int32_t N, int32_t l) {
    const float c = table[0], d = table[1], e = table[2];
    const float weights[3][kWeights] = {{1, c, d, e}, {0, 1, c, d}, {0, 0, 1, c}};
    const float f0 = w[0] * weights[0][l], f1 = w[1] * weights[1][l], f2 = w[2] * weights[2][l];
    const float f3 = l == 3 ? w[3] : 0;
    auto q = [=](int32_t k) { return y[-k] * table[(k - 1) * kWeights + l]; };
    if (N == 1) return (q(1) + f0) + ((f1 + f2) + f3);
    if (N == 3) return ((q(3) + q(2)) + f3) + ((q(1) + f0) + (f1 + f2));
    float sum = 0;
    int32_t k = N;
    for (; k > 4; k -= 4) sum += (q(k) + q(k - 1)) + (q(k - 2) + q(k - 3));
    if (k == 1) return sum + (((q(1) + f0) + f3) + (f1 + f2));
    if (k == 3) return (sum + f3) + ((f1 + f2) + ((q(3) + q(2)) + (q(1) + f0)));
    const float last = (f0 + f1) + (f2 + f3);
    return k == 2 ? sum + ((q(2) + q(1)) + last) : sum + (((q(4) + q(3)) + (q(2) + q(1))) + last);
}

/// Continues the N outputs in `y` by `count` more; N is at least 1. `y` is a plain array, not one at any
/// address: through Load and Store a section takes a quarter longer.
template <class Value>
void IirFeedback(const Value* w, Value* y, int64_t count, const Value* table, int32_t N) {
    int64_t i = N;
    const int64_t end = N + count;
    for (; i + kWeights <= end; i += kWeights, w += kWeights)
        for (int32_t l = 0; l < kWeights; ++l) y[i + l] = IirStepOutput(w, y + i, table, N, l);
    for (; i < end; ++i, ++w) y[i] = IirSingleOutput(*w, y + i, table, N);
}
