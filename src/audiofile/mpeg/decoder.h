#pragma once
#include "audiofile/mpeg/frame_header.h"
#include "audiofile/mpeg/layer3.h"
#include "audiofile/mpeg/output_stage.h"

namespace mp3dec {

/// Decodes MPEG audio of the layers I to III, from beginning to end.
class ampegdecoder {
public:
    /// The most samples that a frame holds, of both channels.
    static constexpr int kLongestFrame = 2 * kSlots * kSubbands;

    explicit ampegdecoder(std::span<const uint8_t> data, const OutputOptions& options = {})
        : finder(data), data(data), output(options) {}

    /// Writes the next samples, full scale being 32768, and returns how many there are. The last frame is
    /// followed by what the filters have left, then by 0.
    int decodeframe(float* out);

    // Known once a frame has been decoded.
    int Channels() const { return output.Channels(); }
    int SampleRate() const { return header.frequency * output.Length() / kSubbands; }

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
    OutputStage output;
};

}  // namespace mp3dec
