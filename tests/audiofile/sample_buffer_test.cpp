/*
 * Checks how raw sample bytes become floats and how the buffer treats its storage. Conversion
 * cases compare small byte arrays with values worked out by hand. The other tests put recognizable
 * numbers into a buffer and look whether they survive a refused conversion, a new setup or a copy.
 */
#include "audiofile/sample_buffer.h"

#include <gtest/gtest.h>

namespace {

TEST(SampleBuffer, ConvertsEveryDepth) {
    struct Case {
        int bits, channels;
        bool isFloat;
        std::vector<uint8_t> bytes;
        std::vector<std::vector<float>> samples;
    };
    // Integers are divided by the largest positive value, so the lowest one can pass -1: -32768 /
    // 32767 = -1.0000305. Unsigned 8-bit samples are centred on 127, so 255 gives 128 / 127. The
    // 16-bit case ends with two bytes that are half a stereo frame and are dropped.
    const Case cases[] = {
        {8, 1, false, {127, 0, 255}, {{0, -1, 128.f / 127}}},
        {16, 2, false, {0, 128, 255, 127, 1, 2}, {{-1.0000305f}, {1}}},
        {24, 3, false, {255, 255, 127, 0, 0, 0, 1, 0, 128}, {{1}, {0}, {-1}}},
        {32, 1, false, {0, 0, 0, 64, 0, 0, 0, 128}, {{0.5f, -1}}},
        {32, 2, true, {0, 0, 32, 64, 0, 0, 0, 191}, {{2.5f}, {-0.5f}}},
    };
    for (const Case& c : cases) {
        RAudioSampleBuffer buffer;
        RSampleConverter::ConvertBlock(buffer, c.bytes.data(), c.bytes.size(), c.bits, c.channels, c.isFloat);
        ASSERT_EQ(buffer.ChannelCount(), int(c.samples.size()));
        ASSERT_EQ(buffer.Length(), int(c.samples[0].size())) << c.bits;
        for (int channel = 0; channel < c.channels; ++channel)
            for (int i = 0; i < buffer.Length(); ++i)
                EXPECT_FLOAT_EQ(buffer.Channel(channel)[i], c.samples[channel][i]) << c.bits;
    }
}

TEST(SampleBuffer, RefusesWhatItCannotHold) {
    RAudioSampleBuffer buffer;
    buffer.Resize(2, 3);
    buffer.Channel(1)[2] = 5;
    const uint8_t bytes[64] = {};
    // One bad depth, then too few and too many channels. Each must be refused before the buffer is
    // touched, or the 5 stored above would be lost.
    for (auto [bits, channels] : {std::pair{12, 1}, {16, 0}, {16, 9}})
        EXPECT_THROW(RSampleConverter::ConvertBlock(buffer, bytes, 64, bits, channels, false), RException);
    EXPECT_EQ(buffer.Channel(1)[2], 5);
}

TEST(SampleBuffer, KeepsItsSamplesWhileTheShapeStays) {
    RAudioSampleBuffer buffer;
    const auto after = [&](double rate, bool clear, bool request) {
        buffer.Setup(2, 48000, 3, false);
        std::fill_n(buffer.Channel(1), 3, 5.0f);
        buffer.reallocateRequest = request;
        buffer.Setup(2, rate, 3, clear);
        // A zero sample is kept on either side of a channel, so reading one step outside it is
        // allowed.
        EXPECT_TRUE(buffer.Channel(1)[-1] == 0 && buffer.Channel(1)[3] == 0 && buffer.sampleRate == rate);
        return buffer.Channel(1)[2];
    };
    // With the shape unchanged, a pending request, the clear flag or a new rate is each enough to
    // zero the samples.
    EXPECT_EQ(after(48000, false, true), 0);
    EXPECT_EQ(after(48000, false, false), 5);
    EXPECT_EQ(after(48000, true, false), 0);
    EXPECT_EQ(after(96000, false, false), 0);
}

TEST(SampleBuffer, ACopyOfExternalDataIsItsOwn) {
    const float both[] = {1, 2, 3, 4};
    float left[2], right[2];
    // The 4 counts samples of both channels together, so left gets 1 and 3, right gets 2 and 4.
    RSampleConverter::SplitStereo(left, right, both, 4);
    RAudioSampleBuffer lent, copy;
    lent.SetExternalData(std::vector{left + 0, right + 0}, 2);
    lent.name = "Lent", copy.name = "Copy", lent.scale = 0.5;
    copy = lent;
    // The lending buffer points at this array and sees the 9, so the arrays must outlive it. The
    // copy has its own samples and keeps the 4.
    right[1] = 9;
    EXPECT_EQ(lent.Channel(1)[1], 9);
    EXPECT_TRUE(copy.Channel(0)[1] == 3 && copy.Channel(1)[1] == 4 && copy.scale == 0.5 &&
                copy.name == "Copy");
}

TEST(SampleBuffer, ACopyUsesAllFramesAndKeepsItsOwnAttachments) {
    RAudioSampleBuffer buffer, copy;
    buffer.Resize(1, 100);
    EXPECT_EQ(buffer.usedLength, 100);
    buffer.usedLength = 10;
    buffer.attachments[0].key = 1, copy.attachments[0].key = 2;
    copy = buffer;
    EXPECT_EQ(copy.usedLength, 100);
    EXPECT_EQ(copy.attachments[0].key, 2);
}

}  // namespace
