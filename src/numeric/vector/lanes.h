#pragma once
#include <cstring>

// Short vectors, which the compiler turns into vector instructions.
using Float4 [[gnu::vector_size(16)]] = float;
using Double2 [[gnu::vector_size(16)]] = double;

/// Reads a vector from any address.
template <class Vector>
Vector LoadLanes(const void* from) {
    Vector lanes;
    std::memcpy(&lanes, from, sizeof lanes);
    return lanes;
}
