/*
 * Reads the rest of a stream into memory, finds where the MPEG audio begins, decodes it to 16-bit
 * samples and hands them to the sample converter. The first four bytes decide which container is
 * unwrapped: a system stream, a RIFF file, an INFO block, an ID3 tag or nothing but the bare
 * stream. Except for a system stream, whose packets are joined in a vector, the audio is a view
 * into the loaded bytes. Those bytes must therefore outlive the decoder. Damaged input ends in an
 * exception.
 */
#include <iterator>
#include <memory>

#include "audiofile/byte_order.h"
#include "audiofile/mpeg/binfile_views.h"
#include "audiofile/mpeg/frame_decoder.h"
#include "audiofile/mpeg/system_splitter.h"
#include "audiofile/readers.h"
#include "streams/memory_stream.h"

namespace {

using Bytes = std::span<const uint8_t>;

constexpr int kFirstAudioStream = 0xC0;
constexpr int kMostJunk = 1024;

// A count beyond the end gives an empty view, so lengths taken from a damaged file cannot lead
// outside the data.
Bytes Skip(Bytes data, size_t count) {
    return data.subspan(std::min(count, data.size()));
}

// Fewer than four bytes count as 0, which matches none of the signatures compared here.
uint32_t Word(Bytes data) {
    return data.size() < 4 ? 0 : BigEndian(data.data(), 4);
}

/// The data chunk of a RIFF file.
Bytes FindDataChunk(Bytes data) {
    constexpr const char* damaged = "Invalid MPEG header in WAVe file.";
    // The first 12 bytes are "RIFF", the file's length and the form type. A round either returns
    // or drops the chunk's 8-byte head and its body, so a file without a data chunk runs dry and
    // throws.
    for (data = Skip(data, 12);;) {
        if (data.size() < 4) ThrowInvalidContents(damaged);
        const uint32_t length = data.size() < 8 ? 0 : LittleEndian(data.data() + 4, 4);
        const bool found = Word(data) == 0x64617461;  // "data"
        if (length > INT32_MAX) ThrowInvalidContents(damaged);
        data = Skip(data, 8);
        // A length that reaches past the end is cut to the bytes present, so a truncated file
        // still plays.
        if (found) return data.first(std::min<size_t>(length, data.size()));
        data = Skip(data, length);
    }
}

/// A bare stream may begin with a little junk.
Bytes FindFirstFrame(Bytes data) {
    // A valid header at the very start wins. Otherwise the search moves on byte by byte and looks
    // only for the sync pattern, 0xFF followed by 0xF0 to 0xFE. With three bytes of junk the view
    // starts at byte 3. When nothing turns up, the header check in ReadMPEG has the last word.
    if (data.size() >= 4 && mp3dec::FrameHeader::Parse(data.data())) return data;
    Bytes rest = data;
    for (int skipped = 0; skipped < kMostJunk && rest.size() >= 2; ++skipped, rest = Skip(rest, 1))
        if (rest[0] == 0xFF && rest[1] >= 0xF0 && rest[1] != 0xFF) break;
    return rest;
}

/// The first audio stream of a system stream.
std::vector<uint8_t> Split(Bytes data) {
    RMemoryStream memory(data.data(), static_cast<int>(data.size()));
    mp3dec::binfileRStream file(memory);
    mp3dec::mpegsplitstream splitter;
    if (splitter.open(file, kFirstAudioStream) < 0) ThrowInvalidContents("MPEG stream header error.");
    // The payload cannot be longer than the packets around it, so one read into a buffer of the
    // input's size gets it whole. The buffer then shrinks to what was read.
    std::vector<uint8_t> audio(data.size());
    audio.resize(splitter.read(audio.data(), static_cast<int32_t>(audio.size())));
    return audio;
}

/// The part of a file that holds the audio stream. `split` keeps what had to be put together.
Bytes FindAudio(Bytes data, std::vector<uint8_t>& split) {
    const uint32_t word = Word(data);
    // The returned view points into `split`, which is why the caller has to provide it.
    if (word == 0x000001BA) return split = Split(data);
    if (word == 0x52494646) return FindDataChunk(data);  // "RIFF"
    if (word == 0x494E464F) {                            // "INFO"
        const uint32_t length = Word(Skip(data, 4));
        if (length > INT32_MAX) ThrowInvalidContents("Invalid MPEG header in WAVe file.");
        return Skip(data, size_t{8} + length);
    }
    if (word >> 8 == 0x494433 && data.size() >= 10) {  // "ID3"
        size_t length = 0;
        // An ID3 tag stores its length as four groups of 7 bits: the bytes 0, 0, 2, 1 mean 2 * 128
        // + 1 = 257. With the tag's own 10 bytes, 267 are skipped.
        for (int i = 6; i < 10; ++i) length = (length << 7) + data[i];
        return Skip(data, 10 + length);
    }
    return FindFirstFrame(data);
}

}  // namespace

void ReadMPEG(RAudioSampleBuffer& buffer, RStream& stream) {
    const auto file =
        ReadBlock(stream, stream.GetSize() - stream.GetPosition(), "Could not load MPEG stream.");
    // Declared ahead of the view and the decoder, so that it is destroyed after them.
    std::vector<uint8_t> split;
    const Bytes audio = FindAudio(file, split);
    if (audio.size() < 4 || !mp3dec::FrameHeader::Parse(audio.data()))
        ThrowInvalidContents("Error initializing MPEG decoder.");

    const auto decoder = std::make_unique<mp3dec::FrameDecoder>(audio);
    std::vector<int16_t> samples;
    float frame[mp3dec::FrameDecoder::kLongestFrame];
    while (const int count = decoder->decodeframe(frame)) {
        // Keeps the byte count within 32 bits. That is room for 1073741823 samples, over three
        // hours of stereo at 44100 Hz.
        if ((samples.size() + count) * sizeof(int16_t) > INT32_MAX)
            ThrowInvalidContents("The MPEG stream is too long.");
        std::transform(frame, frame + count, std::back_inserter(samples), mp3dec::ToInteger);
    }
    if (samples.empty()) ThrowInvalidContents("Error decompressing MPEG stream.");

    buffer.bits = 16;
    buffer.sampleRate = decoder->SampleRate();
    RSampleConverter::ConvertBlock(buffer, reinterpret_cast<const uint8_t*>(samples.data()),
                                   static_cast<int64_t>(samples.size() * sizeof(int16_t)), 16,
                                   decoder->Channels(), false);
}
