#pragma once
#include <immintrin.h>

#include <cstdint>
#include <cstring>

// Short vectors, which the compiler turns into vector instructions.
using Float4 [[gnu::vector_size(16)]] = float;
using Int4 [[gnu::vector_size(16)]] = int32_t;
using Word4 [[gnu::vector_size(16)]] = uint32_t;

/// Reads a vector from any address.
template <class Vector>
Vector LoadLanes(const void* from) {
    Vector lanes;
    std::memcpy(&lanes, from, sizeof lanes);
    return lanes;
}

/// Whether a comparison holds in every lane, or in one.
inline bool All(Int4 comparison) {
    return _mm_movemask_ps(Float4(comparison)) == 15;
}
inline bool Any(Int4 comparison) {
    return _mm_movemask_ps(Float4(comparison)) != 0;
}
