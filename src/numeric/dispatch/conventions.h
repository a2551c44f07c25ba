#pragma once
#include <cstdint>

/// Result of every numeric operation. Negative: nothing was computed. Positive: computed, with a warning.
///
/// All operations share these rules: sources come before destinations, a length is a count of
/// elements and follows its arrays, arrays may start at any address, and pointers are checked first,
/// then lengths, then records, then everything else.
enum DspStatus : int32_t {
    DspOk = 0,
    DspTooShort = -6,
    DspNullPointer = -8,
    DspNoMemory = -9,
    DspZeroDivisor = -10,
    DspBadFftOrder = -15,
    DspBadFftFlag = -16,
    DspWrongRecord = -17,
    DspNoSections = -25,
    DspOverflow = 12,
    DspUnderflow = 17,
    DspSingularity = 18,
    DspOutsideDomain = 19,
    DspOtherVendor = 20,
    DspUnknownProcessor = 21,
    DspNoProcessorInfo = 36,
    DspNoCacheSize = 37,
};

/// A complex value as it lies in memory. Products are rounded part by part and treat infinities like
/// any other value.
template <class T>
struct Complex {
    T re = 0, im = 0;

    Complex() = default;
    constexpr Complex(T re, T im = 0) : re(re), im(im) {}
    template <class Other>
    explicit constexpr Complex(Complex<Other> x) : re(T(x.re)), im(T(x.im)) {}

    friend Complex operator+(Complex a, Complex b) { return {a.re + b.re, a.im + b.im}; }
    friend Complex operator-(Complex a, Complex b) { return {a.re - b.re, a.im - b.im}; }
    friend Complex operator*(Complex a, Complex b) {
        return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
    }
};
using ComplexF32 = Complex<float>;

/// A rectangle's extent: pixels in a row, and rows.
struct Size {
    int32_t width;
    int32_t height;
};
