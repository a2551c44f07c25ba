/*
 * Checks complex Fourier transforms of up to 2^18 values on noise, against their definition and by
 * going back through the inverse. Values lie either interleaved, real and imaginary part in turn,
 * or in two separate arrays; Separate and Interleave convert between the two. Where two routes
 * compute the same thing, such as both layouts or a whole transform and its single steps, the
 * results must be exactly equal. Bit reversal, which orders the values for the passes, is tested
 * by itself at the end.
 */
#include <array>

#include "levels.h"
#include "numeric/fft/bit_reversal_pairs.h"
#include "numeric/fft/blocked_transform.h"
#include "numeric/fft/separate_arrays.h"
#include "numeric/fft/small_kernels.h"
#include "spectra.h"

namespace {

/// Compares some values of a transform with their definition, and the inverse transform with the
/// values it came from.
void Check(const std::vector<float>& values, const std::vector<float>& spectrum,
           const std::vector<float>& inverse) {
    const int64_t count = int64_t(values.size()) / 2;
    // Rounding errors grow with the length, and so does the tolerance. The + 1 keeps it above zero
    // for a single value, where log2(1) would be 0.
    const double tolerance = 1e-6 * std::sqrt(count) * std::log2(count + 1);
    // The definition is slow, so long spectra are sampled: 2^18 values give a step of 1 + 7084 =
    // 7085 and 37 comparisons, while up to 36 values are all checked.
    for (int64_t k = 0; k < count; k += 1 + count / 37) {
        const Value expected = SlowCplx(values, k);
        ASSERT_LT(std::abs(Value(spectrum[2 * k], spectrum[2 * k + 1]) - expected), tolerance) << k;
    }
    // Going there and back multiplies by count, as neither direction scales.
    for (int64_t i = 0; i < 2 * count; ++i) ASSERT_NEAR(inverse[i] / float(count), values[i], 1e-6) << i;
}

std::array<std::vector<float>, 2> Separate(const std::vector<float>& values) {
    std::array<std::vector<float>, 2> parts;
    for (size_t i = 0; i < values.size(); ++i) parts[i % 2].push_back(values[i]);
    return parts;
}
std::vector<float> Interleave(const std::array<std::vector<float>, 2>& parts) {
    std::vector<float> values;
    for (size_t i = 0; i < parts[0].size(); ++i) values.insert(values.end(), {parts[0][i], parts[1][i]});
    return values;
}

TEST(ComplexFft, SmallKernelsGiveTheDefinedSums) {
    for (int order = 0; order < kFftSmallOrders; ++order) {
        SCOPED_TRACE(order);
        const std::vector<float> values = Noise(2 << order);
        // Both factors go into the result, and 4 * 0.25 = 1, so the second pair must pass the same
        // check as the first.
        for (auto [first, last] : {std::pair(1.0f, 1.0f), std::pair(4.0f, 0.25f)}) {
            std::vector<float> spectrum = values;
            fftSmallFwd.cplx[order](spectrum.data(), spectrum.data(), first, last);
            std::vector<float> inverse = spectrum;
            fftSmallInv.cplx[order](inverse.data(), inverse.data(), first, last);
            Check(values, spectrum, inverse);
        }
    }
}

TEST(ComplexFft, TransformsSeparateArrays) {
    for (int level : {1, 2, 3})
        for (int bits : {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 18}) {
            SCOPED_TRACE("level " + std::to_string(level) + " bits " + std::to_string(bits));
            const FftStages stages(level, bits, FftSineTable(bits));
            const std::vector<float> values = Noise(2 << bits);
            std::vector<float> work(values.size());
            auto parts = Separate(values), reversed = parts;
            // These refer into parts, so both transforms work in place; reversed keeps its own
            // copy of the input.
            auto& [re, im] = parts;
            FftCombinedFwd_SC32(re.data(), im.data(), re.data(), im.data(), stages, work.data());
            const std::vector<float> spectrum = Interleave(parts);
            FftCombinedInv_SC32(re.data(), im.data(), re.data(), im.data(), stages, work.data());
            Check(values, spectrum, Interleave(parts));
            if (bits < 6) continue;

            // The passes expect bit-reversed input. Reordering and passes in two calls must equal
            // the combined call exactly, and the spectrum is reordered again before going back.
            for (auto& part : reversed) FftBitRevInPlace(part.data(), int64_t(part.size()));
            FftPassesFwd_SC32(reversed[0].data(), reversed[1].data(), stages, work.data());
            ASSERT_EQ(Interleave(reversed), spectrum);
            for (auto& part : reversed) FftBitRevInPlace(part.data(), int64_t(part.size()));
            FftPassesInv_SC32(reversed[0].data(), reversed[1].data(), stages, work.data());
            ASSERT_EQ(Interleave(reversed), Interleave(parts));
        }
}

TEST(ComplexFft, CopiesRectanglesOfSeparateArrays) {
    const auto [re, im] = Separate(Noise(2 * 30));
    std::vector<float> blocks(2 * 3 * 8), backRe(30), backIm(30);
    FftColGatherSplit(re.data(), im.data(), blocks.data(), 10, 3, 8);
    // Row 1, column 5: each row takes 16 floats, in blocks of 4 real and then 4 imaginary values.
    // Column 5 is second in the second block, at 16 + 8 + 1, and its imaginary part lies 4 later.
    EXPECT_TRUE(blocks[16 + 8 + 1] == re[10 + 5] && blocks[16 + 8 + 4 + 1] == im[10 + 5]);
    FftColScatterSplit(backRe.data(), backIm.data(), blocks.data(), 10, 3, 8);
    // Rows are 10 wide but only 8 columns are copied, so the last two of each row keep their
    // zeros.
    for (int i = 0; i < 30; ++i)
        ASSERT_TRUE(i % 10 < 8 ? backRe[i] == re[i] && backIm[i] == im[i] : backRe[i] == 0 && backIm[i] == 0)
            << i;
}

/// The whole transform, in both directions, from its two halves.
template <bool kInverse>
std::vector<float> Blocked(const std::vector<float>& values, int bits) {
    // Eight transforms of an eighth of the length are joined by a last pass: for 9 bits, each has
    // 6 bits or 64 values.
    const FftStages stages(2, bits - 3, FftSineTable(bits - 3));
    const FftTable twiddles = FftMakeLastPassTwiddles(bits);
    const int64_t count = stages.Count();
    std::vector<float> blocks(values.size()), result(values.size()), work(values.size() / 2);
    auto [re, im] = Separate(values);
    std::array<std::vector<float>, 2> parts = {re, im};

    // Each half makes four of the eight transforms, from columns 0 to 3 or 4 to 7 of the input,
    // and fills 8 * count floats.
    for (int64_t half : {0, 1}) {
        const float *from = values.data() + 8 * half, *fromRe = re.data() + 4 * half,
                    *fromIm = im.data() + 4 * half;
        float* to = blocks.data() + 8 * half * count;
        (kInverse ? FftSubTransformsInv_SC32 : FftSubTransformsFwd_SC32)(fromRe, fromIm, to, stages);
        const std::vector<float> other(to, to + 8 * count);
        (kInverse ? FftSubTransformsInv_C32 : FftSubTransformsFwd_C32)(from, to, stages, nullptr);
        EXPECT_EQ(std::vector<float>(to, to + 8 * count), other);
    }
    (kInverse ? FftLastRadix8Inv_SC32 : FftLastRadix8Fwd_SC32)(
        blocks.data(), parts[0].data(), parts[1].data(), count, int32_t(count), twiddles.data());
    (kInverse ? FftLastRadix8Inv_C32 : FftLastRadix8Fwd_C32)(blocks.data(), blocks.data(), count, count,
                                                             twiddles.data());
    // The version for separate arrays had to run first, as the interleaved one replaces blocks
    // with its result.
    EXPECT_EQ(blocks, Interleave(parts));
    return blocks;
}

TEST(ComplexFft, JoinsEightTransforms) {
    for (int bits = 9; bits <= 14; ++bits) {
        SCOPED_TRACE(bits);
        const std::vector<float> values = Noise(2 << bits), spectrum = Blocked<false>(values, bits);
        Check(values, spectrum, Blocked<true>(spectrum, bits));
    }
}

TEST(ComplexFft, SubTransformsMayReplaceTheirSource) {
    const FftStages stages(3, 7, FftSineTable(7));
    std::vector<float> values = Noise(16 * 128), expected(8 * 128), work(8 * 128);
    FftSubTransformsFwd_C32(values.data(), expected.data(), stages, nullptr);
    // Source and destination overlap here, so input not yet read could be overwritten without the
    // work buffer. The call before has a destination of its own and passes none.
    FftSubTransformsFwd_C32(values.data(), values.data(), stages, work.data());
    values.resize(expected.size());
    EXPECT_EQ(values, expected);
}

template <class Element>
void CheckBitReversal() {
    for (int bits = 0; bits <= 13; ++bits) {
        SCOPED_TRACE(std::to_string(sizeof(Element)) + " bytes, bits " + std::to_string(bits));
        const int count = 1 << bits;
        // With one or two elements the order does not change, so there is nothing for a table to
        // hold.
        const std::vector<int32_t> table = bits < 2 ? std::vector<int32_t>() : FftMakeBitRevTable(bits);
        auto element = [](int i) { return Element(i + 1); };
        for (int offset : {0, 4, 1}) {
            // All four start with the source's contents, which the two in-place calls need as
            // input.
            Placed<Element> source(count, offset, element), results[] = {{count, offset, element},
                                                                         {count, offset, element},
                                                                         {count, offset, element},
                                                                         {count, offset, element}};
            FftBitRevInPlace(results[0].data(), count);
            FftBitRevCopy(source.data(), results[1].data(), count);
            FftBitRevPairsInPlace(results[2].data(), count, table.data());
            FftBitRevPairsCopy(source.data(), results[3].data(), count, table.data());
            for (const Placed<Element>& result : results) {
                for (int i = 0; i < count; ++i) {
                    int reversed = 0;
                    // The lowest bit of i becomes the highest: with 3 bits, 3 = 011 turns into 110
                    // = 6.
                    for (int bit = 0; bit < bits; ++bit) reversed |= (i >> bit & 1) << (bits - 1 - bit);
                    ASSERT_EQ(result[reversed], element(i)) << i;
                }
                ASSERT_TRUE(result.intact());
            }
        }
    }
}

TEST(ComplexFft, BitReversalMovesElementsOfAllWidths) {
    CheckBitReversal<float>();
    CheckBitReversal<double>();
    CheckBitReversal<std::complex<double>>();
}

}  // namespace
