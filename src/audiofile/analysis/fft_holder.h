#pragma once
#include <bit>
#include <new>
#include <utility>
#include <vector>

#include "numeric/fft/fft.h"
#include "numeric/vector/vector.h"

/// Real transforms of one size at a time. The tables are made when the size changes, so whoever transforms on
/// the audio thread prepares beforehand.
class RFFTHolder {
public:
    RFFTHolder() = default;
    ~RFFTHolder() { FftFreeSpec(spec); }
    /// A copy is ready for the same size, with tables of its own.
    RFFTHolder(const RFFTHolder& other) { *this = other; }
    RFFTHolder& operator=(const RFFTHolder& other) {
        if (other.preparedSize > 0) Prepare(other.preparedSize);
        return *this;
    }

    /// `size` is a power of two.
    void Prepare(int size) {
        if (size == preparedSize) return;
        preparedSize = 0;
        if (spec) FftFreeSpec(std::exchange(spec, nullptr));
        int32_t workSize = 0;
        // The inverse is divided by the size, so that it gives back what the forward transform took.
        if (FftInitAlloc_R32(&spec, std::countr_zero(unsigned(size)), 2, 1) != DspOk ||
            FftGetBufSize(spec, &workSize) != DspOk)
            throw std::bad_alloc();
        work.resize(workSize);
        preparedSize = size;
    }

    /// In place, to the packed layout of the numeric library. No value of the spectrum is exactly 0.
    void Forward(float* data) {
        FftFwdInPlace_R32(data, spec, work.data());
        VecAddCInPlace_F32(1e-15f, data, preparedSize);
    }
    void Inverse(float* data) { FftInvInPlace_R32(data, spec, work.data()); }
    /// Filters a signal in place, around its ends, with a kernel whose spectrum is given.
    void Convolve(float* data, const float* kernel) {
        Forward(data);
        // The first two values are real: the spectrum's ends.
        data[0] *= kernel[0];
        data[1] *= kernel[1];
        auto* bins = reinterpret_cast<ComplexF32*>(data + 2);
        VecMulComplex_F32(bins, reinterpret_cast<const ComplexF32*>(kernel + 2), bins, preparedSize / 2 - 1);
        Inverse(data);
    }

private:
    FftSpec* spec = nullptr;
    std::vector<uint8_t> work;
    int preparedSize = 0;
};
