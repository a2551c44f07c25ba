#include "audiofile/audio_loader.h"

#include "audiofile/readers.h"
#include "core/path.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "streams/file_stream.h"

namespace {

using Reader = void (*)(RAudioSampleBuffer&, RStream&);

/// In the order in which unknown files are tried.
struct Format {
    const char* extension;
    Reader read;
};
constexpr Format kFormats[] = {
    {"wav", ReadWAV}, {"aif", ReadAIFF}, {"raf", ReadRAF}, {"flac", ReadFLAC}, {"mp3", ReadMPEG},
};

RAudioSampleBuffer Load(Reader read, const RString& path) {
    RStdFileStream file(path, RStdFileStream::Mode::Read);
    RAudioSampleBuffer buffer;
    read(buffer, file);
    return buffer;
}

RAudioSampleBuffer Probe(const RString& path) {
    for (const Format& format : kFormats) {
        try {
            return Load(format.read, path);
        } catch (const RException&) {
            // Not this format.
        }
    }
    throw RException(RStringFormat(RTranslate("Unknown audio format {0}.")) << path);
}

RAudioSampleBuffer LoadByExtension(const RString& path) {
    const RString extension = RPath::GetExtension(path);
    for (const Format& format : kFormats)
        // "aiff" and "aifc" are AIFF files too.
        if (extension.EqualsNoCase(format.extension) ||
            (format.read == ReadAIFF && extension.StartsWithNoCase(format.extension)))
            return Load(format.read, path);
    return Probe(path);
}

}  // namespace

void LoadAudioFile(RAudioSampleBuffer& buffer, const RString& path) {
    RAudioSampleBuffer loaded = LoadByExtension(path);
    if (loaded.Length() < 1) throw RException("Empty audio file.");
    buffer = std::move(loaded);
}
