/*
 * Runs the host program as a separate process and judges it by its printed answer, its exit code
 * and the file it writes. RunHost puts the command line together for both tests. The files they
 * need lie in one temporary folder, which also serves as the program's data folder.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cmath>
#include <fstream>

#include "audiofile/audio_loader.h"
#include "host/wav_file.h"
#include "temp_folder.h"

namespace {

const TempFolder folder;

/// What the program says, on whichever way, and its exit code.
std::pair<std::string, int> RunHost(const std::string& arguments) {
    // The empty DISPLAY makes sure that no window can open, which the case with --editor relies
    // on. Both output streams are joined, so an answer is found whichever one carries it. The
    // arguments go through a shell and need quotes around spaces.
    FILE* pipe = popen(
        ("DISPLAY= XDG_DATA_HOME=" + folder.Path() + " " TEST_HOST " " + arguments + " 2>&1").c_str(), "r");
    std::string text;
    // The character is kept as an int, since a char could not tell EOF from a byte of 255.
    for (int c; (c = std::fgetc(pipe)) != EOF;) text += static_cast<char>(c);
    const int status = pclose(pipe);
    // A program that was ended by a signal gives -1, which no case expects, so a crash cannot pass
    // for a refusal.
    return {text, WIFEXITED(status) ? WEXITSTATUS(status) : -1};
}

}  // namespace

TEST(HostProgram, AnswersInClearSentences) {
    std::ofstream(folder / "text.wav") << "no sound";
    const std::string state = folder / "state";
    // The order counts: the second case saves the state that the next two load.
    const struct {
        std::string arguments;
        int code;
        const char* answer;
    } cases[] = {
        {"--help", 0, "usage: ./dev run"},
        {"--set 'Filter 1 - Frequency=300 Hz' --save " + state, 0, "Frequency = 300 Hz"},
        {"--load " + state + " --list", 0, "Filter 1 - Frequency = 300 Hz"},
        {"--vst2 --load " + state + " --set Clipping=1 --list", 0, "Clipping = On"},
        {"", 0, "Listen to it"},
        {"--set Frequency=3", 1, "fits"},
        {"--set Nothing=3", 1, "There is no parameter \"Nothing\"."},
        {"--set Clipping=yes", 1, "\"yes\" is no value of Clipping."},
        {"--set 'Filter 1 - Type=12'", 1, "\"12\" is no value of Filter 1 - Type."},
        {"--set 'Synchronization - Length=1/4'", 1, "is no value"},
        {"--set 'Equalizer band 1 - Q 1=5' --list", 0, "Q 1 = 5"},
        {"--set Bypass=1 --list", 0, "Bypass = 1"},
        {"--vst2 --set Clipping=on", 1, "a number from 0 to 1"},
        {"--load " + folder / "text.wav", 1, "holds no state"},
        {folder / "text.wav", 1, "cannot be read"},
        {folder / "missing.wav", 1, "There is no file"},
        {"--editor", 1, "There is no display"},
        {"--loud", 1, "There is no option --loud"},
        {"--notes H9", 1, "is no note"},
    };
    for (const auto& [arguments, code, answer] : cases) {
        const auto [text, result] = RunHost(arguments);
        EXPECT_EQ(result, code) << arguments << "\n" << text;
        // It is enough that the answer occurs somewhere in the output.
        EXPECT_NE(text.find(answer), std::string::npos) << arguments << "\n" << text;
    }
}

TEST(HostProgram, WritesTheResultInTimeBesideTheSong) {
    RAudioSampleBuffer song, result;
    song.Resize(1, 3000);
    song.sampleRate = 44100;
    // The peaks of 1.5 lie beyond full scale, so the comparison below also fails if anything on
    // the way clips.
    for (int i = 0; i < song.Length(); i++) song.Channel(0)[i] = std::sin(0.05f * i) * 1.5f;
    WriteWavFile(song, RString::FromUTF8(folder / "song.wav"));
    // With 0% wet the song should come back as it was, and a result that is shifted in time shows
    // up as a difference.
    const auto [text, code] = RunHost("--set Dry/wet=0% --notes 'A3 C4' " + folder / "song.wav");
    EXPECT_EQ(code, 0) << text;
    LoadAudioFile(result, RString::FromUTF8(folder / "song-filtered.wav"));
    ASSERT_EQ(result.ChannelCount(), 1);
    ASSERT_EQ(result.Length(), song.Length());
    EXPECT_EQ(result.sampleRate, 44100);
    // The first 1000 samples are left out of the comparison.
    for (int i = 1000; i < song.Length(); i++)
        ASSERT_NEAR(result.Channel(0)[i], song.Channel(0)[i], 1e-4) << i;
}
