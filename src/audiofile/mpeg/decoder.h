#pragma once
#include <memory>

#include "audiofile/mpeg/binfile.h"
#include "audiofile/mpeg/frame_decoder.h"

namespace mp3dec {

/// The header with which a source starts, if it does; nothing is consumed. Where layer III can be looked
/// ahead, the bitrate is the mean of eight frames.
std::optional<FrameHeader> probeheader(binfile& source);

/// MPEG audio as a stream of decoded bytes. When its source can seek, it can too and has an estimated length.
class ampegdecoder final : public binfile {
public:
    /// Further codes of `control`. The first four take floats as `OutputOptions` has them, or null for
    /// neutral ones, and count from the next frame on.
    enum DecoderControl {
        SetVolume = 4096,
        SetMatrix,
        SetEqualizer,
        SetLineEqualizer,
        SetQuickSeek,
        QuickSeek
    };

    /// Reads the source to its end. `format` is 0 for floats, else 16 bits; `downsample` and `channels` are
    /// those of `OutputOptions`. -1 when the source does not start with a frame.
    int32_t open(binfile& source, int32_t& rate, int32_t& stereo, int32_t format, int32_t downsample,
                 int32_t channels);
    int32_t control(int32_t code, void* argument = nullptr, int32_t value = 0) override;

private:
    int32_t devread(uint8_t* buffer, int32_t count) override;
    int32_t devpeek(uint8_t* buffer, int32_t count) override;
    int32_t devseek(int32_t position) override;
    /// Makes the next frame the one in `output`.
    bool decodeframe();

    std::vector<uint8_t> coded;
    std::unique_ptr<FrameDecoder> frames;
    OutputOptions options;
    bool isFloat = false, quickseek = false;
    int32_t primingframes = 0;

    uint8_t output[FrameDecoder::kLongestFrame * sizeof(float)];
    int32_t framebytesout = 0, outputoffset = 0;
    int32_t framecounter = 0;  // the number of the next frame
    bool hasFrame = false;     // `output` holds the one before it
};

}  // namespace mp3dec
