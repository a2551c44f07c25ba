/*
 * Tests byte files from the bottom up: a small device in memory shows what buffers, bit packing,
 * forwarding and windows do to its text, and then the MPEG decoder is read as a file of decoded
 * bytes. What counts there is that a byte is the same whether it is reached by seeking, by peeking
 * or by reading from the start.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "audiofile/mpeg/binfile_views.h"
#include "audiofile/mpeg/decoder.h"
#include "audiofile/readers.h"
#include "fixtures.h"

namespace {
using namespace mp3dec;

std::string Read(binfile& file, int count, bool peeks = false) {
    std::string bytes(count, '?');
    bytes.resize(peeks ? file.peek(bytes.data(), count) : file.read(bytes.data(), count));
    return bytes;
}

/// A device that holds at most `room` bytes.
struct TextFile : binfile {
    TextFile(int32_t mode, std::string start = {}) : text(std::move(start)) {
        openmode(mode, int32_t(text.size()));
    }
    int32_t devread(uint8_t* buffer, int32_t count) override {
        count = int32_t(text.copy(reinterpret_cast<char*>(buffer), count, at));
        at += count;
        return count;
    }
    int32_t devwrite(const uint8_t* buffer, int32_t count) override {
        // Takes just what fits and reports the smaller count. A test must not lower `room` below
        // `at`, which would make the count negative.
        count = std::min(count, room - at);
        text.replace(at, count, reinterpret_cast<const char*>(buffer), count);
        at += count;
        return count;
    }
    int32_t devseek(int32_t position) override { return at = std::min(position, int32_t(text.size())); }

    std::string text;
    int32_t at = 0, room = 1000;
};
constexpr int32_t kEverything = binfile::Readable | binfile::Writable | binfile::Seekable | binfile::Growable;

TEST(Binfile, ReadsNumbersAndTellsWhatIsMissing) {
    // The literal is split because "\xBA" would swallow the "b" of "bitsend" as another hex digit,
    // and its length is given because it holds zeros.
    const std::string bytes = std::string(600, 'x') + std::string(
                                                          "\xFF\xFE\0\0\1\xBA"
                                                          "bitsend",
                                                          13);
    for (int buffer : {0, 5, 1000}) {
        RMemoryStream stream(bytes.data(), int(bytes.size()));
        binfileRStream file(stream);
        TextFile copy(binfile::Writable);
        file.control(binfile::SetReadBuffer, nullptr, buffer);
        EXPECT_EQ(file.read(nullptr, 600), 600);
        // The answer is the position, still 600: this file reads onward and does not go back.
        EXPECT_EQ(file.seek(0), 600);
        EXPECT_EQ(file.getbe16(), -2);
        EXPECT_EQ(file.getbe32(), 442u);
        file.control(binfile::SetCopyTarget, &copy);
        EXPECT_EQ(Read(file, 4, true), "bits");
        // 3 + 23 = 26 bits, and aligning rounds up to 32, the four bytes of "bits" that were
        // peeked at before.
        file.skipbits(3);
        file.skipbits(23);
        file.alignbits();
        EXPECT_FALSE(file.control(binfile::ReadError) || file.control(binfile::ReadEnd));
        char rest[6] = {};
        file.control(binfile::SetFillByte, nullptr, '-');
        // Three of the five bytes are left, and the fill byte takes the place of the other two.
        EXPECT_EQ(file.read(rest, 5), 3);
        EXPECT_STREQ(rest, "end--");
        EXPECT_EQ(copy.text, "bitsend");
        // TakeReadError clears the error as it reports it, hence the opposite answer below.
        EXPECT_TRUE(file.control(binfile::ReadEnd) && file.control(binfile::TakeReadError));
        EXPECT_FALSE(file.control(binfile::ReadError));
    }
}

TEST(Binfile, AStandInActsOnTheEndOfItsChain) {
    struct StandIn : binfile {
        using binfile::openforward;
    };
    TextFile text(kEverything, "abcdefgh");
    StandIn near;
    auto far = std::make_unique<StandIn>();
    // `text` is lent by reference, while `near` takes over `far`; closing `near` must leave `text`
    // open.
    far->openforward(text);
    near.openforward(std::move(far));
    EXPECT_EQ(near.getmode(), text.getmode());
    EXPECT_EQ(near.seekend(-4), 4);
    EXPECT_EQ(near.getbyte(), 'e');
    EXPECT_EQ(near.seekcur(1), 6);
    EXPECT_EQ(near.write("XYZ", 3), 3);
    EXPECT_EQ(near.control(binfile::Length), 9);
    near.close();
    EXPECT_EQ(near.getmode(), 0);
    EXPECT_EQ(text.write("!", 1), 1) << "it was only lent";
    EXPECT_EQ(text.text, "abcdefXYZ!");
}

TEST(Binfile, BuffersChangeNothingThatIsSeen) {
    for (int buffer : {0, 4, 100}) {
        TextFile file(kEverything, "abcdefgh");
        file.control(binfile::SetReadBuffer, nullptr, buffer);
        EXPECT_EQ(Read(file, 1), "a");
        // A buffer may have read ahead here, yet the write must land right behind the "a" and not
        // where the device stands.
        file.write("BC", 2);
        EXPECT_EQ(Read(file, 3), "def");
        EXPECT_EQ(file.seekend(-1), 7);
        file.write("HIJ", 3);
        EXPECT_EQ(file.seek(-5), 0);
        EXPECT_EQ(Read(file, 20, true), "aBCdefgHIJ");
        file.write("A", 1);
        file.close();
        EXPECT_EQ(file.text, "ABCdefgHIJ") << buffer;
    }
}

TEST(Binfile, PacksBitsAndReportsAFullDevice) {
    for (int32_t mode : {kEverything, int32_t(binfile::Writable)})
        for (int buffer : {0, 4})
            for (bool highFirst : {false, true}) {
                TextFile file(mode);
                file.control(binfile::SetWriteBuffer, nullptr, buffer);
                file.control(binfile::SetWriteBitOrder, nullptr, highFirst);
                file.control(binfile::SetBitFill, nullptr, 1);
                EXPECT_TRUE(file.putbits(1, 4) && file.putbits(0x23, 8) && file.flushbits());
                EXPECT_TRUE(file.control(binfile::FlushWrite));
                // Four bits of 1, eight of 0x23, then ones as filling. From the high end that is
                // 0001 0010 0011 1111. From the low end the first byte gets the 1 below the 3, and
                // the second the 2 below the filling.
                EXPECT_EQ(file.text, highFirst ? "\x12\x3F" : "\x31\xF2");
                // Two bytes are there, so one of "ab" fits. Without a buffer `write` tells so at
                // once; with one, both are taken and EndWriting reports that something is left
                // over.
                file.room = 3;
                const bool isTaken = file.write("ab", 2) == 2;
                EXPECT_EQ(isTaken, buffer > 0);
                EXPECT_EQ(file.control(binfile::EndWriting), !isTaken) << "a byte still waits";
                EXPECT_EQ(file.text.substr(2), "a");
            }
}

TEST(Binfile, AWindowEndsWhereItShould) {
    TextFile onward(binfile::Readable, "abcdefgh"), anywhere(kEverything, "abcdefgh");
    abinfile window;
    onward.getbyte();
    // The file stands at 1 and cannot seek, so a window from 2 is refused and one from 1 is not.
    EXPECT_EQ(window.open(onward, 2, 3), -1);
    ASSERT_EQ(window.open(onward, 1, 3), 0);
    EXPECT_EQ(Read(window, 9), "bcd");
    EXPECT_TRUE(window.control(binfile::ReadEnd));
    ASSERT_EQ(window.open(anywhere, 5, 100), 0);
    EXPECT_EQ(Read(window, 9, true), "fgh");
    window.seek(1);
    // Two bytes are left in the window, at 6 and 7 of the file, and it does not grow although the
    // file could.
    EXPECT_EQ(window.write("GHI", 3), 2);
    EXPECT_EQ(anywhere.text, "abcdefGH");
}

// The order of the members matters: the stream is built from `bytes`, the source from the stream,
// and the decoder reads the source. Format 1 gives 16-bit samples, format 0 floats.
struct Decoding {
    explicit Decoding(std::string coded, bool seekable = true, int format = 1)
        : bytes(std::move(coded)), stream(bytes.data(), int(bytes.size())), source(stream, seekable) {
        result = decoder.open(source, rate, stereo, format, 0, 0);
    }
    std::string bytes;
    RMemoryStream stream;
    binfileRStream source;
    ampegdecoder decoder;
    int32_t result, rate = 0, stereo = 0;
};
// A frame of 4608 bytes is 1152 samples of two channels with two bytes each.
constexpr int kAll = 1 << 20, kFrame = 4608;

TEST(DecodedBytes, AreTheSameWhereverReadingStarts) {
    for (const char* name : {"joint.mp1", "narrow.mp2", "joint.mp3", "variable.mp3", "half.mp3"}) {
        SCOPED_TRACE(name);
        const std::string coded = FileBytes(FixturePath(name));
        Decoding onward(coded, false), anywhere(coded);
        const std::string start = Read(onward.decoder, 100, true), all = Read(onward.decoder, kAll);
        EXPECT_TRUE(all.starts_with(start) && start.size() == 100);
        EXPECT_TRUE(onward.decoder.control(binfile::ReadEnd));
        EXPECT_EQ(onward.decoder.control(binfile::Length), 0);

        const RAudioSampleBuffer loaded = Decode(ReadMPEG, coded);
        ASSERT_EQ(int(all.size()), 4 * loaded.Length());
        EXPECT_TRUE(onward.rate == loaded.sampleRate && onward.stereo);
        int16_t sample;
        std::memcpy(&sample, &all[4 * 1500 + 2], 2);
        EXPECT_NEAR(sample, loaded.Channel(1)[1500] * 32767, 0.01);

        ampegdecoder& decoder = anywhere.decoder;
        EXPECT_TRUE(Read(decoder, kAll) == all);
        // Goes back by 1000 from the start of a frame, and from elsewhere to the start of its
        // frame: 9216, 8216, 4608, 3608, 0. Reads of 5000 bytes are longer than a frame and so
        // cross into the next.
        for (int at = int(all.size()) - 10; at >= 0; at -= at % kFrame ? at % kFrame : 1000) {
            ASSERT_EQ(decoder.seek(at), at);
            ASSERT_TRUE(Read(decoder, 5000, true) == all.substr(at, 5000)) << at;
            ASSERT_TRUE(Read(decoder, 5000) == all.substr(at, 5000)) << at;
        }
    }
}

TEST(DecodedBytes, HaveAnEstimatedLength) {
    const auto frames = [](std::initializer_list<int> bitrateIndices) {
        std::string coded;
        for (int index : bitrateIndices) {
            const uint8_t header[] = {0xFF, 0xFB, uint8_t(index << 4), 0};
            coded += std::string(header, header + 4) +
                     std::string(FrameHeader::Parse(header)->FrameBytes() - 4, 0);
        }
        return coded;
    };
    Decoding varying(frames({9, 10, 11, 9, 9, 9, 9, 9}));
    // The average over the frames: (6 * 128 + 160 + 192) / 8 = 140 kbit/s.
    EXPECT_EQ(probeheader(varying.source).value().bitrate, 140000);
    std::string steady = frames({9, 9, 9, 9, 9, 9, 9, 9});
    steady.resize(1000000);
    Decoding million(steady);
    // The length is estimated from size and bitrate: 8,000,000 bits / 128,000 = 62.5 s, times
    // 44100 / 1152 = 2392.6 frames, here 2393. A seek beyond it stops there.
    EXPECT_EQ(million.decoder.seek(INT32_MAX), 2393 * kFrame);
    EXPECT_EQ(Decoding("x" + steady).result, -1);
}

TEST(DecodedBytes, FollowTheControls) {
    const std::string coded = FileBytes(FixturePath("joint.mp3"));
    const auto sampleAfter = [&](int32_t code, std::vector<float> argument, int channel = 0) {
        Decoding floats(coded, true, 0);
        floats.decoder.control(code, argument.empty() ? nullptr : argument.data(), 1);
        // A stereo pair of floats takes eight bytes, so this is pair 1100 of the fifth frame.
        floats.decoder.seek(8 * (4 * 1152 + 1100) + 4 * channel);
        float sample = 0;
        floats.decoder.read(&sample, 4);
        return sample;
    };
    const float left = sampleAfter(ampegdecoder::SetVolume, {}),
                right = sampleAfter(ampegdecoder::SetMatrix, {}, 1);
    // The two samples must be large and different, or the comparisons below would prove nothing.
    ASSERT_TRUE(std::abs(left) > 1 && std::abs(left - right) > 1);
    EXPECT_FLOAT_EQ(sampleAfter(ampegdecoder::SetVolume, {0.5}), left / 2);
    // The matrix swaps the channels, so channel 0 must carry what was right before.
    EXPECT_FLOAT_EQ(sampleAfter(ampegdecoder::SetMatrix, {0, 1, 1, 1, 0, 1, 0.5, 0.5, 1}), right);
    EXPECT_FLOAT_EQ(sampleAfter(ampegdecoder::SetEqualizer, std::vector<float>(32, 2)), left * 2);
    EXPECT_FLOAT_EQ(sampleAfter(ampegdecoder::SetLineEqualizer, std::vector<float>(576, 4)), left * 4);
    EXPECT_FLOAT_EQ(sampleAfter(ampegdecoder::SetQuickSeek, {}), left) << "the filters have settled by then";
}

}  // namespace
