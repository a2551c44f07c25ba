/*
 * Checks the MPEG audio code both as a whole and in parts. Whole files go through ReadMPEG by way
 * of Decode, and their sound is measured against samples stored from another decoder. The splitter
 * of system streams, the frame decoder with its output options and the synthesis filter are also
 * driven directly. Containers are built in memory around real or dummy audio, so that a test knows
 * which bytes are payload and can compare the result with that of the bare audio.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "audiofile/mpeg/binfile_views.h"
#include "audiofile/mpeg/frame_decoder.h"
#include "audiofile/mpeg/system_splitter.h"
#include "audiofile/readers.h"
#include "fixtures.h"

namespace {

constexpr int kStride = 13;  // between the samples of a reference

std::vector<int16_t> Reference(const std::string& name) {
    const std::string bytes = FileBytes(FixturePath(name + ".ref"));
    std::vector<int16_t> samples(bytes.size() / 2);
    std::memcpy(samples.data(), bytes.data(), bytes.size());
    return samples;
}

TEST(Mpeg, SoundsLikeAnotherDecoder) {
    struct Case {
        const char* file;
        double rate;
        int channels;
    };
    const Case cases[] = {
        // Layers I and II: joint stereo, all allocation tables.
        {"joint.mp1", 44100, 2},
        {"half.mp1", 22050, 1},
        {"wide.mp2", 44100, 2},
        {"narrow.mp2", 44100, 2},
        {"half.mp2", 24000, 1},
        // Layer III from an encoder: short blocks, bits from earlier frames, variable bitrate, checksums.
        {"joint.mp3", 44100, 2},
        {"variable.mp3", 44100, 2},
        {"half.mp3", 24000, 2},
        {"low.mp3", 11025, 1},
        // Frames of random contents, for what encoders avoid: repeated scale factors around short blocks,
        // mixed blocks, intensity stereo.
        {"scfsi.mp3", 44100, 2},
        {"mixed.mp3", 44100, 2},
        {"msint.mp3", 44100, 2},
        {"lsfmixed.mp3", 22050, 2},
        {"lsfint.mp3", 22050, 2},
    };
    for (const Case& c : cases) {
        const auto buffer = Decode(ReadMPEG, FileBytes(FixturePath(c.file)));
        EXPECT_EQ(buffer.sampleRate, c.rate) << c.file;
        ASSERT_EQ(buffer.ChannelCount(), c.channels) << c.file;
        const auto reference = Reference(c.file);
        // Must hold before the loop starts: the last pick lies at (size - 1) * kStride in the
        // interleaved order, and a shorter buffer would be read past its end.
        ASSERT_GE(buffer.Length() * c.channels, int(reference.size() - 1) * kStride) << c.file;
        double signal = 0, error = 0;
        for (size_t i = 0; i < reference.size(); ++i) {
            // The position in the interleaved stream. In stereo, i = 3 gives 39, which is channel
            // 1, frame 19; in mono it is frame 39. As the stride is odd, stereo picks alternate
            // between the channels.
            const int at = static_cast<int>(i) * kStride;
            const double expected = reference[i] / 32768.0;
            // This decoder's samples have the other sign.
            const double difference = -buffer.Channel(at % c.channels)[at / c.channels] - expected;
            signal += expected * expected;
            error += difference * difference;
        }
        // Signal to noise over the whole file: above 58 dB the error has less than about 1/630000
        // of the signal's power.
        EXPECT_GT(10 * std::log10(signal / error), 58) << c.file;
    }
}

std::string BigEndian(uint32_t value, int bytes) {
    std::string text;
    for (int i = bytes - 1; i >= 0; --i) text += static_cast<char>(value >> (8 * i));
    return text;
}

/// The stream in packets among those of another one.
std::string SystemStream(const std::string& audio, int listedStream) {
    const std::string pack = BigEndian(0x1BA, 4) + std::string(8, 'p');
    // The length 12 covers 6 filler bytes and two entries of 3 bytes, one for stream 0xE0 and one
    // for listedStream. It has to change along with them.
    std::string stream = pack + BigEndian(0x1BB, 4) + BigEndian(12, 2) + std::string(6, 'h') + "\xE0..";
    stream += static_cast<char>(listedStream) + std::string("..");
    for (size_t i = 0; i < audio.size(); i += 1000) {
        const std::string part = audio.substr(i, 1000);
        // Stuffing, a buffer size and a time stamp come before the payload.
        const std::string header = i % 2000 ? "\x0F" : "\xFF\xFF\x40.\x21....";
        stream += pack + BigEndian(0x1E0, 4) + BigEndian(5, 2) + "video" + "junk";
        // The packet length counts the header too: 9 + 1000 bytes for the first, third and fifth
        // piece, 1 + 1000 for those between, less for a short last one.
        stream += BigEndian(0x1C0, 4) + BigEndian(header.size() + part.size(), 2) + header + part;
    }
    // The audio behind the end code must stay unread; decoding it as well would make the result
    // longer than the plain one.
    return stream + BigEndian(0x1B9, 4) + audio;
}

TEST(Mpeg, FindsItsStreamInOtherFiles) {
    const std::string audio = FileBytes(FixturePath("narrow.mp2"));
    const auto plain = Decode(ReadMPEG, audio);
    // The tag gives its size in groups of 7 bits, 1 * 128 + 2 = 130, and its 0xFF bytes resemble
    // the start of a frame. The RIFF file has a chunk of 3 bytes without a padding byte, so its
    // data chunk starts at the odd offset 23.
    const std::pair<const char*, std::string> files[] = {
        {"tag", "ID3\4." + std::string("\0\0\0\1\2", 5) + std::string(130, '\xFF') + audio},
        {"junk", std::string(100, 'x') + "\xFF\xFF" + std::string(100, 'x') + audio},
        {"INFO block", "INFO" + BigEndian(3, 4) + "abc" + audio},
        {"RIFF",
         "RIFF....WAVEodd \3" + std::string(3, 0) + "abc" + "data" + std::string("\x50\x07\0\0", 4) + audio},
        {"system stream", SystemStream(audio, 0xC0)},
    };
    for (const auto& [name, bytes] : files) {
        const auto buffer = Decode(ReadMPEG, bytes);
        ASSERT_EQ(buffer.Length(), plain.Length()) << name;
        EXPECT_TRUE(std::equal(plain.Channel(1), plain.Channel(1) + plain.Length(), buffer.Channel(1)))
            << name;
    }
    // The packets still carry stream 0xC0, but the header lists 0xE0 and 0xE1, and here that list
    // decides.
    EXPECT_EQ(Refusal(ReadMPEG, SystemStream(audio, 0xE1)),
              "Invalid file contents. MPEG stream header error.");
}

TEST(Mpeg, SplitsAStreamThatIsUnlistedOrCutOff) {
    const std::string audio = std::string(1000, 'a') + std::string(1000, 'b');
    std::string bytes = SystemStream(audio, 0xE1);
    // Keeps ten bytes of the second audio payload, although its packet still announces 1001 bytes.
    bytes.resize(bytes.find("bbbb") + 10);
    RMemoryStream memory(bytes.data(), int(bytes.size()));
    mp3dec::binfileRStream file(memory);
    mp3dec::mpegsplitstream splitter;
    ASSERT_EQ(splitter.open(file, 0xC0, false), 0);
    char read[100];
    // A null target skips bytes. That leaves one 'a' in the first packet: peek stops there and
    // returns 1 instead of 4, while read goes on into the next packet and returns 11 bytes.
    EXPECT_EQ(splitter.read(nullptr, 999), 999);
    EXPECT_EQ(splitter.peek(read, 4), 1);
    EXPECT_FALSE(splitter.control(mp3dec::binfile::ReadEnd));
    EXPECT_EQ(std::string(read, splitter.read(read, 100)), "abbbbbbbbbb");
    EXPECT_TRUE(splitter.control(mp3dec::binfile::ReadEnd));
}

TEST(Mpeg, PassesOverWhatIsNoFrameOfTheStream) {
    const std::string audio = FileBytes(FixturePath("narrow.mp2")),
                      other = FileBytes(FixturePath("joint.mp3"));
    // The size of the first frame is used for three, so the cut falls between frames only if these
    // are equally long.
    const int frame =
        mp3dec::FrameHeader::Parse(reinterpret_cast<const uint8_t*>(audio.data()))->FrameBytes();
    const std::string torn =
        audio.substr(0, 3 * frame) + "TAG\xFF" + other.substr(0, 500) + audio.substr(3 * frame);
    EXPECT_EQ(Decode(ReadMPEG, torn).Length(), Decode(ReadMPEG, audio).Length());
}

// Collects frames until decodeframe returns 0; stereo samples come out interleaved. The decoder
// gets a view of the file's bytes, so the string has to outlive it.
std::vector<float> Decoded(const std::string& name, const mp3dec::OutputOptions& options) {
    const std::string file = FileBytes(FixturePath(name));
    const auto decoder = std::make_unique<mp3dec::FrameDecoder>(
        std::span(reinterpret_cast<const uint8_t*>(file.data()), file.size()), options);
    std::vector<float> samples;
    float frame[mp3dec::FrameDecoder::kLongestFrame];
    while (const int count = decoder->decodeframe(frame)) samples.insert(samples.end(), frame, frame + count);
    return samples;
}

TEST(Mpeg, MixesAndWeighsItsOutput) {
    const auto plain = Decoded("msint.mp3", {});
    struct Case {
        const char* name;
        mp3dec::OutputOptions options;
        float ll, lr, rl, rr;  // the new left and right from the plain ones
    };
    std::array<float, 32> half;
    half.fill(0.5f);
    mp3dec::LineGains quarter;
    quarter.fill(0.25f);
    const Case cases[] = {
        {"mix on both sides", {.channels = -2}, 0.5f, 0.5f, 0.5f, 0.5f},
        {"exchanged", {.matrix = {0, 1, 1, 1, 0, 1, 0.5f, 0.5f, 1}}, 0, 1, 1, 0},
        {"volume", {.volume = 0.5f}, 0.5f, 0, 0, 0.5f},
        {"equalizer", {.equalizer = half}, 0.5f, 0, 0, 0.5f},
        {"line equalizer", {.lineEqualizer = quarter}, 0.25f, 0, 0, 0.25f},
        {"both equalizers", {.equalizer = half, .lineEqualizer = quarter}, 0.125f, 0, 0, 0.125f},
    };
    for (const Case& c : cases) {
        const auto samples = Decoded("msint.mp3", c.options);
        ASSERT_EQ(samples.size(), plain.size()) << c.name;
        // Each step is one left and right pair. For the two equalizers together the factors
        // multiply: 0.5 * 0.25 = 0.125.
        for (size_t i = 0; i < samples.size(); i += 2) {
            ASSERT_NEAR(samples[i], plain[i] * c.ll + plain[i + 1] * c.lr, 0.02) << c.name;
            ASSERT_NEAR(samples[i + 1], plain[i] * c.rl + plain[i + 1] * c.rr, 0.02) << c.name;
        }
    }
}

TEST(Mpeg, HalvesTheRate) {
    // The lowest subband alone is a constant at any rate.
    for (int subbands : {32, 16, 8}) {
        mp3dec::Synthesis synthesis;
        const float constant[32] = {1};
        float out[32];
        // The filter's window spans 16 slots, so the first outputs are still building up. After 20
        // slots the last one, which is checked, has settled.
        for (int slot = 0; slot < 20; ++slot) synthesis.synthesize(constant, subbands, out);
        for (int i = 0; i < subbands; ++i) EXPECT_NEAR(out[i], -32768, 0.01) << subbands;
    }
    const auto plain = Decoded("joint.mp1", {}), quarter = Decoded("joint.mp1", {.downsample = 5});
    EXPECT_EQ(quarter.size() * 4, plain.size());
}

}  // namespace
