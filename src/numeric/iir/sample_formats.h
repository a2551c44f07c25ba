#pragma once
#include "numeric/vector/elements.h"

// Formats of the samples that filters read and write: how one gets from memory into the filter's
// own precision and back.

struct F32 {
    using Sample = float;
    static double Read(const float* x) { return Load(x); }
    void Write(float* to, double y) const { Store(to, float(y)); }
};

struct F64 {
    using Sample = double;
    static double Read(const double* x) { return Load(x); }
    void Write(double* to, double y) const { Store(to, y); }
};
