#include "streams/zlib_stream.h"

#include <zlib.h>

#include <algorithm>
#include <utility>

#include "core/exception.h"
#include "core/translate.h"

namespace {
[[noreturn]] void ThrowInvalid(int code) {
    throw RException(RTranslate("Source compressed stream has invalid content."), code);
}
}  // namespace

void RZLibStream::Release::operator()(z_stream_s* state) const {
    compressing ? deflateEnd(state) : inflateEnd(state);
    delete state;
}

RZLibStream::RZLibStream() : state(nullptr, Release{}) {}

RZLibStream::RZLibStream(RStream& stream, bool compress, int quality) : RZLibStream() {
    Init(stream, compress, quality);
}

RZLibStream::~RZLibStream() = default;

void RZLibStream::Init(RStream& newStream, bool compress, int quality) {
    Close();
    state = {new z_stream{}, Release{compress}};
    const int level = std::clamp((quality - 1) / 10, 0, 9);
    if ((compress ? deflateInit(state.get(), level) : inflateInit(state.get())) != Z_OK) {
        state.reset();
        throw RException(
            RTranslate(compress ? "Could not initialize deflating." : "Could not initialize inflating."),
            257);
    }
    stream = &newStream;
    compressing = compress;
    total = 0;
    complete = endedFull = false;
}

void RZLibStream::Deflate(int flush) {
    do {
        state->next_out = buffer.data();
        state->avail_out = buffer.size();
        deflate(state.get(), flush);
        const int produced = static_cast<int>(buffer.size() - state->avail_out);
        if (produced > 0) stream->Write(buffer.data(), produced);
    } while (state->avail_out == 0);
}

void RZLibStream::Write(const void* data, int count) {
    if (!state || !compressing) return RStream::Write(data, count);
    if (count <= 0) return;
    state->next_in = static_cast<Bytef*>(const_cast<void*>(data));
    state->avail_in = count;
    Deflate(Z_NO_FLUSH);
    total += count;
}

void RZLibStream::Terminate() {
    if (!state || !compressing) return;
    state->avail_in = 0;
    Deflate(Z_FINISH);
    state.reset();
}

int RZLibStream::Read(void* data, int count) {
    if (!state || compressing) return RStream::Read(data, count);
    if (count <= 0 || std::exchange(endedFull, false)) return 0;
    state->next_out = static_cast<Bytef*>(data);
    state->avail_out = count;
    while (state->avail_out > 0) {
        if (state->avail_in == 0) {
            const int got = stream->Read(buffer.data(), static_cast<int>(buffer.size()));
            if (got <= 0) ThrowInvalid(0);
            state->next_in = buffer.data();
            state->avail_in = got;
        }
        const int result = inflate(state.get(), Z_SYNC_FLUSH);
        if (result == Z_MEM_ERROR || result == Z_DATA_ERROR || result == Z_NEED_DICT) ThrowInvalid(256);
        if (result == Z_STREAM_END) {
            complete = true;
            // Whoever got all that was asked for cannot know yet that this was the end.
            endedFull = state->avail_out == 0;
            break;
        }
    }
    const int delivered = count - static_cast<int>(state->avail_out);
    total += delivered;
    if (total > limit) throw RException("The compressed data is too large.", 256);
    return delivered;
}

void RZLibStream::Close() {
    if (state && compressing) throw RException("ZLIB stream has not been terminated.", 256);
    state.reset();
    stream = nullptr;
}

void RZLibStream::Flush() {
    if (stream) stream->Flush();
}

bool RZLibStream::IsEnd() const {
    return !stream || stream->IsEnd();
}
