#pragma once
#include <immintrin.h>

#include <cmath>
#include <concepts>
#include <limits>

#include "numeric/vector/elements.h"

// Filters read samples of any type as they are; these write them. Floating-point results are only
// rounded.
template <class Sample>
struct IirOutput {
    explicit IirOutput(int32_t = 0) {}

    template <class Value>
    void operator()(Sample* to, Value y) const {
        Store(to, Sample(y));
    }
};

/// Whole numbers are divided by 2^scaleFactor, rounded and limited.
template <std::integral Sample>
struct IirOutput<Sample> {
    explicit IirOutput(int32_t scaleFactor = 0) : factor(std::ldexp(1.0, -scaleFactor)) {}

    /// A result that is not a number becomes the highest sample.
    void operator()(Sample* to, double y) const {
        y *= factor;
        y = y < kHighest ? y : kHighest;
        y = y > kLowest ? y : kLowest;
        Store(to, Sample(_mm_cvtsd_si32(_mm_set_sd(y))));
    }
    /// Here it becomes the lowest.
    void operator()(Sample* to, float y) const {
        y *= float(factor);
        y = y > float(kHighest) ? float(kHighest) : y;
        y = y > float(kLowest) ? y : float(kLowest);
        Store(to, Sample(_mm_cvtss_si32(_mm_set_ss(y))));
    }

private:
    static constexpr double kHighest = std::numeric_limits<Sample>::max();
    static constexpr double kLowest = std::numeric_limits<Sample>::min();
    double factor;
};

template <std::integral Part>
struct IirOutput<Complex<Part>> {
    explicit IirOutput(int32_t scaleFactor = 0) : part(scaleFactor) {}

    template <class Value>
    void operator()(Complex<Part>* to, Complex<Value> y) const {
        Part* parts = reinterpret_cast<Part*>(to);
        part(parts, y.re);
        part(parts + 1, y.im);
    }

private:
    IirOutput<Part> part;
};
