/*
 * Times vector routines on 1024 elements each and prints nanoseconds for one element. The rows
 * share their buffers, so a row may find what earlier ones left in dst.
 */
#include <cstdio>
#include <vector>

#include "bench.h"
#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"

static void Vector() {
    constexpr int kLength = 1024;
    // Twice the length, because the complex routines read the same memory as 1024 pairs of floats.
    std::vector<float> a(2 * kLength, 0.5f), b(2 * kLength, 0.25f), dst(2 * kLength);
    auto* complex = reinterpret_cast<ComplexF32*>(a.data());
    auto* product = reinterpret_cast<ComplexF32*>(dst.data());
    float low, high;
    int index;
    std::printf("%-22s ns for one element\n", "operation");
    auto row = [](const char* name, auto work) {
        std::printf("%-22s %.3f\n", name, Microseconds(work) * 1000 / kLength);
    };
    row("VecAdd_F32", [&] { VecAdd_F32(a.data(), b.data(), dst.data(), kLength); });
    // The constant is far below the step between floats near 0.5, about 6e-8 upwards, so the sums
    // round back to 0.5 and the input stays the same for the rows that follow.
    row("VecAddCInPlace_F32", [&] { VecAddCInPlace_F32(1e-15f, a.data(), kLength); });
    row("VecAddProduct_F32", [&] { VecAddProduct_F32(a.data(), a.data(), dst.data(), kLength); });
    row("VecMinMax_F32", [&] { VecMinMax_F32(a.data(), kLength, &low, &high); });
    row("VecMaxIndx_F32", [&] { VecMaxIndx_F32(a.data(), kLength, &high, &index); });
    row("VecDotProduct_F32", [&] { VecDotProduct_F32(a.data(), b.data(), kLength, &high); });
    row("VecMulComplex_F32", [&] { VecMulComplex_F32(complex, complex, product, kLength); });
    row("VecMagnitude_C32", [&] { VecMagnitude_C32(complex, dst.data(), kLength); });
    row("VecPhase_C32", [&] { VecPhase_C32(complex, dst.data(), kLength); });
    row("SseMaxAbs", [&] { SseMaxAbs(a.data(), kLength, &high); });
    row("SseAddScaled", [&] { SseAddScaled(dst.data(), a.data(), kLength, 0.5f); });
}
static const Topic topic("vector", &Vector);
