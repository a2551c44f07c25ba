#pragma once
#include <cstdint>
#include <vector>

#include "core/exception.h"

/// A piece of audio: up to eight channels of the same length.
class RAudioSampleBuffer {
public:
    static constexpr int kMaxChannels = 8;

    int ChannelCount() const { return static_cast<int>(channels.size()); }
    /// Frames in each channel.
    int Length() const { return length; }
    float* Channel(int channel) { return channels[channel].data(); }
    const float* Channel(int channel) const { return channels[channel].data(); }

    /// Keeps the samples when the shape stays the same; the samples of a new shape are 0.
    void Resize(int newChannelCount, int newLength) {
        if (newChannelCount < 0 || newChannelCount > kMaxChannels || newLength < 0)
            throw RException("Invalid channel count or length of a sample.");
        if (newChannelCount == ChannelCount() && newLength == length) return;
        channels.assign(newChannelCount, std::vector<float>(newLength));
        length = newLength;
    }

    double sampleRate = 44100;
    int bits = 16;  // of a sample in the file it came from

private:
    std::vector<std::vector<float>> channels{1};
    int length = 0;
};

class RSampleConverter {
public:
    /// Replaces a buffer's samples with interleaved little-endian ones of 8 (unsigned), 16, 24 or 32 bits.
    /// Bytes that fill no frame are left out.
    static void ConvertBlock(RAudioSampleBuffer& buffer, const uint8_t* source, int64_t byteCount, int bits,
                             int channelCount, bool isFloat);
};
