#include "host/wav_file.h"

#include <cmath>

#include "streams/file_stream.h"

void WriteWavFile(const RAudioSampleBuffer& sound, const RString& path) {
    const uint32_t channels = sound.ChannelCount(),
                   rate = static_cast<uint32_t>(std::lround(sound.sampleRate));
    const uint64_t size = uint64_t{4} * channels * sound.Length();
    constexpr uint32_t kRest = 36;  // of the header, behind the first length
    if (size > INT32_MAX - kRest) throw RException("The sound is too long for a WAV file.");

    RReplacingFileStream file(path);
    const auto number = [&](uint32_t value, int bytes) { file.Write(&value, bytes); };
    file.Write("RIFF", 4);
    number(static_cast<uint32_t>(size) + kRest, 4);
    file.Write("WAVEfmt ", 8);
    number(16, 4);
    number(3, 2);  // float samples
    number(channels, 2);
    number(rate, 4);
    number(rate * channels * 4, 4);
    number(channels * 4, 2);
    number(32, 2);
    file.Write("data", 4);
    number(static_cast<uint32_t>(size), 4);

    std::vector<float> frames;
    for (int start = 0; start < sound.Length(); start += 65536) {
        frames.clear();
        for (int i = start; i < std::min(start + 65536, sound.Length()); i++)
            for (uint32_t c = 0; c < channels; c++) frames.push_back(sound.Channel(c)[i]);
        file.Write(frames.data(), static_cast<int>(frames.size() * sizeof(float)));
    }
    file.Commit();
}
