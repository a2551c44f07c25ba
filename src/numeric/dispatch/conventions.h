#pragma once
#include <complex>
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

using ComplexF32 = std::complex<float>;

/// A rectangle's extent: pixels in a row, and rows.
struct Size {
    int32_t width;
    int32_t height;
};
