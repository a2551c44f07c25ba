#pragma once
#include "audiofile/mpeg/frame_header.h"
#include "audiofile/mpeg/layer3.h"
#include "audiofile/mpeg/synthesis.h"

namespace mp3dec {

/// Decodes MPEG audio of the layers I to III, from beginning to end.
class ampegdecoder {
public:
    static constexpr int kFrameLength = kSlots * kSubbands;  // samples of each channel

    /// The data begin with a frame.
    explicit ampegdecoder(std::span<const uint8_t> data) : finder(data), data(data) {}

    /// Writes the next samples, all channels of one moment side by side. The last frame is followed by the
    /// filters' remainder, then the result is false.
    bool decodeframe(int16_t* out);
    /// Tells the stream's properties once a frame has been decoded.
    const FrameHeader& GetHeader() const { return header; }

private:
    bool readheader();
    void decodesubbands();

    FrameFinder finder;
    std::span<const uint8_t> data;
    int64_t position = 0;
    FrameHeader header{};
    bool endofstream = false;
    SubbandSamples subbands{};
    Layer3 layer3;
    Synthesis synthesis[2];
};

}  // namespace mp3dec
