/*
 * Picks a reader by the file's extension, or tries one after the other, and hands over the result
 * only when it is complete. Every attempt opens the file anew and fills a fresh buffer, so a
 * failed one leaves nothing behind for the next.
 */
#include "audiofile/audio_loader.h"

#include "audiofile/readers.h"
#include "core/path.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "platform/file.h"
#include "streams/file_stream.h"

namespace {

using Reader = void (*)(RAudioSampleBuffer&, RStream&);

/// In the order in which unknown files are tried.
struct Format {
    const char* extension;
    Reader read;
};
// Probing takes the first reader that does not throw, so the order decides when several would
// accept a file.
constexpr Format kFormats[] = {
    {"wav", ReadWAV}, {"aif", ReadAIFF}, {"raf", ReadRAF}, {"flac", ReadFLAC}, {"mp3", ReadMPEG},
};

RAudioSampleBuffer Load(Reader read, const RString& path) {
    RStdFileStream file(path, RStdFileStream::Mode::Read);
    RAudioSampleBuffer buffer;
    read(buffer, file);
    return buffer;
}

[[noreturn]] void ThrowUnknownFormat(const RString& path) {
    throw RException(RStringFormat(RTranslate("Unknown audio format {0}.")) << path);
}

RAudioSampleBuffer Probe(const RString& path) {
    for (const Format& format : kFormats) {
        try {
            // Only RException means that the next format gets its turn; other exceptions end the
            // probing.
            return Load(format.read, path);
        } catch (const RException&) {
            // Not this format.
        }
    }
    ThrowUnknownFormat(path);
}

RAudioSampleBuffer LoadByExtension(const RString& path) {
    // A known extension settles the reader: if that one throws, the others are not tried.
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
    // Paths also come with the presets of strangers.
    const std::string name = path.ToUTF8();
    if (platform::GetFileKind(name) == platform::FileKind::File && !platform::IsRegularFile(name))
        ThrowUnknownFormat(path);
    // Loading into a local keeps the caller's buffer untouched by exceptions.
    RAudioSampleBuffer loaded = LoadByExtension(path);
    if (loaded.Length() < 1) throw RException("Empty audio file.");
    buffer = std::move(loaded);
}
