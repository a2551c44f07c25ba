/*
 * Saves a sample buffer as a float WAV file and loads songs back into one. Writing goes front to
 * back, so the sizes are worked out before the first byte. Reading takes the whole file into
 * memory, where a longer-form header can be patched for ReadWAV; other files go to LoadAudioFile
 * by path.
 */
#include "host/wav_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "audiofile/audio_loader.h"
#include "audiofile/readers.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"

void WriteWavFile(const RAudioSampleBuffer& sound, const RString& path) {
    const uint32_t channels = sound.ChannelCount(),
                   rate = static_cast<uint32_t>(std::lround(sound.sampleRate));
    const uint64_t size = uint64_t{4} * channels * sound.Length();
    // "WAVE", "fmt " with its length and 18 bytes, "data" with its length: 4 + 8 + 18 + 8 = 38.
    constexpr uint32_t kRest = 38;  // of the header, behind the first length
    if (size > INT32_MAX - kRest) throw RException("The sound is too long for a WAV file.");

    RReplacingFileStream file(path);
    // Writes the low bytes first, as WAV wants, which relies on a little-endian machine.
    const auto number = [&](uint32_t value, int bytes) { file.Write(&value, bytes); };
    file.Write("RIFF", 4);
    number(static_cast<uint32_t>(size) + kRest, 4);
    file.Write("WAVEfmt ", 8);
    number(18, 4);
    number(3, 2);  // float samples
    number(channels, 2);
    number(rate, 4);
    number(rate * channels * 4, 4);
    number(channels * 4, 2);
    number(32, 2);
    number(0, 2);
    file.Write("data", 4);
    number(static_cast<uint32_t>(size), 4);

    // Interleaves in blocks of 65536 frames, so memory stays bounded; stereo needs 512 KiB.
    std::vector<float> frames;
    for (int start = 0; start < sound.Length(); start += 65536) {
        frames.clear();
        for (int i = start; i < std::min(start + 65536, sound.Length()); i++)
            for (uint32_t c = 0; c < channels; c++) frames.push_back(sound.Channel(c)[i]);
        file.Write(frames.data(), static_cast<int>(frames.size() * sizeof(float)));
    }
    file.Commit();
}

void ReadSong(RAudioSampleBuffer& sound, const RString& path) {
    RMemoryStream file;
    RStdFileStream(path, RStdFileStream::Mode::Read).CopyTo(file);
    std::vector<uint8_t> bytes(file.GetData(), file.GetData() + file.GetSize());
    // The longer form says "see below" where the kind of samples stands, and names it later.
    constexpr size_t kKind = 20, kKindBelow = 44;
    // The size test must come first, as it guards the fixed offsets.
    const bool isLonger = bytes.size() > kKindBelow + 2 && std::memcmp(&bytes[8], "WAVEfmt ", 8) == 0 &&
                          bytes[kKind] == 0xFE && bytes[kKind + 1] == 0xFF;
    if (!isLonger) return LoadAudioFile(sound, path);
    // For example, FE FF becomes 03 00 for float samples.
    std::copy_n(&bytes[kKindBelow], 2, &bytes[kKind]);
    RMemoryStream plain(bytes.data(), static_cast<int>(bytes.size()));
    ReadWAV(sound, plain);
}
