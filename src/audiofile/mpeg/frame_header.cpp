/*
 * Finds frames in a byte sequence and reads what their four-byte headers tell. A candidate must
 * hold valid field values and, once a first header was accepted, agree with it in version, layer,
 * frequency and channel class. Other bytes are passed over one at a time.
 */
#include "audiofile/mpeg/frame_header.h"

namespace mp3dec {

namespace {

// Kilobits per second of the layers I, II and III, first for MPEG-1.
constexpr int kBitrates[2][3][16] = {
    {{0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448, 0},
     {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384, 0},
     {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 0}},
    {{0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256, 0},
     {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0},
     {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0}},
};
constexpr int kFrequencies[4] = {44100, 48000, 32000, 0};
constexpr int kReserved = 3;
// The version also serves as the shift that lowers the frequency: 44100 becomes 22050 for 1 and
// 11025 for 2.
constexpr int kVersions[4] = {2, kReserved, 1, 0};

}  // namespace

std::optional<FrameHeader> FrameHeader::Parse(const uint8_t* bytes) {
    const int version = kVersions[bytes[1] >> 3 & 3], layer = 4 - (bytes[1] >> 1 & 3);
    if (bytes[0] != 0xFF || bytes[1] < 0xE0 || version == kReserved || layer == 4 ||
        (version == 2 && layer != 3))
        return {};
    FrameHeader header{
        .version = version,
        .layer = layer,
        .hasCrc = !(bytes[1] & 1),
        .bitrate = kBitrates[version != 0][layer - 1][bytes[2] >> 4] * 1000,
        .frequencyIndex = bytes[2] >> 2 & 3,
        .frequency = kFrequencies[bytes[2] >> 2 & 3] >> version,
        .hasPadding = (bytes[2] & 2) != 0,
        .mode = bytes[3] >> 6,
        .modeExtension = bytes[3] >> 4 & 3,
    };
    // Table entries of zero end here, so a parsed header gives `FrameBytes` no zero to divide by.
    if (!header.bitrate || !header.frequency) return {};
    return header;
}

int FrameHeader::FrameBytes() const {
    if (layer == 1) return 4 * (12 * bitrate / frequency + hasPadding);
    // The division is cut to whole bytes before padding adds one: version 0 with 128000 at 44100
    // Hz gives 417 or 418.
    return (layer == 3 && version ? 72 : 144) * bitrate / frequency + hasPadding;
}

bool FrameHeader::Continues(const FrameHeader& first) const {
    const auto modeClass = [](int mode) { return mode == JointStereo ? Stereo : mode; };
    return version == first.version && layer == first.layer && frequency == first.frequency &&
           modeClass(mode) == modeClass(first.mode);
}

std::optional<FrameHeader> FrameFinder::readheader(int64_t& position) {
    for (const int64_t last = static_cast<int64_t>(data.size()) - 4; position <= last; ++position) {
        const auto header = FrameHeader::Parse(data.data() + position);
        if (!header || (first && !header->Continues(*first))) continue;
        if (!first) first = header;
        // Leaves the position behind the header and its two checksum bytes, if any. `FrameBytes`
        // counts from the header's start, so a caller that moves on has to subtract the same 6 or
        // 4.
        position += header->hasCrc ? 6 : 4;
        return header;
    }
    return {};
}

}  // namespace mp3dec
