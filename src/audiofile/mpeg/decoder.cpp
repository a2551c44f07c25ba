/*
 * Turns a compressed source into a readable stream of samples, held one decoded frame at a time.
 * Opening reads the whole source into memory and decodes the first frame at once, since rate,
 * channels and frame size are known only then. Reads copy from the held frame and decode another
 * when it is used up. Seeks rely on decoded frames having the same number of bytes, so a position
 * divides into a frame number and an offset.
 */
#include "audiofile/mpeg/decoder.h"

#include <cmath>
#include <cstring>
#include <utility>

namespace mp3dec {

namespace {

/// Slots in a frame of 1152 samples, times the sampling frequency. Those of layer I have four bytes.
int64_t SlotsOf(const FrameHeader& header) {
    return int64_t{header.layer == 1 ? 36 : 144} * header.bitrate;
}

int64_t EstimateFrames(const FrameHeader& header, int32_t bytes) {
    const double slotsize = header.layer == 1 ? 4 : 1;
    // At 128000 bits per second and 44100 Hz a layer III frame takes about 417.96 bytes, so
    // 1000000 bytes are estimated as 2393 frames.
    return std::llround((bytes + slotsize) * header.frequency /
                        (static_cast<double>(SlotsOf(header)) * slotsize));
}

/// How many frames cover the furthest that a frame's bits may reach back, and three to spare.
int32_t PrimingFrames(const FrameHeader& header) {
    constexpr int kOverhead = 38;  // header, checksum and side information
    if (header.layer != 3) return 0;
    // For version 0 at 32000 bits per second and 44100 Hz, 104 - 38 = 66 bytes are left per frame,
    // and 510 / 66 + 3 gives 10 frames.
    return static_cast<int32_t>(
        (header.version ? 254 : 510) / (SlotsOf(header) / header.frequency - kOverhead) + 3);
}

template <size_t Count>
std::array<float, Count> GivenOr(const void* argument, std::array<float, Count> values) {
    if (argument) std::memcpy(values.data(), argument, sizeof values);
    return values;
}

}  // namespace

std::optional<FrameHeader> probeheader(binfile& source) {
    constexpr int kProbed = 8;
    uint8_t bytes[4];
    source.seek(0);
    if (source.peek(bytes, 4) < 4) return {};
    std::optional<FrameHeader> header = FrameHeader::Parse(bytes);
    if (!header || header->layer != 3 || !(source.getmode() & binfile::Seekable)) return header;

    int sum = 0;
    for (int i = 0; i < kProbed && header; ++i) {
        source.peek(bytes, 4);  // behind the end the last header counts again
        const auto next = FrameHeader::Parse(bytes);
        if (!next) header.reset();
        if (next) sum += next->bitrate, source.seekcur(next->FrameBytes());
    }
    source.seek(0);
    if (header) header->bitrate = sum / kProbed;
    return header;
}

int32_t ampegdecoder::open(binfile& source, int32_t& rate, int32_t& stereo, int32_t format,
                           int32_t downsample, int32_t channels) {
    close();
    const std::optional<FrameHeader> header = probeheader(source);
    if (!header) return -1;
    coded.clear();
    uint8_t piece[4096];
    while (const int32_t got = source.read(piece, sizeof piece))
        coded.insert(coded.end(), piece, piece + got);

    // Volume, matrix and equalizers return to neutral with each opening, so they have to be set
    // afterwards.
    options = {.channels = channels, .downsample = downsample};
    // The decoder keeps a span onto these bytes, so `coded` must be filled before and not change
    // while the decoder is in use.
    frames = std::make_unique<FrameDecoder>(coded, options);
    isFloat = format == 0;
    quickseek = false;
    primingframes = PrimingFrames(*header);
    framecounter = 0;
    if (!decodeframe()) return -1;

    rate = frames->SampleRate();
    stereo = frames->Channels() == 2;
    const int32_t seekable = source.getmode() & Seekable;
    const int64_t totalframes = seekable ? EstimateFrames(*header, source.control(Length)) : 0;
    // The length stays a whole number of frames that fits 32 bits: with 4608 bytes per frame, at
    // most 466033 frames count.
    openmode(Readable | seekable,
             static_cast<int32_t>(std::min<int64_t>(totalframes, INT32_MAX / framebytesout)) * framebytesout);
    return 0;
}

bool ampegdecoder::decodeframe() {
    float samples[FrameDecoder::kLongestFrame];
    const int count = frames->decodeframe(samples);
    if (count == 0) return false;
    framebytesout = count * static_cast<int32_t>(isFloat ? sizeof(float) : sizeof(int16_t));
    if (isFloat) {
        std::memcpy(output, samples, framebytesout);
    } else {
        int16_t whole[FrameDecoder::kLongestFrame];
        std::transform(samples, samples + count, whole, ToInteger);
        std::memcpy(output, whole, framebytesout);
    }
    outputoffset = 0;
    ++framecounter;
    return hasFrame = true;
}

int32_t ampegdecoder::devpeek(uint8_t* buffer, int32_t count) {
    // Even a peek may decode, which advances `framecounter`, but `outputoffset` stays at the start
    // of the new frame, so a read gets the same bytes.
    if (count < 1 || (outputoffset == framebytesout && !decodeframe())) return 0;
    count = std::min(count, framebytesout - outputoffset);
    std::memcpy(buffer, output + outputoffset, count);
    return count;
}

int32_t ampegdecoder::devread(uint8_t* buffer, int32_t count) {
    int32_t delivered = 0;
    while (const int32_t got = devpeek(buffer + delivered, count - delivered))
        outputoffset += got, delivered += got;
    return delivered;
}

int32_t ampegdecoder::devseek(int32_t position) {
    // The length is an estimate: what has been read behind it is there all the same.
    const int64_t known = std::max<int64_t>(control(Length), int64_t{framecounter} * framebytesout);
    position = static_cast<int32_t>(std::min<int64_t>(position, known));
    const int32_t frame = position / framebytesout, offset = position % framebytesout;
    // With frames of 4608 bytes, position 10000 is frame 2 at offset 784. If that frame is held,
    // only the offset moves; if it is the next, the decoder stands there already; otherwise the
    // decoder has to seek.
    if (!hasFrame || frame != framecounter - 1) {
        if (frame != framecounter) frames->seek(frame, primingframes, quickseek);
        framecounter = frame;
        hasFrame = false;
        outputoffset = framebytesout;
        // A frame's start needs no decoding yet. A frame that cannot be decoded leaves the
        // position at its start.
        if (offset == 0 || !decodeframe()) return frame * framebytesout;
    }
    outputoffset = offset;
    return position;
}

int32_t ampegdecoder::control(int32_t code, void* argument, int32_t value) {
    const OutputOptions neutral;
    switch (code) {
        case DeviceReadEnd:
            return !(getmode() & Open) || (outputoffset == framebytesout && frames->IsEnd());
        case SetVolume:
            options.volume = argument ? *static_cast<const float*>(argument) : neutral.volume;
            break;
        case SetMatrix:
            options.matrix = GivenOr(argument, neutral.matrix);
            break;
        case SetEqualizer:
            options.equalizer = GivenOr(argument, neutral.equalizer);
            // Line gains given earlier are dropped, while setting those leaves `equalizer` as it
            // is.
            options.lineEqualizer.reset();
            break;
        case SetLineEqualizer:
            options.lineEqualizer = GivenOr(argument, Flat<LineGains{}.size()>());
            break;
        case SetQuickSeek:
            return std::exchange(quickseek, value != 0);
        case QuickSeek:
            return quickseek;
        default:
            return binfile::control(code, argument, value);
    }
    if (getmode() & Open) frames->SetOptions(options);
    return 0;
}

}  // namespace mp3dec
