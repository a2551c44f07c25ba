/*
 * Walks the chunks of an AIFF stream and converts the sound data into the sample buffer. The COMM
 * chunk supplies the channel count, bit depth and sample rate, which have to be known when the
 * SSND chunk arrives, since that one is converted at once and ends the loop. Chunks of other kinds
 * are skipped by their length.
 */
#include <algorithm>
#include <cmath>
#include <cstring>

#include "audiofile/byte_order.h"
#include "audiofile/readers.h"

namespace {

uint32_t ReadNumber(RStream& stream, int bytes) {
    uint8_t number[4];
    stream.ReadExactly(number, bytes);
    return BigEndian(number, bytes);
}

void Expect(RStream& stream, const char* identifier) {
    char found[4];
    stream.ReadExactly(found, 4);
    if (std::memcmp(found, identifier, 4)) ThrowInvalidContents("The stream is not an AIFF standard file.");
}

/// An 80-bit floating-point number, rounded to whole hertz.
double ReadSampleRate(RStream& stream) {
    const uint32_t top = ReadNumber(stream, 2), high = ReadNumber(stream, 4), low = ReadNumber(stream, 4);
    // The bias is 16383, and the top bit of the 64-bit mantissa counts 1, so its high half is
    // scaled by 2^(exponent - 31). For 44100 Hz the exponent is 15 and the high half 0xAC440000,
    // which divided by 65536 gives 44100.
    const int exponent = static_cast<int>(top & 0x7FFF) - 16383;
    const double rate = std::ldexp(high, exponent - 31) + std::ldexp(low, exponent - 63);
    return std::floor((top & 0x8000 ? -rate : rate) + 0.5);
}

/// The samples are signed and have their highest byte first.
void ConvertSamples(RAudioSampleBuffer& buffer, std::vector<uint8_t>& samples, int bits, int channels) {
    if (bits == 8) {
        // As the upper half of 16 bits they keep their zero.
        std::vector<uint8_t> wide(samples.size() * 2);
        // The low byte stays 0, so 0x40 becomes 0x4000.
        for (size_t i = 0; i < samples.size(); ++i) wide[2 * i + 1] = samples[i];
        return RSampleConverter::ConvertBlock(buffer, wide.data(), wide.size(), 16, channels, false);
    }
    const size_t bytes = bits / 8;
    if (bytes > 1)
        for (size_t i = 0; i + bytes <= samples.size(); i += bytes)
            std::reverse(samples.begin() + i, samples.begin() + i + bytes);
    RSampleConverter::ConvertBlock(buffer, samples.data(), samples.size(), bits, channels, false);
}

}  // namespace

void ReadAIFF(RAudioSampleBuffer& buffer, RStream& stream) {
    Expect(stream, "FORM");
    ReadNumber(stream, 4);
    Expect(stream, "AIFF");
    int channels = 1, bits = 16;
    // Nothing but the sound data or an exception ends this loop.
    for (;;) {
        char identifier[4];
        stream.ReadExactly(identifier, 4);
        const int32_t size = static_cast<int32_t>(ReadNumber(stream, 4));
        if (size < 0) ThrowInvalidContents("Invalid chunk length.");
        // Chunks are padded to an even length that their size does not count: after 5 bytes, 6 are
        // skipped.
        int64_t rest = int64_t{size} + size % 2;
        if (!std::memcmp(identifier, "SSND", 4)) {
            // This number and the next take 8 bytes of the chunk, which is why they are subtracted
            // from its size below.
            const int64_t offset = ReadNumber(stream, 4);
            ReadNumber(stream, 4);
            stream.Seek(offset, RSeekOrigin::Current);
            auto samples =
                ReadBlock(stream, std::max<int64_t>(0, size - offset - 8), "Could not load AIFF samples.");
            buffer.bits = bits;
            buffer.formatFlag = false;
            return ConvertSamples(buffer, samples, bits, channels);
        }
        if (!std::memcmp(identifier, "COMM", 4)) {
            channels = static_cast<int16_t>(ReadNumber(stream, 2));
            ReadNumber(stream, 4);  // the sound data decide the length
            bits = static_cast<int16_t>(ReadNumber(stream, 2));
            buffer.sampleRate = ReadSampleRate(stream);
            if (channels < 1 || channels > RAudioSampleBuffer::kMaxChannels)
                ThrowInvalidContents("Unsupported channel count.");
            // The fields read above take 2 + 4 + 2 + 10 bytes; what a longer chunk adds is
            // skipped.
            rest -= 18;
        }
        stream.Seek(rest, RSeekOrigin::Current);
    }
}
