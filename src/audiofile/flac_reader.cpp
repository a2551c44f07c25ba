/*
 * Decodes a FLAC stream through libFLAC, which pulls bytes from the stream and pushes decoded
 * frames through callbacks. They all share one Load object: the stream information sets its
 * format, and each frame is checked against that and appended to its channels. Exceptions are
 * parked there until the decoder is gone, then thrown again. The sample buffer is filled only
 * after everything has succeeded.
 */
#include <FLAC/stream_decoder.h>

#include <exception>
#include <memory>

#include "audiofile/readers.h"

namespace {

constexpr int kLowestRate = 11000, kHighestRate = 10000000;
// The limit is 536870911 values, so a stereo stream may have 268435455 per channel.
constexpr uint64_t kMostSamples = INT32_MAX / sizeof(float);  // of all channels; silence packs into nothing

/// What the callbacks of one load share. They run inside the decoder's C code, which no exception may cross.
struct Load {
    RStream& stream;
    std::vector<std::vector<float>> channels{};
    uint32_t sampleRate = 0, bits = 0;
    uint64_t totalSamples = 0;
    std::exception_ptr failure{};

    // Runs a callback's body and turns an exception into `failed`, the status that the decoder
    // understands. The exception itself waits in `failure` for ReadFLAC.
    template <class Result, class Body>
    static Result Guard(void* self, Result failed, Body body) {
        Load& load = *static_cast<Load*>(self);
        try {
            return body(load);
        } catch (...) {
            load.failure = std::current_exception();
            return failed;
        }
    }
};

FLAC__StreamDecoderReadStatus Read(const FLAC__StreamDecoder*, FLAC__byte* bytes, size_t* count, void* load) {
    return Load::Guard(load, FLAC__STREAM_DECODER_READ_STATUS_ABORT, [&](Load& l) {
        *count = l.stream.Read(bytes, static_cast<int>(std::min<size_t>(*count, INT32_MAX)));
        // A read of 0 bytes is what tells the decoder that the stream has ended.
        return *count ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                      : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
    });
}

FLAC__StreamDecoderSeekStatus Seek(const FLAC__StreamDecoder*, FLAC__uint64 offset, void* load) {
    return Load::Guard(load, FLAC__STREAM_DECODER_SEEK_STATUS_ERROR, [&](Load& l) {
        l.stream.Seek(static_cast<int64_t>(offset));
        return FLAC__STREAM_DECODER_SEEK_STATUS_OK;
    });
}

FLAC__StreamDecoderTellStatus Tell(const FLAC__StreamDecoder*, FLAC__uint64* offset, void* load) {
    return Load::Guard(load, FLAC__STREAM_DECODER_TELL_STATUS_ERROR, [&](Load& l) {
        *offset = l.stream.GetPosition();
        return FLAC__STREAM_DECODER_TELL_STATUS_OK;
    });
}

FLAC__StreamDecoderLengthStatus Length(const FLAC__StreamDecoder*, FLAC__uint64* length, void* load) {
    return Load::Guard(load, FLAC__STREAM_DECODER_LENGTH_STATUS_ERROR, [&](Load& l) {
        *length = l.stream.GetSize();
        return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
    });
}

FLAC__bool IsEnd(const FLAC__StreamDecoder*, void* load) {
    // A failing query counts as the end, so that the decoder does not go on reading.
    return Load::Guard(load, true, [](Load& l) { return l.stream.IsEnd(); });
}

void ReadInformation(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* block, void* load) {
    Load& l = *static_cast<Load*>(load);
    // The first stream information counts; a later one must not change the channels or bits while
    // samples are being collected.
    if (block->type != FLAC__METADATA_TYPE_STREAMINFO || !l.channels.empty()) return;
    l.channels.resize(block->data.stream_info.channels);
    l.sampleRate = block->data.stream_info.sample_rate;
    l.bits = block->data.stream_info.bits_per_sample;
    l.totalSamples = block->data.stream_info.total_samples;
}

FLAC__StreamDecoderWriteStatus Write(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                     const FLAC__int32* const samples[], void* load) {
    return Load::Guard(load, FLAC__STREAM_DECODER_WRITE_STATUS_ABORT, [&](Load& l) {
        // Frames that come before the stream information find no channels and stop the decoding.
        const auto& header = frame->header;
        // A frame may claim other channels than the stream, and then lacks the samples of the missing ones.
        if (l.channels.empty() || header.channels != l.channels.size() || header.bits_per_sample != l.bits ||
            (l.channels[0].size() + header.blocksize) * header.channels > kMostSamples)
            return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
        for (uint32_t c = 0; c < header.channels; ++c)
            for (uint32_t i = 0; i < header.blocksize; ++i) {
                // Shifting the sample to the top of 32 bits makes one factor, about 2^-31, fit
                // every depth. With 16 bits, 16384 becomes 1073741824 and then 0.5. The shift is
                // done unsigned and the sign comes back with the cast.
                const uint32_t whole = static_cast<uint32_t>(samples[c][i]) << (32 - l.bits);
                l.channels[c].push_back(static_cast<float>(static_cast<int32_t>(whole)) * 4.6566134e-10f);
            }
        return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
    });
}

// The decoder reports damaged data here and looks for the next frame by itself, so an error alone
// does not fail the load.
void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

}  // namespace

void ReadFLAC(RAudioSampleBuffer& buffer, RStream& stream) {
    Load load{stream};
    bool decoded;
    {
        // The scope deletes the decoder before an exception is thrown again or the samples are
        // copied.
        const std::unique_ptr<FLAC__StreamDecoder, void (*)(FLAC__StreamDecoder*)> decoder(
            FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
        if (!decoder) throw RException("Error allocating flac decoder.");
        if (FLAC__stream_decoder_init_stream(decoder.get(), Read, Seek, Tell, Length, IsEnd, Write,
                                             ReadInformation, IgnoreError,
                                             &load) != FLAC__STREAM_DECODER_INIT_STATUS_OK)
            throw RException("Error initializing flac decoder.");
        decoded = FLAC__stream_decoder_process_until_end_of_stream(decoder.get());
    }
    // Goes first because a failure in a callback also stops the decoder, and the general message
    // below would hide its cause.
    if (load.failure) std::rethrow_exception(load.failure);
    const int channels = static_cast<int>(load.channels.size());
    // A total of 0 means that the length is unknown in FLAC, and such streams are refused.
    if (!decoded || load.bits < 8 || load.totalSamples < 1 || load.sampleRate < kLowestRate ||
        load.sampleRate > kHighestRate || channels < 1)
        throw RException("Could not load flac file.");

    buffer.sampleRate = load.sampleRate;
    buffer.bits = static_cast<int>(load.bits);
    // The length is that of the decoded samples, not the announced total. One channel stands for
    // all, as Write gives each the same number per frame.
    buffer.Resize(channels, static_cast<int>(load.channels[0].size()));
    for (int c = 0; c < channels; ++c)
        std::copy(load.channels[c].begin(), load.channels[c].end(), buffer.Channel(c));
}
