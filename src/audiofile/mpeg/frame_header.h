#pragma once
#include <cstdint>
#include <optional>
#include <span>

namespace mp3dec {

/// What the first four bytes of a frame tell.
struct FrameHeader {
    enum Mode { Stereo, JointStereo, DualChannel, SingleChannel };

    int version;  // 0 MPEG-1, 1 MPEG-2, 2 MPEG 2.5
    int layer;    // 1 to 3
    bool hasCrc;
    int bitrate;  // bits per second
    int frequencyIndex;
    int frequency;  // Hz
    bool hasPadding;
    int mode;
    int modeExtension;

    /// From the header's first byte to the next frame.
    int FrameBytes() const;
    int Channels() const { return mode == SingleChannel ? 1 : 2; }
    /// Whether this may be a frame of the same stream; only joint stereo comes and goes.
    bool Continues(const FrameHeader& first) const;

    /// Nothing for bytes that are no header, or one of a frame without a stated length.
    static std::optional<FrameHeader> Parse(const uint8_t* bytes);
};

/// Finds the frames of a stream one after the other and passes over all that stands between them.
class FrameFinder {
public:
    explicit FrameFinder(std::span<const uint8_t> data) : data(data) {}

    /// The next header at or behind a byte position, which moves behind the header and its checksum. The
    /// first one decides what the others must be like.
    std::optional<FrameHeader> readheader(int64_t& position);

private:
    std::optional<FrameHeader> first;
    std::span<const uint8_t> data;
};

}  // namespace mp3dec
