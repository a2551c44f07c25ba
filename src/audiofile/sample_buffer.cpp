/*
 * Keeps channels of float samples and fills them from interleaved bytes. `Resize` is where a
 * buffer gets its own memory, and the copy, `Setup`, `SetExternalData` and `ConvertBlock` go
 * through it. It does nothing when the shape stays the same, so callers that need silence or new
 * memory have to ask for it. The converter picks one sample function per block and applies it
 * channel by channel.
 */
#include "audiofile/sample_buffer.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "audiofile/byte_order.h"

namespace {

/// A whole sample's value, its sign taken from its highest bit.
template <int Bytes>
int32_t SignedSample(const uint8_t* bytes) {
    // Moves the sample's sign bit to bit 31, and the shift back spreads it. The 24-bit value
    // 0xFFFFFF becomes 0xFFFFFF00 and then -1.
    constexpr int spare = 32 - 8 * Bytes;
    return static_cast<int32_t>(LittleEndian(bytes, Bytes) << spare) >> spare;
}

// The full scale of 8 bits is 127 on both sides, so a byte of 255 exceeds 1 a little.
float Sample8(const uint8_t* bytes) {
    return static_cast<float>(*bytes - 127) * (1.0f / 127);
}
float Sample16(const uint8_t* bytes) {
    return static_cast<float>(SignedSample<2>(bytes)) * (1.0f / 32767);
}
float Sample24(const uint8_t* bytes) {
    return static_cast<float>(SignedSample<3>(bytes)) * (1.0f / 8388607);
}
float Sample32(const uint8_t* bytes) {
    return static_cast<float>(SignedSample<4>(bytes) * 4.656613150633165e-10);
}
float SampleFloat(const uint8_t* bytes) {
    // The bits are taken as they are, so values beyond 1 stay.
    return std::bit_cast<float>(LittleEndian(bytes, 4));
}

template <auto Sample>
void Convert(RAudioSampleBuffer& buffer, const uint8_t* source, int bytes) {
    const int channels = buffer.ChannelCount();
    // In 16-bit stereo, the right sample of frame 3 lies at byte (3 * 2 + 1) * 2 = 14. The 64-bit
    // index keeps long blocks from overflowing.
    for (int c = 0; c < channels; ++c)
        for (int i = 0; i < buffer.Length(); ++i)
            buffer.Channel(c)[i] = Sample(source + (int64_t{i} * channels + c) * bytes);
}

}  // namespace

RAudioSampleBuffer::RAudioSampleBuffer(const RAudioSampleBuffer& other)
    : name(other.name),
      sampleRate(other.sampleRate),
      bits(other.bits),
      formatFlag(other.formatFlag),
      scale(other.scale) {
    Resize(other.ChannelCount(), other.length);
    for (int c = 0; c < ChannelCount(); ++c) std::copy_n(other.Channel(c), length, Channel(c));
}

// The argument is already a copy or a moved buffer, so the samples are only moved here, and
// assigning a buffer to itself does no harm. A moved buffer that worked on external channels
// passes those pointers on.
RAudioSampleBuffer& RAudioSampleBuffer::operator=(RAudioSampleBuffer other) {
    sampleRate = other.sampleRate, bits = other.bits, formatFlag = other.formatFlag, scale = other.scale;
    reallocateRequest = false;
    channels = std::move(other.channels);
    external = std::move(other.external);
    usedLength = length = other.length;
    return *this;
}

void RAudioSampleBuffer::Resize(int newChannelCount, int newLength) {
    if (newChannelCount < 0 || newChannelCount > kMaxChannels || newLength < 0)
        throw RException("Invalid channel count or length of a sample.");
    // Returning here also keeps external channels in place, so whoever fills the buffer next
    // writes into the caller's memory.
    if (newChannelCount == ChannelCount() && newLength == length && !reallocateRequest) return;
    // The new channels are complete before the old ones go, so running out of memory leaves the
    // buffer as it was.
    std::vector<std::vector<float>> fresh(newChannelCount);
    // A length of 100 takes 102 zeros. `Channel` points at the second, which leaves one guard on
    // either side.
    for (auto& channel : fresh) channel.resize(static_cast<size_t>(newLength) + kGuards);
    channels = std::move(fresh);
    external.clear();
    usedLength = length = newLength;
    reallocateRequest = false;
}

void RAudioSampleBuffer::Setup(int newChannelCount, double newSampleRate, int newLength, bool clear) {
    // A changed rate forces `Resize` to build new channels even if count and length agree.
    reallocateRequest |= std::abs(sampleRate - newSampleRate) >= 1e-50;
    Resize(newChannelCount, newLength);
    sampleRate = newSampleRate;
    for (int c = 0; clear && c < ChannelCount(); ++c) std::fill_n(Channel(c), length, 0.0f);
}

void RAudioSampleBuffer::SetExternalData(std::span<float* const> data, int newLength) {
    // Sets the channel count with nothing but guards in the own channels. The pointers must come
    // after it, since a new shape clears them. They are not owned, so the caller's memory has to
    // last as long as they are used.
    Resize(static_cast<int>(data.size()), 0);
    external.assign(data.begin(), data.end());
    usedLength = length = std::max(newLength, 0);
}

void RSampleConverter::SplitStereo(float* left, float* right, const float* source, int count) {
    // An odd last value has no partner and is left out.
    for (int i = 0; i < count / 2; ++i) left[i] = source[2 * i], right[i] = source[2 * i + 1];
}

void RSampleConverter::ConvertBlock(RAudioSampleBuffer& buffer, const uint8_t* source, int64_t byteCount,
                                    int bits, int channelCount, bool isFloat) {
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32) throw RException("Invalid source bitrate.");
    if (channelCount < 1) throw RException("Invalid channel count or length of a sample.");
    const int bytes = bits / 8;
    // The division rounds down: 4099 bytes of 16-bit stereo make 1024 frames, and 3 bytes remain
    // unused.
    buffer.Resize(channelCount, static_cast<int>(byteCount / (int64_t{bytes} * channelCount)));
    switch (bits) {
        case 8:
            return Convert<Sample8>(buffer, source, bytes);
        case 16:
            return Convert<Sample16>(buffer, source, bytes);
        case 24:
            return Convert<Sample24>(buffer, source, bytes);
        default:
            return isFloat ? Convert<SampleFloat>(buffer, source, bytes)
                           : Convert<Sample32>(buffer, source, bytes);
    }
}
