/*
 * Unpacks the bits of a layer III frame into scaled spectral lines. `primeframe` picks the band
 * table, parses the side information into `granules` and gathers the main data in the reservoir.
 * `decodeframe` does the same, then reads each channel's scale factors and code words from the
 * reservoir, scales the lines and hands them to the stereo and hybrid steps. The reservoir carries
 * bytes from frame to frame, so frames must come in stream order, even those that are not to be
 * heard.
 */
#include <cmath>

#include "audiofile/mpeg/layer3.h"

namespace mp3dec {

namespace {

/// values[i] = formula(i), made once.
template <size_t Count, class Formula>
std::array<float, Count> Table(Formula formula) {
    std::array<float, Count> values;
    for (size_t i = 0; i < Count; ++i) values[i] = static_cast<float>(formula(static_cast<int>(i)));
    return values;
}

/// Values are written as the power 3/4 of their size.
float Size(int value) {
    // The table ends at 15 plus the largest number of 13 extra bits: 15 + 8191 = 8206. A written 8
    // comes out as 16.
    static const auto sizes = Table<15 + (1 << 13)>([](int x) { return std::pow(x, 4 / 3.0); });
    return sizes[value];
}
float Gain(int globalGain) {
    // A global gain of 210 leaves the size as it is, and 4 more double it.
    static const auto gains = Table<256>([](int g) { return std::exp2((g - 210) / 4.0); });
    return gains[globalGain];
}
float Attenuation(int steps) {
    // Two steps halve the amplitude. Scale factors have at most 4 bits, so with pre-emphasis and
    // shift there are no more than (15 + 3) << 1 = 36 steps.
    static const auto factors = Table<65>([](int k) { return std::exp2(-k / 2.0); });
    return factors[steps];
}

constexpr int kPreEmphasis[22] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 3, 3, 3, 2, 0};

/// Four groups of scale factors: how many there are and how many bits each of them has.
struct Partition {
    const int* counts;
    int bits[4];
};
Partition PartitionOf(int compress, int kind) {
    // The rows for long, short and mixed blocks add up to 21, 36 and 35 factors; a mixed block has
    // 8 long bands, then 9 short ones with three windows each.
    static constexpr int counts[3][4] = {{6, 5, 5, 5}, {9, 9, 6, 12}, {8, 9, 6, 12}};
    static constexpr int first[16] = {0, 0, 0, 0, 3, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4};
    static constexpr int second[16] = {0, 1, 2, 3, 0, 1, 2, 3, 1, 2, 3, 1, 2, 3, 2, 3};
    const int a = first[compress], b = second[compress];
    return {counts[kind], {a, a, b, b}};
}
Partition LowFrequencyPartitionOf(int compress, int kind, bool isIntensity) {
    static constexpr int counts[6][3][4] = {
        {{6, 5, 5, 5}, {9, 9, 9, 9}, {6, 9, 9, 9}},       {{6, 5, 7, 3}, {9, 9, 12, 6}, {6, 9, 12, 6}},
        {{11, 10, 0, 0}, {18, 18, 0, 0}, {15, 18, 0, 0}}, {{7, 7, 7, 0}, {12, 12, 12, 0}, {6, 15, 12, 0}},
        {{6, 6, 6, 3}, {12, 9, 9, 6}, {6, 12, 9, 6}},     {{8, 8, 5, 0}, {15, 12, 9, 0}, {6, 18, 9, 0}},
    };
    const auto partition = [&](int row, int a, int b, int c, int d) {
        return Partition{counts[row][kind], {a, b, c, d}};
    };
    // The ranges choose the row, and the rest holds the bit counts as digits: without intensity,
    // 100 gives 1, 1, 1 and 0 bits. With intensity only 8 bits are read, so the last range ends at
    // 255.
    const int c = compress;
    if (isIntensity) {
        if (c < 180) return partition(3, c / 36, c % 36 / 6, c % 6, 0);
        if (c < 244) return partition(4, (c - 180) / 16, (c - 180) / 4 % 4, c % 4, 0);
        return partition(5, (c - 244) / 3, (c - 244) % 3, 0, 0);
    }
    if (c < 400) return partition(0, c / 80, c / 16 % 5, c / 4 % 4, c % 4);
    if (c < 500) return partition(1, (c - 400) / 20, (c - 400) / 4 % 5, c % 4, 0);
    return partition(2, (c - 500) / 3, (c - 500) % 3, 0, 0);
}

/// Whether the second channel holds positions between left and right instead of samples.
bool HasIntensity(const FrameHeader& header, int channel) {
    return channel == 1 && header.mode == FrameHeader::JointStereo && (header.modeExtension & 1);
}

}  // namespace

void Layer3::primeframe(const FrameHeader& header, BitReader bits) {
    // Must come before the side information, as `readgranule` looks up its region starts in the
    // bands.
    bands = &BandStartsOf(header);
    readsideinfo(header, bits);
}

void Layer3::decodeframe(const FrameHeader& header, BitReader bits, SubbandSamples& out, int firstSlot) {
    primeframe(header, bits);
    const int channels = header.Channels();
    for (int g = 0; g < (header.version ? 1 : 2); ++g) {
        for (int c = 0; c < channels; ++c) {
            const Granule& granule = granules[g][c];
            // Jumps to the granule's own start, wherever reading the one before has ended.
            mainData.position = granule.scaleFactorStart;
            readscalefactors(header, granule, c);
            readhuffman(granule, spectrum[c]);
            requantize(header, granule, c);
        }
        // Needs the scaled lines of both channels, and the hybrid step needs its result, hence two
        // loops over the channels.
        if (header.mode == FrameHeader::JointStereo) decodestereo(header, granules[g][1]);
        for (int c = 0; c < channels; ++c) hybridsynth(granules[g][c], c, out, firstSlot + g * kGranuleSlots);
    }
}

void Layer3::readsideinfo(const FrameHeader& header, BitReader& bits) {
    const bool isMpeg1 = header.version == 0, isMono = header.Channels() == 1;
    const int mainDataBegin = bits.Read(isMpeg1 ? 9 : 8);
    bits.position += isMpeg1 ? (isMono ? 5 : 3) : (isMono ? 1 : 2);

    uint32_t reuses[2]{};
    if (isMpeg1)
        for (int c = 0; c < header.Channels(); ++c) reuses[c] = bits.Read(4);
    // Counts the bits of the main data through all granules and channels, so that each one starts
    // where the one before ends.
    int64_t position = 0;
    for (int g = 0; g < (isMpeg1 ? 2 : 1); ++g)
        for (int c = 0; c < header.Channels(); ++c) {
            Granule& granule = granules[g][c] = readgranule(header, bits, c, position);
            // Only the second granule may repeat scale factors, and short blocks have none to repeat.
            for (int i = 0; i < 4; ++i)
                granule.reuses[i] = g == 1 && granule.blockType != Short && (reuses[c] >> (3 - i) & 1);
        }

    // An MPEG-1 stereo frame of 417 bytes without a checksum has 417 - 4 - 32 = 381 bytes of main
    // data. They are all kept, as later frames may begin in them.
    const int sideBytes = isMpeg1 ? (isMono ? 17 : 32) : (isMono ? 9 : 17);
    fillreservoir(bits, mainDataBegin, header.FrameBytes() - (header.hasCrc ? 6 : 4) - sideBytes);
}

Layer3::Granule Layer3::readgranule(const FrameHeader& header, BitReader& bits, int channel,
                                    int64_t& position) const {
    Granule granule{};
    granule.scaleFactorStart = position;
    granule.end = position += bits.Read(12);
    // The field counts pairs, up to 511; the limit keeps twice that number within the spectrum.
    granule.bigValues = std::min<int>(2 * bits.Read(9), kLines);
    granule.globalGain = bits.Read(8);
    granule.intensityScale = 2;
    if (header.version && HasIntensity(header, channel)) {
        granule.scaleFactorCompress = bits.Read(8);
        granule.intensityScale = bits.Read(1);
    } else {
        granule.scaleFactorCompress = bits.Read(header.version ? 9 : 4);
    }
    if (bits.Read(1)) {
        granule.blockType = bits.Read(2);
        granule.isMixed = bits.Read(1);
        for (int i = 0; i < 2; ++i) granule.tables[i] = bits.Read(5);
        // Turned into steps of `Attenuation`: each unit makes the window's amplitude a quarter.
        for (int& gain : granule.subblockGains) gain = 4 * bits.Read(3);
        granule.regionStarts[0] = granule.blockType == Short ? bands->shorts[3] : bands->longs[8];
        granule.regionStarts[1] = kLines;
    } else {
        for (int& table : granule.tables) table = bits.Read(5);
        // The lengths are written in bands, less one. Their sum can reach 24, while the band table
        // ends at entry 22.
        const int first = bits.Read(4) + 1, second = first + bits.Read(3) + 1;
        granule.regionStarts[0] = bands->longs[first];
        granule.regionStarts[1] = bands->longs[std::min(second, 22)];
    }
    granule.preEmphasis = header.version ? granule.scaleFactorCompress >= 500 : bits.Read(1);
    granule.scaleFactorShift = bits.Read(1);
    granule.secondQuadruples = bits.Read(1);
    return granule;
}

/// Keeps the end of the earlier frames' data, where this frame's begins, and appends its own. After a cut the
/// earlier part is missing; whatever stands there is taken for it.
void Layer3::fillreservoir(BitReader& bits, int earlierBytes, int ownBytes) {
    reservoirBytes = std::max(reservoirBytes, earlierBytes);
    // With 900 bytes held and 100 wanted, bytes 800 to 899 move to the front. The earlier part has
    // at most 511 bytes, and both parts together must fit into the reservoir.
    std::copy_n(reservoir.begin() + reservoirBytes - earlierBytes, earlierBytes, reservoir.begin());
    reservoirBytes = earlierBytes;
    for (int i = 0; i < ownBytes; ++i) reservoir[reservoirBytes++] = static_cast<uint8_t>(bits.Read(8));
    mainData = BitReader({reservoir.data(), static_cast<size_t>(reservoirBytes)});
}

void Layer3::readscalefactors(const FrameHeader& header, const Granule& granule, int channel) {
    const int kind = granule.blockType != Short ? 0 : granule.isMixed ? 2 : 1;
    const Partition partition = header.version ? LowFrequencyPartitionOf(granule.scaleFactorCompress, kind,
                                                                         HasIntensity(header, channel))
                                               : PartitionOf(granule.scaleFactorCompress, kind);
    // The pointer also moves over reused factors, so that they keep the first granule's values and
    // the other groups land in their places.
    int* next = scaleFactors[channel];
    for (int group = 0; group < 4; ++group)
        for (int i = 0; i < partition.counts[group]; ++i, ++next)
            if (!granule.reuses[group]) *next = mainData.Read(partition.bits[group]);
    std::fill_n(next, 3, 0);  // the highest band, or its three windows, has none
}

/// Short blocks are written window after window and band after band; their spectrum is kept line after line,
/// three windows side by side.
int Layer3::LineOf(const Granule& granule, int index) const {
    if (granule.blockType != Short || (granule.isMixed && index < bands->shorts[3])) return index;
    int band = 0;
    while (index >= bands->shorts[band + 1]) ++band;
    const int start = bands->shorts[band], width = (bands->shorts[band + 1] - start) / 3;
    return start + 3 * ((index - start) % width) + (index - start) / width;
}

void Layer3::readhuffman(const Granule& granule, Spectrum& lines) {
    std::fill(std::begin(lines), std::end(lines), 0.0f);
    const auto put = [&](int index, float size) {
        // Only values other than 0 have a sign bit; reading one for a 0 would shift all that
        // follows. The last quadruple may reach beyond the spectrum, which the index check
        // catches.
        if (size != 0 && index < kLines) lines[LineOf(granule, index)] = mainData.Read(1) ? -size : size;
    };
    int index = 0;
    for (int region = 0; region < 3; ++region) {
        const PairTable table = PairTableOf(granule.tables[region]);
        const int end =
            region < 2 ? std::min(granule.regionStarts[region], granule.bigValues) : granule.bigValues;
        for (; index < end; index += 2) {
            // The index still moves on by the pair, and its lines stay 0.
            if (!table.code) continue;
            const int pair = table.code->Read(mainData);
            for (int i = 0; i < 2; ++i) {
                int value = i ? pair & 15 : pair >> 4;
                // The extra bits and sign of the first value stand before those of the second, so
                // each value must be finished before the next.
                if (value == 15) value += mainData.Read(table.extraBits);
                put(index + i, Size(value));
            }
        }
    }
    while (mainData.position < granule.end && index < kLines) {
        // In the second code the bits 0111 turn into 1000: the first of the four lines is 1, the
        // others are 0.
        const int ones = granule.secondQuadruples ? mainData.Read(4) ^ 15 : QuadrupleCode().Read(mainData);
        for (int i = 0; i < 4; ++i) put(index + i, static_cast<float>(ones >> (3 - i) & 1));
        index += 4;
    }
    // What was read from bits that are no longer this granule's does not count.
    if (mainData.position > granule.end)
        for (index = std::max(0, index - 4); index < kLines; ++index) lines[LineOf(granule, index)] = 0;
}

void Layer3::requantize(const FrameHeader& header, const Granule& granule, int channel) {
    Spectrum& lines = spectrum[channel];
    const int* factors = scaleFactors[channel];
    const float gain = Gain(granule.globalGain);
    const auto scale = [&](int start, int end, int step, float factor) {
        for (int i = start; i < end; i += step) lines[i] *= factor;
    };
    // Bands are walked in the order in which `readscalefactors` stored their factors: long ones
    // first, then short ones, window after window.
    int longBands = 22;
    if (granule.blockType == Short) longBands = granule.isMixed ? (header.version ? 6 : 8) : 0;
    for (int b = 0; b < longBands; ++b) {
        // A factor of 3 with a shift of 1 and no pre-emphasis makes 6 steps, which scale by 1/8.
        const int steps = *factors++ + (granule.preEmphasis ? kPreEmphasis[b] : 0);
        scale(bands->longs[b], bands->longs[b + 1], 1, gain * Attenuation(steps << granule.scaleFactorShift));
    }
    if (granule.blockType != Short) return;
    for (int b = granule.isMixed ? 3 : 0; b < 13; ++b)
        for (int window = 0; window < 3; ++window)
            scale(bands->shorts[b] + window, bands->shorts[b + 1], 3,
                  gain * Attenuation(granule.subblockGains[window]) *
                      Attenuation(*factors++ << granule.scaleFactorShift));
}

}  // namespace mp3dec
