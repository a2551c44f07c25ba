/*
 * Real transforms of N floats, computed as complex radix-2 transforms of full length N. The set-up
 * stores a scale for each direction and a table of roots of unity. Both directions copy their
 * input into N complex values, run Transform and copy N floats back. Transform never scales, so
 * its callers multiply by the factor of their direction.
 */
#include "numeric/fft/fft.h"

#include <cmath>
#include <cstring>
#include <memory>
#include <vector>

struct FftSpec {
    uint32_t kind = 6;
    int32_t order;
    float scaleFwd, scaleInv;
    std::vector<ComplexF32> turns;  // e^(-2 pi i k / N)
};

DspStatus FftInitAlloc_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t) {
    if (!spec) return DspNullPointer;
    if (order < 0 || order > 30) return DspBadFftOrder;
    if (flag != 1 && flag != 2 && flag != 4 && flag != 8) return DspBadFftFlag;
    // Orders 28 to 30 are refused only after the flag has been checked, so together with a bad
    // flag they report DspBadFftFlag.
    if (order > 27) return DspBadFftOrder;
    try {
        const size_t count = size_t(1) << order;
        // For order 4, flag 4 gives 1/4 in both directions, flag 1 gives 1/16 forward and 1
        // inverse, and flag 8 leaves both at 1.
        const float scale = flag == 4 ? float(1 / std::sqrt(double(count))) : 1 / float(count);
        auto made = std::make_unique<FftSpec>();
        made->order = order;
        made->scaleFwd = flag & (1 | 4) ? scale : 1;
        made->scaleInv = flag & (2 | 4) ? scale : 1;
        made->turns.resize(count);
        for (size_t k = 0; k < count; ++k)
            made->turns[k] = ComplexF32(std::polar(1.0, -2 * M_PI * double(k) / double(count)));
        *spec = made.release();
        return DspOk;
    } catch (const std::bad_alloc&) {
        return DspNoMemory;
    }
}

// The size is 0 because the transforms ignore their work argument and allocate vectors instead.
DspStatus FftGetBufSize(const FftSpec* spec, int32_t* bytes) {
    if (!spec || !bytes) return DspNullPointer;
    if (spec->kind != 6) return DspWrongRecord;
    *bytes = 0;
    return DspOk;
}

/// All N values of the transform, by halves.
static void Transform(std::vector<ComplexF32>& data, const FftSpec& spec, bool inverse) {
    const size_t count = data.size();
    for (size_t i = 0, j = 0; i < count; ++i) {
        if (i < j) std::swap(data[i], data[j]);
        // Adds one to j from the top bit down, which keeps j the bit reversal of i. For count 8, j
        // = 6 (i = 3) loses bits 4 and 2 and gains bit 1, giving 1 for i = 4. After the last i,
        // `bit` runs down to 0 and ends the loop.
        size_t bit = count / 2;
        while (bit && j & bit) j ^= bit, bit /= 2;
        j |= bit;
    }
    for (size_t half = 1; half < count; half *= 2)
        for (size_t start = 0; start < count; start += 2 * half)
            for (size_t k = 0; k < half; ++k) {
                // The table is made for the full length, so shorter runs step through it faster:
                // with count 8, half 2 and k 1 this is turns[2], which is -i.
                ComplexF32 turn = spec.turns[k * (count / 2 / half)];
                ComplexF32 odd = data[start + half + k] * (inverse ? std::conj(turn) : turn);
                ComplexF32 even = data[start + k];
                data[start + k] = even + odd;
                data[start + half + k] = even - odd;
            }
}

static DspStatus Check(const float* data, const FftSpec* spec) {
    if (!spec) return DspNullPointer;
    if (spec->kind != 6) return DspWrongRecord;
    return data ? DspOk : DspNullPointer;
}

DspStatus FftFwdInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t*) {
    if (DspStatus status = Check(srcdst, spec)) return status;
    const size_t count = size_t(1) << spec->order;
    std::vector<float> signal(count);
    std::memcpy(signal.data(), srcdst, count * sizeof(float));
    std::vector<ComplexF32> data(signal.begin(), signal.end());
    Transform(data, *spec, false);
    for (ComplexF32& x : data) x *= spec->scaleFwd;
    // Both the first and the middle value of a real signal's spectrum are real, so the middle one
    // fits into the first one's imaginary part. For N = 8 the floats are re0, re4, re1, im1, re2,
    // im2, re3, im3.
    if (count > 1) data[0].imag(data[count / 2].real());
    std::memcpy(srcdst, data.data(), count * sizeof(float));
    return DspOk;
}

DspStatus FftInvInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t*) {
    if (DspStatus status = Check(srcdst, spec)) return status;
    const size_t count = size_t(1) << spec->order;
    std::vector<ComplexF32> data(count);
    std::memcpy(static_cast<void*>(data.data()), srcdst, count * sizeof(float));
    // The middle value must be taken out before the next line clears its slot.
    if (count > 1) data[count / 2] = data[0].imag();
    data[0].imag(0);
    // The upper half mirrors the lower one, conjugated, which makes the result real; for N = 8
    // this fills 7, 6 and 5.
    for (size_t k = 1; k < count / 2; ++k) data[count - k] = std::conj(data[k]);
    Transform(data, *spec, true);
    std::vector<float> signal(count);
    for (size_t n = 0; n < count; ++n) signal[n] = data[n].real() * spec->scaleInv;
    std::memcpy(srcdst, signal.data(), count * sizeof(float));
    return DspOk;
}

DspStatus FftFreeSpec(FftSpec* spec) {
    if (!spec) return DspNullPointer;
    if (spec->kind != 6) return DspWrongRecord;
    delete spec;
    return DspOk;
}
