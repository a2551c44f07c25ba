#pragma once
#include "audiofile/mpeg/layer12.h"
#include "audiofile/mpeg/layer3_tables.h"

namespace mp3dec {

/// Layer III: spectra in code words, whose bits may lie in earlier frames.
class Layer3 {
public:
    /// Decodes the frame whose header has just been read: two granules of 18 slots, or one at the lower
    /// sampling frequencies.
    void decodeframe(const FrameHeader& header, BitReader bits, SubbandSamples& out, int firstSlot);
    /// Only keeps the bits of such a frame, for those that follow.
    void primeframe(const FrameHeader& header, BitReader bits);
    /// Gains of the spectrum's lines.
    void setlineequalizer(const std::optional<std::array<float, kLines>>& gains) { lineGains = gains; }
    /// What the last granule has left for a following one.
    void flush(SubbandSamples& out, int firstSlot);

private:
    static constexpr int kGranuleSlots = 18;
    enum BlockType { Long, Start, Short, Stop };

    /// One channel of a granule.
    struct Granule {
        int64_t scaleFactorStart, end;  // bits in the reservoir
        int blockType;
        bool isMixed;
        int tables[3];
        int regionStarts[2];  // of the second and third region
        int bigValues;
        bool secondQuadruples;
        int subblockGains[3];
        bool preEmphasis;
        int scaleFactorShift;
        int globalGain;
        int scaleFactorCompress;
        bool reuses[4];      // groups of scale factors that stay as they were
        int intensityScale;  // 2 for MPEG-1
    };
    using Spectrum = float[kLines];
    using ScaleFactors = int[39];

    // layer3_bitstream.cpp
    void readsideinfo(const FrameHeader& header, BitReader& bits);
    Granule readgranule(const FrameHeader& header, BitReader& bits, int channel, int64_t& position) const;
    void fillreservoir(BitReader& bits, int earlierBytes, int ownBytes);
    void readscalefactors(const FrameHeader& header, const Granule& granule, int channel);
    void readhuffman(const Granule& granule, Spectrum& lines);
    void requantize(const FrameHeader& header, const Granule& granule, int channel);
    int LineOf(const Granule& granule, int index) const;

    // layer3_hybrid.cpp
    void decodestereo(const FrameHeader& header, const Granule& right);
    void hybridsynth(const Granule& granule, int channel, SubbandSamples& out, int firstSlot);

    const BandStarts* bands = nullptr;
    std::optional<std::array<float, kLines>> lineGains;
    Granule granules[2][2];  // granule, channel
    std::array<uint8_t, 4096> reservoir{};
    int reservoirBytes = 0;
    BitReader mainData;
    ScaleFactors scaleFactors[2]{};
    Spectrum spectrum[2]{};
    float overlap[2][kSubbands][kGranuleSlots]{};
};

}  // namespace mp3dec
