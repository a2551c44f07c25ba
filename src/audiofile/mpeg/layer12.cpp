#include "audiofile/mpeg/layer12.h"

#include <array>
#include <cmath>

namespace mp3dec {

namespace {

/// Factors of the 6-bit scale factors; the last one, which is forbidden, silences its subband.
const std::array<float, 64>& ScaleFactors() {
    // Three entries further the factor is half as large: entry 0 is 2, entry 3 is 1, entry 6 is
    // 0.5. The loop ends at 62, so the last entry keeps its initial 0.
    static const auto factors = [] {
        std::array<float, 64> values{};
        for (int i = 0; i < 63; ++i) values[i] = static_cast<float>(std::exp2((3 - i) / 3.0));
        return values;
    }();
    return factors;
}

/// The first subband that both channels share.
int JointBound(const FrameHeader& header, int subbands) {
    // With 0 nothing is read for a second channel; the first one is read whatever the bound.
    if (header.mode == FrameHeader::SingleChannel) return 0;
    // Extensions 0 to 3 give 4, 8, 12 and 16; the limit matters for tables of 8 or 12 subbands.
    return header.mode == FrameHeader::JointStereo ? std::min(4 * header.modeExtension + 4, subbands)
                                                   : subbands;
}

/// How the samples of a layer II subband are written. The first three kinds pack three samples into one word.
struct Quantization {
    int levels = 0;  // none: a silent subband
    int bits = 0, offset = 0;
    bool isGrouped = false;
};
constexpr Quantization Quantized(int levels) {
    switch (levels) {
        case 0:
            return {};
        case 3:
            return {3, 5, 1, true};
        case 5:
            return {5, 7, 2, true};
        case 9:
            return {9, 10, 4, true};
    }
    // The fewest bits that can hold the number of levels itself: 7 levels give 3 bits and an
    // offset of 3, so that codes 0 to 6 become -3 to 3.
    int bits = 0;
    while (1 << bits <= levels) ++bits;
    return {levels, bits, (1 << (bits - 1)) - 1, false};
}

/// Subbands that choose among the same quantizations: up to where, with how many bits, and the levels.
struct Allocation {
    int end, bits;
    int levels[16];
};
constexpr int kFinest = 65535;
constexpr Allocation kWide[] = {
    {3, 4, {0, 3, 7, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383, 32767, kFinest}},
    {11, 4, {0, 3, 5, 7, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, kFinest}},
    {23, 3, {0, 3, 5, 7, 9, 15, 31, kFinest}},
    {30, 2, {0, 3, 5, kFinest}},
};
constexpr Allocation kNarrow[] = {
    {2, 4, {0, 3, 5, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383, 32767}},
    {12, 3, {0, 3, 5, 9, 15, 31, 63, 127}},
};
constexpr Allocation kLowFrequencies[] = {
    {4, 4, {0, 3, 5, 7, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383}},
    {11, 3, {0, 3, 5, 9, 15, 31, 63, 127}},
    {30, 2, {0, 3, 5, 9}},
};

struct AllocationTable {
    const Allocation* rows;
    int subbands;
};
AllocationTable ChooseAllocation(const FrameHeader& header) {
    if (header.version) return {kLowFrequencies, 30};
    // The rate of one channel decides: 192000 bits per second in stereo are 96 kilobits each,
    // which gives 30 subbands at 44100 Hz but 27 at 48000 Hz.
    const int kilobits = header.bitrate / 1000 / header.Channels();
    if (header.frequency == 48000 ? kilobits >= 56 : kilobits >= 56 && kilobits <= 80) return {kWide, 27};
    if (header.frequency != 48000 && kilobits >= 96) return {kWide, 30};
    const bool more = kilobits > 48 || header.frequency == 32000;
    return {kNarrow, more ? 12 : 8};
}

/// One subband of one channel in a layer II frame.
struct Subband {
    Quantization way;
    int selection = 0;
    std::array<float, 3> factors{};  // for each third of the frame

    void ReadFactors(BitReader& bits) {
        // Selection 1 uses its first factor for two thirds of the frame, selection 3 its second
        // one; selection 2 has a single factor for all three.
        constexpr int sources[4][3] = {{0, 1, 2}, {0, 0, 1}, {0, 0, 0}, {0, 1, 1}};
        constexpr int counts[4] = {3, 2, 1, 2};
        float read[3];
        for (int i = 0; i < counts[selection]; ++i)
            read[i] = ScaleFactors()[bits.Read(6)] * static_cast<float>(2.0 / way.levels);
        for (int i = 0; i < 3; ++i) factors[i] = read[sources[selection][i]];
    }
    void ReadSamples(BitReader& bits, int (&samples)[3]) const {
        // The first sample is the lowest digit: with 3 levels the word 14 is 2 + 1 * 3 + 1 * 9,
        // which becomes 1, 0 and 0 after the offset of 1. The levels must not be 0 here.
        uint32_t word = way.isGrouped ? bits.Read(way.bits) : 0;
        for (int& sample : samples) {
            sample = static_cast<int>(way.isGrouped ? word % way.levels : bits.Read(way.bits)) - way.offset;
            word /= way.levels;
        }
    }
};

}  // namespace

void decodelayer1(const FrameHeader& header, BitReader bits, SubbandSamples& out, int firstSlot) {
    const int channels = header.Channels(), bound = JointBound(header, kSubbands);
    int allocation[2][kSubbands];
    float factors[2][kSubbands];
    for (int s = 0; s < kSubbands; ++s) {
        allocation[0][s] = bits.Read(4);
        allocation[1][s] = s < bound ? bits.Read(4) : allocation[0][s];
    }
    for (int s = 0; s < kSubbands; ++s)
        for (int c = 0; c < channels; ++c)
            if (const int n = allocation[c][s])
                factors[c][s] = static_cast<float>(2.0 / ((2 << n) - 1)) * ScaleFactors()[bits.Read(6)];
    for (int slot = firstSlot; slot < firstSlot + 12; ++slot)
        for (int s = 0; s < kSubbands; ++s) {
            // Declared outside the channel loop because the second channel of a shared subband
            // reads nothing and scales the first one's value with its own factor.
            float value = 0;
            for (int c = 0; c < channels; ++c) {
                const int n = allocation[c][s];
                if (n && (c == 0 || s < bound))
                    value = static_cast<float>(static_cast<int>(bits.Read(n + 1)) - (1 << n) + 1);
                out[c][slot][s] = n ? value * factors[c][s] : 0;
            }
        }
}

void decodelayer2(const FrameHeader& header, BitReader bits, SubbandSamples& out) {
    const AllocationTable table = ChooseAllocation(header);
    const int channels = header.Channels(), bound = JointBound(header, table.subbands);
    Subband subbands[2][kSubbands];
    const Allocation* row = table.rows;
    for (int s = 0; s < table.subbands; ++s) {
        if (s == row->end) ++row;
        subbands[0][s].way = Quantized(row->levels[bits.Read(row->bits)]);
        subbands[1][s].way = s < bound ? Quantized(row->levels[bits.Read(row->bits)]) : subbands[0][s].way;
    }
    // All selections stand before the first scale factor, hence two passes in the same order.
    // Silent subbands have neither in the stream and must be skipped in both.
    const auto forEachHeard = [&](auto action) {
        for (int s = 0; s < table.subbands; ++s)
            for (int c = 0; c < channels; ++c)
                if (subbands[c][s].way.levels) action(subbands[c][s]);
    };
    forEachHeard([&](Subband& subband) { subband.selection = static_cast<int>(bits.Read(2)); });
    forEachHeard([&](Subband& subband) { subband.ReadFactors(bits); });

    for (int slot = 0; slot < kSlots; slot += 3)
        for (int s = 0; s < kSubbands; ++s) {
            // Zeroed for each subband, so that silent ones and those above the table give 0. In a
            // shared subband the second channel finds the first one's samples here.
            int samples[3]{};
            for (int c = 0; c < channels; ++c) {
                const Subband& subband = subbands[c][s];
                if (subband.way.levels && (c == 0 || s < bound)) subband.ReadSamples(bits, samples);
                for (int i = 0; i < 3; ++i)
                    out[c][slot + i][s] = static_cast<float>(samples[i]) * subband.factors[slot / 12];
            }
        }
}

}  // namespace mp3dec
