/*
 * Loads a block of planar 32-bit integers and scales them to floats. The header is checked before
 * its numbers size anything, and the samples are read in full before the buffer is reshaped.
 */
#include <bit>
#include <cstring>

#include "audiofile/byte_order.h"
#include "audiofile/readers.h"

/// The framework's own format: a header of 60 bytes, then one channel after the other as 32-bit integers.
void ReadRAF(RAudioSampleBuffer& buffer, RStream& stream) {
    uint8_t header[60];
    if (stream.Read(header, sizeof header) != sizeof header) ThrowInvalidContents("No RAF header found.");
    const auto number = [&](int at) { return static_cast<int32_t>(LittleEndian(header + at, 4)); };
    const int sampleRate = number(36), channels = number(40), length = number(44);
    if (std::memcmp(header, "RAF1", 4) || sampleRate < 1 || channels < 1 || length < 1 ||
        channels > RAudioSampleBuffer::kMaxChannels)
        ThrowInvalidContents("Invalid RAF header.");
    const float scale = std::bit_cast<float>(number(48));
    // The largest integer becomes `scale` itself: with a scale of 0.5, 2147483647 turns into 0.5.
    // The factor is a double because a float cannot hold all 32-bit values.
    const double factor = static_cast<double>(scale) / 2147483647.0;

    const auto samples = ReadBlock(stream, int64_t{4} * channels * length, "Could not load samples.");
    buffer.sampleRate = sampleRate;
    buffer.bits = 32;
    buffer.scale = scale;
    buffer.Resize(channels, length);
    // Runs on across the channels: with a length of 100, channel 1 starts at byte 400.
    const uint8_t* from = samples.data();
    for (int c = 0; c < channels; ++c)
        for (int i = 0; i < length; ++i, from += 4)
            buffer.Channel(c)[i] = static_cast<float>(static_cast<int32_t>(LittleEndian(from, 4)) * factor);
}
