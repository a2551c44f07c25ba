#pragma once
#include "audiofile/mpeg/frame_header.h"
#include "audiofile/mpeg/layer3.h"
#include "audiofile/mpeg/output_stage.h"

namespace mp3dec {

/// Decodes MPEG audio of the layers I to III that lies in memory, frame by frame.
class FrameDecoder {
public:
    /// The most samples that a frame holds, of both channels.
    static constexpr int kLongestFrame = 2 * kSlots * kSubbands;

    explicit FrameDecoder(std::span<const uint8_t> data, const OutputOptions& options = {})
        : finder(data), data(data), options(options) {}

    /// Writes the next samples, full scale being 32768, and returns how many there are. The last frame is
    /// followed by what the filters have left, then by 0.
    int decodeframe(float* out);
    bool IsEnd() const { return endofstream; }

    // Once a frame has been decoded.
    /// Channels and rate must stay.
    void SetOptions(const OutputOptions& newOptions);
    /// Makes this frame the next. Layer III finds its bits in so many frames before. Unless the seek is
    /// `quick`, the filters get the sound that precedes the frame.
    void seek(int frame, int primingframes, bool quick);
    int Channels() const { return output.Channels(); }
    int SampleRate() const { return header.frequency * output.Length() / kSubbands; }

private:
    bool readheader();
    void decodesubbands();
    /// Passes over a frame; with `keepBits` layer III remembers what later frames may need of it.
    void skipframe(bool keepBits);
    /// Slots that one frame of the stream fills.
    int StreamSlots() const {
        return header.layer == 1 ? 12 : header.layer == 3 && header.version ? 18 : kSlots;
    }
    /// What follows the header that was read last; the position moves behind it.
    BitReader takeframe();

    FrameFinder finder;
    std::span<const uint8_t> data;
    OutputOptions options;
    int64_t position = 0;
    FrameHeader header{};
    bool endofstream = false;
    SubbandSamples subbands{};
    Layer3 layer3;
    OutputStage output;
};

/// A sample as 16 bits.
int16_t ToInteger(float sample);

}  // namespace mp3dec
