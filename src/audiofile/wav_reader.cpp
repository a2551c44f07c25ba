/*
 * Walks the chunks of a RIFF file up to "data" and converts what that holds. The format chunk is
 * remembered on the way and has to come before the data; other chunks are skipped. Nothing is
 * written to the buffer until the samples are loaded. Integer and float samples take the same path
 * and part only in the converter.
 */
#include <cstring>

#include "audiofile/byte_order.h"
#include "audiofile/readers.h"

namespace {

struct WaveFormat {
    bool isFloat;
    int channels, sampleRate, bits;
};

// Identifiers are four bytes without a closing zero, hence no string comparison.
bool Is(const uint8_t* identifier, const char* name) {
    return std::memcmp(identifier, name, 4) == 0;
}

template <size_t Count>
void Read(RStream& stream, uint8_t (&bytes)[Count], const char* detail) {
    if (stream.Read(bytes, Count) != static_cast<int>(Count)) ThrowInvalidContents(detail);
}

// Expects the stream right behind the identifier and takes the chunk's length together with the 16
// bytes that follow. It leaves the stream at the chunk's stated end: a length of 18 skips 2 more
// bytes.
WaveFormat ReadFormat(RStream& stream) {
    uint8_t chunk[20];
    Read(stream, chunk, "No format chunk found.");
    const uint8_t* body = chunk + 4;
    const uint32_t tag = LittleEndian(body, 2);
    // Tag 1 stands for integer samples, 3 for floating-point ones.
    if (tag != 1 && tag != 3) ThrowInvalidContents("Invalid WAVe file format tag contents.");
    // The chunk may be longer than what is read of it, or shorter.
    stream.Seek(int64_t{LittleEndian(chunk, 4)} - 16, RSeekOrigin::Current);
    // Channels and bits are read as signed, so 65535 channels become -1 and fail the caller's
    // check.
    return {tag == 3, static_cast<int16_t>(LittleEndian(body + 2, 2)),
            static_cast<int>(LittleEndian(body + 4, 4)), static_cast<int16_t>(LittleEndian(body + 14, 2))};
}

}  // namespace

void ReadWAV(RAudioSampleBuffer& buffer, RStream& stream) {
    uint8_t header[12];
    Read(stream, header, "No WAVe header found.");
    if (!Is(header, "RIFF")) ThrowInvalidContents("The stream is not a RIFF standard file.");
    if (!Is(header + 8, "WAVE")) ThrowInvalidContents("Note a WAVe file.");

    // Starts as zeros, so that data without a format chunk before it is refused as unsupported.
    WaveFormat format{};
    uint8_t identifier[4], length[4];
    for (;;) {
        Read(stream, identifier, "No chunk identifier found.");
        if (Is(identifier, "data")) break;
        if (Is(identifier, "fmt ")) {
            format = ReadFormat(stream);
            continue;
        }
        Read(stream, length, "No unknown chunk length found.");
        const int64_t size = LittleEndian(length, 4);
        // Chunks are padded to an even size: one of 5 bytes takes up 6.
        stream.Seek(size + size % 2, RSeekOrigin::Current);
    }
    Read(stream, length, "No data chunk length found.");
    // Lengths from 2147483648 on turn negative and are refused along with 0.
    const int32_t dataLength = static_cast<int32_t>(LittleEndian(length, 4));
    if (dataLength < 1) ThrowInvalidContents("Invalid data chunk length.");
    const int frameSize = format.bits / 8 * format.channels;
    if (format.channels < 1 || format.channels > RAudioSampleBuffer::kMaxChannels || frameSize < 1)
        ThrowInvalidContents("Unsupported WAVe file format.");

    // Loads whole frames only: of 1003 bytes with 4 to a frame, 1000 are read. Sizes such as 12
    // bits get this far and are refused by the converter.
    const auto samples = ReadBlock(stream, dataLength / frameSize * frameSize, "Could not load WAV samples.");
    buffer.sampleRate = format.sampleRate;
    buffer.bits = format.bits;
    buffer.formatFlag = format.isFloat;
    RSampleConverter::ConvertBlock(buffer, samples.data(), samples.size(), format.bits, format.channels,
                                   format.isFloat);
}
