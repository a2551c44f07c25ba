#include "numeric/fft/fft.h"

#include <fftw3.h>

#include <cstdio>
#include <vector>

#include "bench.h"

static void Fft() {
    std::printf("%8s %10s %8s %6s %10s %8s %6s\n", "samples", "forward", "FFTW", "ratio", "inverse", "FFTW",
                "ratio");
    for (int order = 10; order <= 16; ++order) {
        const int count = 1 << order;
        FftSpec* spec = nullptr;
        int32_t workSize = 0;
        FftInitAlloc_R32(&spec, order, 2, 1);
        FftGetBufSize(spec, &workSize);
        std::vector<uint8_t> work(workSize);
        std::vector<float> data(count);

        // Separate arrays suit FFTW better than one.
        float* samples = fftwf_alloc_real(count);
        fftwf_complex* spectrum = fftwf_alloc_complex(count / 2 + 1);
        fftwf_plan forward = fftwf_plan_dft_r2c_1d(count, samples, spectrum, FFTW_MEASURE);
        fftwf_plan inverse = fftwf_plan_dft_c2r_1d(count, spectrum, samples, FFTW_MEASURE);
        std::fill_n(samples, count, 0.0f);
        std::fill_n(spectrum[0], count + 2, 0.0f);

        std::printf("%8d", count);
        Compare([&] { FftFwdInPlace_R32(data.data(), spec, work.data()); }, [&] { fftwf_execute(forward); });
        Compare([&] { FftInvInPlace_R32(data.data(), spec, work.data()); }, [&] { fftwf_execute(inverse); });
        std::printf("\n");
        fftwf_destroy_plan(forward);
        fftwf_destroy_plan(inverse);
        fftwf_free(samples);
        fftwf_free(spectrum);
        FftFreeSpec(spec);
    }
}
static const Topic topic("fft", &Fft);
