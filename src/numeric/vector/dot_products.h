/*
 * Computes dot products by spreading terms over up to eight partial sums and joining these in a
 * fixed order. A function picks a TermOrder, often from the addresses of its arrays, and
 * SumOfTerms follows it, since rounded additions give other results in another order. Scaled
 * variants then multiply the sum, round it and limit it to 32 bits. Sums of 16-bit products in
 * 64-bit integers need no such order and use a plain loop. Nothing here checks pointers.
 */
#pragma once
#include <string_view>

#include "numeric/dispatch/float_mode.h"
#include "numeric/dispatch/processor_probes.h"
#include "numeric/vector/elements.h"

// Dot products of further element types; complex values are not conjugated. Names give the types of
// both arrays and of the result. The partial sums and their order are part of a rounded result.

template <class T>
Complex<T> operator*(T a, Complex<T> b) {
    // Two products suffice, as the real factor has no imaginary part to multiply.
    return {a * b.re, a * b.im};
}

/// A sum of complex products, kept as the sums of what the first factors' real and imaginary parts
/// contribute.
template <class T>
struct ComplexSum {
    Complex<T> real = T(0), imaginary = T(0);

    ComplexSum() = default;
    // For a = 1+2i and b = 3+4i, real becomes 3+4i and imaginary 6+8i. TotalOf later gives (3-8) +
    // (4+6)i = -5+10i.
    ComplexSum(Complex<T> a, Complex<T> b) : real(a.re * b), imaginary(a.im * b) {}
    friend ComplexSum operator+(ComplexSum x, ComplexSum y) {
        x.real = x.real + y.real, x.imaginary = x.imaginary + y.imaginary;
        return x;
    }
};
template <class T>
T TotalOf(T sum) {
    return sum;
}
template <class T>
Complex<T> TotalOf(ComplexSum<T> sum) {
    // The second sum still lacks its factor i, which turns its imaginary part into a negative real
    // one. Doing this once at the end keeps the additions of both sums apart until then.
    return {sum.real.re - sum.imaginary.im, sum.real.im + sum.imaginary.re};
}

/// Where the terms of a sum go. There are eight partial sums, named by digits.
struct TermOrder {
    int64_t lead = 0;             // terms before the first block, all to sum 0
    std::string_view block = "";  // the sums for the terms of each block
    std::string_view rest = "0";  // the sums for what remains, taken in turn
    int64_t kept = 0;             // whole blocks that are left to the rest
};

/// Adds up term(0) to term(len - 1).
template <class Term>
auto SumOfTerms(int64_t len, const TermOrder& order, Term term) {
    // Sums that an order doesn't name stay 0, and a length of 0 gives 0.
    decltype(term(0)) sums[8] = {};
    int64_t i = 0;
    auto add = [&](char name) {
        auto& sum = sums[name - '0'];
        // The index advances with each call, so terms are taken in array order whichever sum
        // receives them.
        sum = sum + term(i++);
    };
    while (i < std::min(order.lead, len)) add('0');
    const int64_t size = int64_t(order.block.size());
    // An empty block must skip this loop, which would never advance. With a block of 6 and kept =
    // 1, 14 terms fill one block and leave 8 to the rest, because 8 is less than 12.
    while (size && len - i >= size * (1 + order.kept))
        for (char name : order.block) add(name);
    for (size_t k = 0; i < len; ++k) add(order.rest[k % order.rest.size()]);
    auto total = [&](int k) { return TotalOf(sums[k]); };
    // Sums with even names join first, then those with odd names, then both halves. Regrouping
    // them can change the last bits of the result.
    return ((total(0) + total(2)) + (total(4) + total(6))) + ((total(1) + total(3)) + (total(5) + total(7)));
}

inline bool Halfway(const void* array) {
    return uintptr_t(array) % 16 == 8;
}
inline bool Aligned(const void* array) {
    return uintptr_t(array) % 16 == 0;
}

inline void VecDotProduct_F32F32F64(const float* a, const float* b, int64_t len, double* result) {
    // Of 8 terms, the first six go to sums 0, 1, 2, 3, 0, 1 and the last two to sum 2. A product
    // of two floats is exact in double, so only the additions round.
    Store(result, SumOfTerms(len, {.block = "012301", .rest = "2"},
                             [=](int64_t i) { return double(Load(a + i)) * Load(b + i); }));
}
inline void VecDotProduct_F32C32C64(const float* a, const ComplexF32* b, int64_t len,
                                    Complex<double>* result) {
    // The lead is 1 when bit 2 of the address is set: an array 4 bytes past a multiple of 8 then
    // starts its blocks on such a multiple.
    const TermOrder order = {.lead = int64_t(uintptr_t(a) >> 2 & 1), .block = "0202", .rest = "2"};
    Store(result, SumOfTerms(len, order,
                             [=](int64_t i) { return double(Load(a + i)) * Complex<double>(Load(b + i)); }));
}
inline void VecDotProduct_F32C32C32(const float* a, const ComplexF32* b, int64_t len, ComplexF32* result) {
    // One leading element of 8 bytes brings a halfway b to a multiple of 16. The longer block is
    // no mere repetition of the shorter: its seventh term goes to sum 0 and its ninth to sum 2.
    const bool aligned = Aligned(b) || (Halfway(b) && uintptr_t(a) % 4 == 0);
    const TermOrder order = {.lead = Halfway(b), .block = aligned ? "012301230123" : "012301"};
    Store(result, SumOfTerms(len, order, [=](int64_t i) { return Load(a + i) * Load(b + i); }));
}
inline void VecDotProduct_F64F64F64(const double* a, const double* b, int64_t len, double* result) {
    const bool lead = !Aligned(a) && !Aligned(b) && (Halfway(a) || Halfway(b));
    // After a leading term both arrays are aligned only if both began halfway. If just one did,
    // the term is still taken, but the blocks have six terms.
    const bool aligned = lead ? Halfway(a) && Halfway(b) : Aligned(a) && Aligned(b);
    const TermOrder order = {.lead = lead, .block = aligned ? "01234567" : "012345", .rest = "01"};
    Store(result, SumOfTerms(len, order, [=](int64_t i) { return Load(a + i) * Load(b + i); }));
}
inline void VecDotProduct_F64C64C64(const double* a, const Complex<double>* b, int64_t len,
                                    Complex<double>* result) {
    Store(result, SumOfTerms(len, {.block = Aligned(b) ? "0246" : "464"},
                             [=](int64_t i) { return Load(a + i) * Load(b + i); }));
}

template <class T, class Element>
void DotProductOfComplex(const Element* a, const Element* b, int64_t len, Complex<T>* result) {
    // Only sums in single precision are spread.
    const bool spread = std::is_same_v<T, float>,
               lead = !Aligned(a) && !Aligned(b) && (Halfway(a) || Halfway(b));
    // No block is named, so all terms after the lead belong to the rest: sums 0 and 1 in turn for
    // floats, sum 0 alone for doubles.
    const TermOrder order = {.lead = spread && lead, .rest = spread ? "01" : "0"};
    Store(result, SumOfTerms(len, order, [=](int64_t i) {
              return ComplexSum<T>(Complex<T>(Load(a + i)), Complex<T>(Load(b + i)));
          }));
}
inline constexpr auto VecDotProduct_C32C32C64 = DotProductOfComplex<double, ComplexF32>;
inline constexpr auto VecDotProduct_C32C32C32 = DotProductOfComplex<float, ComplexF32>;
inline constexpr auto VecDotProduct_C64C64C64 = DotProductOfComplex<double, Complex<double>>;

// Sums of whole numbers that are scaled, rounded to the nearest and limited.

inline int32_t LimitedInteger(double x) {
    if (x > INT32_MAX) return INT32_MAX;
    // The conversion follows the current rounding mode, which ScaledSum sets for it. To nearest,
    // ties go to the even number: 2.5 gives 2 and 3.5 gives 4.
    return x >= INT32_MIN ? _mm_cvtsd_si32(_mm_set_sd(x)) : INT32_MIN;  // so do NaNs
}
inline void StoreScaled(int32_t* result, double sum, double multiplier) {
    Store(result, LimitedInteger(sum * multiplier));
}
inline void StoreScaled(Complex<int32_t>* result, Complex<double> sum, double multiplier) {
    Store(result, {LimitedInteger(sum.re * multiplier), LimitedInteger(sum.im * multiplier)});
}
template <class Term, class Result>
void ScaledSum(int64_t len, const TermOrder& order, Term term, Result* result, const double* multiplier) {
    // The summation runs in here too, because its additions depend on the rounding mode as much as
    // the final conversion does.
    RunWithCleared(kMxcsrRounding,
                   [&] { StoreScaled(result, SumOfTerms(len, order, term), Load(multiplier)); });
}

inline void VecDotProductScaled_I32I32I32(const int32_t* a, const int32_t* b, int64_t len, int32_t* result,
                                          const double* multiplier) {
    // Products can need more than the 53 bits of a double, so the order matters even for integers.
    ScaledSum(
        len, {.block = "012301", .kept = 1}, [=](int64_t i) { return double(Load(a + i)) * Load(b + i); },
        result, multiplier);
}
inline void VecDotProductScaled_I32CI32CI32(const int32_t* a, const Complex<int32_t>* b, int64_t len,
                                            Complex<int32_t>* result, const double* multiplier) {
    ScaledSum(
        len, {.block = "0202", .kept = 1},
        [=](int64_t i) { return double(Load(a + i)) * Complex<double>(Load(b + i)); }, result, multiplier);
}
inline void VecDotProductScaled_CI32CI32CI32(const Complex<int32_t>* a, const Complex<int32_t>* b,
                                             int64_t len, Complex<int32_t>* result,
                                             const double* multiplier) {
    ScaledSum(
        len, {},
        [=](int64_t i) {
            return ComplexSum<double>(Complex<double>(Load(a + i)), Complex<double>(Load(b + i)));
        },
        result, multiplier);
}
inline void VecDotProductScaled_I16I32I32(const int16_t* a, const int32_t* b, int64_t len, int32_t* result,
                                          const double* multiplier) {
    const uintptr_t address = uintptr_t(a);
    ScaledSum(
        len, {.lead = address % 2 ? len : int64_t(-address % 16 / 2), .block = "01230123"},
        [=](int64_t i) { return double(Load(a + i)) * Load(b + i); }, result, multiplier);
}

// Exact sums.

template <class A, class B, class Sum>
void VecDotProductExact(const A* a, const B* b, int64_t len, Sum* result) {
    Sum sum = 0;
    // Factors are widened before they are multiplied. Two real products of -32768 with itself
    // would already overflow 32 bits, at 2^31.
    for (int64_t i = 0; i < len; ++i) sum = sum + Sum(Load(a + i)) * Sum(Load(b + i));
    Store(result, sum);
}
inline constexpr auto VecDotProduct_I16I16I64 = VecDotProductExact<int16_t, int16_t, int64_t>;
inline constexpr auto VecDotProductB_I16I16I64 = VecDotProduct_I16I16I64;
inline constexpr auto VecDotProduct_I16CI16CI64 =
    VecDotProductExact<int16_t, Complex<int16_t>, Complex<int64_t>>;
inline constexpr auto VecDotProduct_CI16CI16CI64 =
    VecDotProductExact<Complex<int16_t>, Complex<int16_t>, Complex<int64_t>>;
