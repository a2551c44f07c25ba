#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "core/exception.h"
#include "core/object.h"

/// A piece of audio: up to eight channels of the same length. In front of each own channel and behind it
/// stands a 0, for those who interpolate.
class RAudioSampleBuffer {
public:
    static constexpr int kMaxChannels = 8;

    RAudioSampleBuffer() = default;
    /// A copy always has samples of its own.
    RAudioSampleBuffer(const RAudioSampleBuffer& other);
    RAudioSampleBuffer(RAudioSampleBuffer&& other) = default;
    /// The name and the attachments stay.
    RAudioSampleBuffer& operator=(RAudioSampleBuffer other);

    int ChannelCount() const { return static_cast<int>(channels.size()); }
    /// Frames in each channel.
    int Length() const { return length; }
    float* Channel(int channel) {
        return external.empty() ? channels[channel].data() + 1 : external[channel];
    }
    const float* Channel(int channel) const {
        return const_cast<RAudioSampleBuffer*>(this)->Channel(channel);
    }

    /// Keeps the samples when the shape stays the same; the samples of a new shape are 0.
    void Resize(int newChannelCount, int newLength);
    /// The same, and another rate counts as another shape.
    void Setup(int newChannelCount, double newSampleRate, int newLength, bool clear);
    /// Works on the caller's channels until the shape changes.
    void SetExternalData(std::span<float* const> data, int newLength);

    RString name;
    double sampleRate = 44100;
    int usedLength = 0;              // frames in use; all of a new shape
    bool reallocateRequest = false;  // the next shape is a new one in any case
    // Of the file it came from.
    int bits = 16;
    bool formatFlag = true;  // floating-point samples
    float scale = 0;         // what full scale stood for, if the format says so

    /// What others keep with this buffer. No copy takes it along.
    struct Attachment {
        int key = -1;  // of an empty place
        RObject* object = nullptr;
        std::unique_ptr<RObject> owned;  // the same, when it ends with the buffer
    };
    std::array<Attachment, 8> attachments;

private:
    static constexpr int kGuards = 2;

    std::vector<std::vector<float>> channels{1, std::vector<float>(kGuards)};
    std::vector<float*> external;  // in their place
    int length = 0;
};

class RSampleConverter {
public:
    /// Replaces a buffer's samples with interleaved little-endian ones of 8 (unsigned), 16, 24 or 32 bits.
    /// Bytes that fill no frame are left out.
    static void ConvertBlock(RAudioSampleBuffer& buffer, const uint8_t* source, int64_t byteCount, int bits,
                             int channelCount, bool isFloat);
    /// `count` is that of the source's values, which belong to left and right in turns.
    static void SplitStereo(float* left, float* right, const float* source, int count);
};
