#pragma once
#include <cstdint>

#include "numeric/vector/lanes.h"

// Vectors of complex values, and the few ways to rearrange them that transforms need. A vector
// consists of quads of four floats: one in a Float4, two in a Float8.
//
// All functions here and in the headers built on them are inlined into one function that names its
// instruction set. An ordinary inline function compiled for newer processors might be linked into
// code that must run on older ones.
#define FFT_INLINE [[gnu::always_inline]] inline

using Float8 [[gnu::vector_size(32)]] = float;

template <class Vector>
constexpr int kLanes = sizeof(Vector) / sizeof(float);

template <class Vector>
FFT_INLINE Vector LoadVector(const float* from) {
    Vector v;
    std::memcpy(&v, from, sizeof v);
    return v;
}
template <class Vector>
FFT_INLINE void StoreVector(float* to, Vector v) {
    std::memcpy(to, &v, sizeof v);
}

/// A vector whose second quad, if it has one, comes from a place of its own.
template <class Vector>
FFT_INLINE Vector LoadQuads(const float* first, const float* second) {
    if constexpr (kLanes<Vector> == 4)
        return LoadVector<Vector>(first);
    else
        return __builtin_shufflevector(LoadVector<Float4>(first), LoadVector<Float4>(second), 0, 1, 2, 3, 4,
                                       5, 6, 7);
}
template <class Vector>
FFT_INLINE void StoreQuads(float* first, float* second, Vector v) {
    StoreVector(first, __builtin_shufflevector(v, v, 0, 1, 2, 3));
    if constexpr (kLanes<Vector> == 8) StoreVector(second, __builtin_shufflevector(v, v, 4, 5, 6, 7));
}

/// In each quad the elements that four numbers name: 0 to 3 from `a`, 4 to 7 from `b`.
template <int i, int j, int k, int l, class Vector>
FFT_INLINE Vector Shuffle(Vector a, Vector b) {
    if constexpr (kLanes<Vector> == 4) {
        return __builtin_shufflevector(a, b, i, j, k, l);
    } else {
        constexpr auto at = [](int element) { return element < 4 ? element : element + 4; };
        return __builtin_shufflevector(a, b, at(i), at(j), at(k), at(l),  //
                                       at(i) + 4, at(j) + 4, at(k) + 4, at(l) + 4);
    }
}

/// The first (0) or second (1) halves of two vectors, side by side.
template <int half, class Vector>
FFT_INLINE Vector JoinHalves(Vector a, Vector b) {
    constexpr int i = half * kLanes<Vector> / 2;
    if constexpr (kLanes<Vector> == 4)
        return __builtin_shufflevector(a, b, i, i + 1, i + 4, i + 5);
    else
        return __builtin_shufflevector(a, b, i, i + 1, i + 2, i + 3, i + 8, i + 9, i + 10, i + 11);
}

/// Which of a vector's consecutive values stands in a lane, and the reverse. Two quads exchange a pair,
/// which lets interleaved values come and go without crossing from one quad into the other.
constexpr int LaneValue(int lanes, int lane) {
    constexpr int kOrder[] = {0, 1, 4, 5, 2, 3, 6, 7};
    return lanes == 4 ? lane : kOrder[lane];
}

/// One complex value in each lane. Arrays of these, "blocks", are what transforms compute on.
template <class Vector>
struct ComplexLanes {
    Vector re, im;
};

template <class Vector>
FFT_INLINE ComplexLanes<Vector> LoadBlock(const float* from) {
    return {LoadVector<Vector>(from), LoadVector<Vector>(from + kLanes<Vector>)};
}
template <class Vector>
FFT_INLINE void StoreBlock(float* to, ComplexLanes<Vector> v) {
    StoreVector(to, v.re);
    StoreVector(to + kLanes<Vector>, v.im);
}

template <class Vector>
FFT_INLINE ComplexLanes<Vector> operator+(ComplexLanes<Vector> a, ComplexLanes<Vector> b) {
    return {a.re + b.re, a.im + b.im};
}
template <class Vector>
FFT_INLINE ComplexLanes<Vector> operator-(ComplexLanes<Vector> a, ComplexLanes<Vector> b) {
    return {a.re - b.re, a.im - b.im};
}
/// a + i b.
template <class Vector>
FFT_INLINE ComplexLanes<Vector> AddTurned(ComplexLanes<Vector> a, ComplexLanes<Vector> b) {
    return {a.re - b.im, a.im + b.re};
}
/// a - i b.
template <class Vector>
FFT_INLINE ComplexLanes<Vector> SubTurned(ComplexLanes<Vector> a, ComplexLanes<Vector> b) {
    return {a.re + b.im, a.im - b.re};
}

// Where complex values stand outside of transforms. `at` counts values.

/// Real and imaginary parts in turn.
template <class Float>
struct Interleaved {
    Float* data;

    FFT_INLINE Interleaved(Float* data) : data(data) {}
    template <class Vector>
    FFT_INLINE ComplexLanes<Vector> Load(int64_t at) const {
        return Separate(LoadVector<Vector>(data + 2 * at),
                        LoadVector<Vector>(data + 2 * at + kLanes<Vector>));
    }
    /// Four values from one place, or from each of two in a Float8.
    template <class Vector>
    FFT_INLINE ComplexLanes<Vector> LoadFours(int64_t first, int64_t second) const {
        if constexpr (kLanes<Vector> == 4) return Load<Vector>(first);
        return Separate(LoadVector<Vector>(data + 2 * first), LoadVector<Vector>(data + 2 * second));
    }
    template <class Vector>
    FFT_INLINE void Store(int64_t at, ComplexLanes<Vector> v) const {
        StoreVector(data + 2 * at, Shuffle<0, 4, 1, 5>(v.re, v.im));
        StoreVector(data + 2 * at + kLanes<Vector>, Shuffle<2, 6, 3, 7>(v.re, v.im));
    }

    /// The same values, the last one first.
    template <class Vector>
    FFT_INLINE ComplexLanes<Vector> LoadReversed(int64_t at) const {
        constexpr int kHalf = kLanes<Vector>;
        const float* from = data + 2 * at;
        auto a = LoadQuads<Vector>(from + 2 * kHalf - 4, from + kHalf);
        auto b = LoadQuads<Vector>(from + kHalf - 4, from);
        return {Shuffle<2, 0, 6, 4>(a, b), Shuffle<3, 1, 7, 5>(a, b)};
    }
    template <class Vector>
    FFT_INLINE void StoreReversed(int64_t at, ComplexLanes<Vector> v) const {
        constexpr int kHalf = kLanes<Vector>;
        float* to = data + 2 * at;
        Vector a = Shuffle<0, 4, 1, 5>(v.re, v.im), b = Shuffle<2, 6, 3, 7>(v.re, v.im);
        StoreQuads(to + 2 * kHalf - 4, to + kHalf, Shuffle<2, 3, 0, 1>(a, a));
        StoreQuads(to + kHalf - 4, to, Shuffle<2, 3, 0, 1>(b, b));
    }

private:
    template <class Vector>
    FFT_INLINE static ComplexLanes<Vector> Separate(Vector a, Vector b) {
        return {Shuffle<0, 2, 4, 6>(a, b), Shuffle<1, 3, 5, 7>(a, b)};
    }
};

/// Blocks that another transform goes on with.
struct Blocks {
    float* data;

    FFT_INLINE Blocks(float* data) : data(data) {}
    template <class Vector>
    FFT_INLINE void Store(int64_t at, ComplexLanes<Vector> v) const {
        StoreBlock(data + 2 * at, v);
    }
};
