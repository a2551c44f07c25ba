/*
 * Times two array functions on 1024 floats of 5.5 and prints nanoseconds for one element. Both
 * take input, output and length, so one lambda can run either.
 */
#include "numeric/vmath/vmath.h"

#include <cstdio>
#include <vector>

#include "bench.h"

static void VectorMath() {
    constexpr int kLength = 1024;
    std::vector<float> x(kLength, 5.5f), y(kLength);
    std::printf("%-14s ns for one element\n", "function");
    auto row = [&](const char* name, auto function) {
        std::printf("%-14s %.3f\n", name,
                    Microseconds([&] { function(x.data(), y.data(), kLength); }) * 1000 / kLength);
    };
    row("VecExpA_F32", VecExpA_F32);
    row("VecSqrtA_F32", VecSqrtA_F32);
}
static const Topic topic("vmath", &VectorMath);
