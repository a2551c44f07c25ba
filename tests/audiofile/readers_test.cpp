/*
 * Runs the readers for WAV, AIFF, RAF, FLAC and MPEG audio on intact, altered and damaged files.
 * Intact fixtures go through LoadAudioFile and are compared with a computed sine. Altered ones are
 * made in memory by cutting a fixture or overwriting bytes at fixed offsets, then passed to one
 * reader by Decode or Refusal. These offsets need a WAV fixture with its format chunk at byte 12
 * and its data chunk at byte 36.
 */
#include "audiofile/readers.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <numbers>

#include "audiofile/audio_loader.h"
#include "fixtures.h"

namespace {

TEST(AudioFiles, LoadWhatOtherProgramsWrite) {
    struct Case {
        const char* file;
        int channels, bits;
        // Follows the step size of the depth: 16-bit samples move by 1/32768, about 3e-5, so 5e-5
        // allows little more than one step.
        double tolerance;
    };
    // A sine of half the full scale, 100 frames long; a second channel has minus half of it.
    const Case cases[] = {
        {"sine8.wav", 1, 8, 0.016},   {"sine16.wav", 2, 16, 5e-5},  {"sine24.wav", 2, 24, 1e-6},
        {"sine32.wav", 1, 32, 1e-6},  {"float.wav", 2, 32, 1e-6},   {"sine8.aiff", 1, 8, 0.005},
        {"sine16.aif", 2, 16, 5e-5},  {"sine24.aiff", 2, 24, 1e-6}, {"sine8.flac", 1, 8, 0.005},
        {"sine16.flac", 2, 16, 5e-5}, {"sine24.flac", 2, 24, 1e-6},
    };
    for (const Case& c : cases) {
        RAudioSampleBuffer buffer;
        LoadAudioFile(buffer, RString::FromUTF8(FixturePath(c.file)));
        EXPECT_EQ(std::tuple(buffer.ChannelCount(), buffer.Length(), buffer.sampleRate, buffer.bits),
                  std::tuple(c.channels, 200, 44100.0, c.bits))
            << c.file;
        for (int channel = 0; channel < c.channels; ++channel)
            for (int i = 0; i < 200; ++i)
                ASSERT_NEAR(buffer.Channel(channel)[i],
                            std::sin(2 * std::numbers::pi * i / 100) * (channel ? -0.25 : 0.5), c.tolerance)
                    << c.file << ", " << i;
    }
}

std::string Bytes(std::initializer_list<uint32_t> words) {
    std::string bytes;
    for (uint32_t word : words)
        for (int i = 0; i < 4; ++i) bytes += static_cast<char>(word >> (8 * i));
    return bytes;
}
// The header takes 60 bytes: the marker, 32 bytes of filler and six words, the scale among them as
// the bit pattern of a float.
std::string Raf(uint32_t rate, uint32_t channels, uint32_t length, float scale, const std::string& samples) {
    return "RAF1" + std::string(32, 'x') +
           Bytes({rate, channels, length, std::bit_cast<uint32_t>(scale), 0, 0}) + samples;
}

TEST(AudioFiles, ReadTheFrameworksOwnFormat) {
    // Channels are stored one after the other, so the fourth word begins channel 1: 0x40000000 is
    // half the full scale, times the scale 0.5 gives 0.25. The text behind the samples must be
    // ignored.
    const auto buffer = Decode(
        ReadRAF, Raf(96000, 2, 3, 0.5f, Bytes({0x7FFFFFFF, 0, 0x80000000, 0x40000000, 1, 2}) + "rest"));
    EXPECT_EQ(buffer.sampleRate, 96000);
    ASSERT_EQ(buffer.Length(), 3);
    EXPECT_EQ(buffer.Channel(0)[0], 0.5f);
    EXPECT_EQ(buffer.Channel(0)[2], -0.5f);
    EXPECT_EQ(buffer.Channel(1)[0], 0.25f);
}

TEST(AudioFiles, SkipChunksTheyDoNotKnow) {
    const std::string wav = FileBytes(FixturePath("sine16.wav")), aiff = FileBytes(FixturePath("sine16.aif"));
    const std::string odd = "odd \x05";
    // The chunk states 5 bytes but occupies 6, as RIFF and AIFF pad chunks to an even length. A
    // reader that missed this would look for the next identifier one byte too early.
    EXPECT_EQ(
        Decode(ReadWAV, wav.substr(0, 36) + odd + std::string(3, 0) + "123456" + wav.substr(36)).Length(),
        200);
    EXPECT_EQ(Decode(ReadAIFF,
                     aiff.substr(0, 12) + "odd " + std::string(3, 0) + "\x05" + "123456" + aiff.substr(12))
                  .Length(),
              200);
}

TEST(AudioFiles, SayWhatIsWrong) {
    const std::string wav = FileBytes(FixturePath("sine16.wav")), aiff = FileBytes(FixturePath("sine16.aif")),
                      flac = FileBytes(FixturePath("sine16.flac")), zeros(4, 0);
    // Overwrites as many bytes as it is given, so that everything behind them keeps its offset.
    const auto changed = [](std::string bytes, size_t at, const std::string& to) {
        return bytes.replace(at, to.size(), to);
    };
    struct Case {
        Reader read;
        std::string bytes;
        const char* message;
    };
    // In the WAV file the format tag is at 20, the channel count at 22 and the data length at 40;
    // a cut at 41 leaves one of its four bytes. The RAF case with 8 channels claims 8 * 0x7FFFFFFF
    // * 4 bytes, which does not fit in 32 bits.
    const Case cases[] = {
        {ReadWAV, "RIFF", "No WAVe header found."},
        {ReadWAV, changed(wav, 0, "RIFX"), "The stream is not a RIFF standard file."},
        {ReadWAV, changed(wav, 8, "AVI "), "Note a WAVe file."},
        {ReadWAV, wav.substr(0, 36), "No chunk identifier found."},
        {ReadWAV, wav.substr(0, 30), "No format chunk found."},
        {ReadWAV, changed(wav, 20, "\x55"), "Invalid WAVe file format tag contents."},
        {ReadWAV, changed(wav, 22, "\x09"), "Unsupported WAVe file format."},
        {ReadWAV, wav.substr(0, 12) + wav.substr(36), "Unsupported WAVe file format."},
        {ReadWAV, changed(wav, 36, "DATA").substr(0, 42), "No unknown chunk length found."},
        {ReadWAV, wav.substr(0, 41), "No data chunk length found."},
        {ReadWAV, changed(wav, 40, zeros), "Invalid data chunk length."},
        {ReadWAV, changed(wav, 40, "\xFF\xFF\xFF\x7F"), "Could not load WAV samples."},
        {ReadAIFF, changed(aiff, 8, "AIFC"), "The stream is not an AIFF standard file."},
        {ReadAIFF, aiff.substr(0, aiff.size() - 1), "Could not load AIFF samples."},
        {ReadAIFF, changed(aiff, 16, "\xFF\xFF\xFF\xF8"), "Invalid chunk length."},
        {ReadRAF, "RAF1", "No RAF header found."},
        {ReadRAF, Raf(44100, 0, 1, 1, zeros), "Invalid RAF header."},
        {ReadRAF, Raf(44100, 9, 1, 1, std::string(36, 0)), "Invalid RAF header."},
        {ReadRAF, Raf(44100, 8, 0x7FFFFFFF, 1, zeros), "Could not load samples."},
        {ReadMPEG, "a text that is no sound", "Error initializing MPEG decoder."},
        {ReadMPEG, "RIFF....WAVEfmt \x04" + std::string(7, 0), "Invalid MPEG header in WAVe file."},
        {ReadMPEG, std::string("\0\0\1\xBA", 4) + std::string(50, 0), "MPEG stream header error."},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Refusal(c.read, c.bytes), std::string("Invalid file contents. ") + c.message);
    EXPECT_EQ(Refusal(ReadAIFF, aiff.substr(0, 30)), "Could not read required data from stream.");
    EXPECT_EQ(Refusal(ReadWAV, changed(wav, 34, "\x0C")), "Invalid source bitrate.");
    EXPECT_EQ(Refusal(ReadFLAC, wav), "Could not load flac file.");
    // An unknown length, and a rate below what is accepted.
    EXPECT_EQ(Refusal(ReadFLAC, changed(flac, 21, '\xF0' + zeros)), "Could not load flac file.");
    // The 20-bit rate starts at byte 18, so 44100 = 0x0AC44 becomes 0x010A4, or 4260. The sample
    // count is the low half of byte 21 and the four bytes after it, which the check before this
    // one sets to zero.
    EXPECT_EQ(Refusal(ReadFLAC, changed(flac, 18, "\x01\x0A")), "Could not load flac file.");
}

TEST(AudioFiles, ChooseTheReaderByExtensionOrByTrying) {
    const std::string folder = testing::TempDir() + "readers_test/";
    std::filesystem::create_directories(folder);
    // Returns the message of a failed load, or an empty string. The buffer starts with 7 frames to
    // reveal a failed load that has changed it.
    const auto load = [&](const char* name, const std::string& bytes) -> std::string {
        std::ofstream(folder + name, std::ios::binary) << bytes;
        RAudioSampleBuffer buffer;
        buffer.Resize(1, 7);
        try {
            LoadAudioFile(buffer, RString::FromUTF8(folder + name));
        } catch (const RException& exception) {
            EXPECT_EQ(buffer.Length(), 7);  // untouched
            return exception.GetMessage().ToUTF8();
        }
        EXPECT_EQ(buffer.Length(), 200);
        return "";
    };
    const std::string wav = FileBytes(FixturePath("sine16.wav")),
                      flac = FileBytes(FixturePath("sine16.flac"));
    // Case does not matter in the extension. An unknown or absent one leads to trying the readers,
    // but a known one is final: wrong.wav gets the WAV reader's error although its contents are
    // FLAC.
    EXPECT_EQ(load("Loop.WAV", wav), "");
    EXPECT_EQ(load("take.dat", wav), "");
    EXPECT_EQ(load("take", flac), "");
    EXPECT_EQ(load("wrong.wav", flac), "Invalid file contents. The stream is not a RIFF standard file.");
    EXPECT_EQ(load("wrong.aifc", wav), "Invalid file contents. The stream is not an AIFF standard file.");
    EXPECT_EQ(load("notes.txt", "no sound"), "Unknown audio format " + folder + "notes.txt.");
    // Lowers the data length from 200 * 4 = 800 to 3 bytes. That is less than one frame of 4, so
    // the file is well formed but yields no samples.
    EXPECT_EQ(load("short.wav", std::string(wav).replace(40, 1, "\x03").replace(41, 1, std::string(1, 0))),
              "Empty audio file.");
    std::filesystem::remove_all(folder);
}

TEST(AudioFiles, DamagedOnesDoNoHarm) {
    uint32_t state = 1;
    // Starts from a fixed state so that failures can be repeated. It uses the upper 16 bits, so
    // results stay under 65536, and below must not be 0.
    const auto random = [&](size_t below) { return (state = state * 1664525 + 1013904223) / 65536 % below; };
    for (const auto& entry : std::filesystem::directory_iterator(TEST_DATA)) {
        const std::string whole = FileBytes(entry.path());
        for (int i = 0; i < 40; ++i) {
            std::string damaged = whole;
            if (i % 4 == 0) damaged.resize(random(whole.size()));
            // Flips up to 7 bits, in odd rounds within the first 64 bytes, where the headers are.
            // The check for an empty string keeps random from dividing by zero.
            for (size_t flips = random(8); flips > 0 && !damaged.empty(); --flips)
                damaged[random(std::min<size_t>(damaged.size(), i % 2 ? 64 : 1 << 20))] ^= 1 << random(8);
            // The message is dropped because a refusal is as good as a success here; what fails
            // the test is a crash or an exception of another type.
            for (Reader read : {ReadWAV, ReadAIFF, ReadRAF, ReadFLAC, ReadMPEG}) Refusal(read, damaged);
        }
    }
}

}  // namespace
