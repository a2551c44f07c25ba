#include "streams/stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/string_format.h"
#include "core/translate.h"

void RStream::ThrowMissing(const char* service) {
    throw RException(RStringFormat(RTranslate("Service \"{0}\" is not implemented.")) << service, 1);
}

void RStream::Write(const void*, int) {
    ThrowMissing("write to stream");
}
int RStream::Read(void*, int) {
    ThrowMissing("read from stream");
}
int64_t RStream::GetPosition() const {
    ThrowMissing("get stream position");
}
int64_t RStream::GetSize() const {
    ThrowMissing("stream size detection");
}
void RStream::Flush() {
    ThrowMissing("flush stream");
}
bool RStream::IsEnd() const {
    ThrowMissing("end of stream test");
}
void RStream::Truncate() {
    ThrowMissing("truncate stream");
}
RStream* RStream::GetSubstream() const {
    ThrowMissing("return substream");
}

void RStream::WriteFill(int count) {
    constexpr int kPiece = 1024;
    const char zeros[kPiece] = {};
    for (; count > 0; count -= kPiece) Write(zeros, std::min(count, kPiece));
}

void RStream::CheckOrigin(RSeekOrigin origin) {
    if (origin < RSeekOrigin::Begin || origin > RSeekOrigin::End) throw RException("Invalid seek origin.", 2);
}

void RStream::Seek(int64_t offset, RSeekOrigin origin) {
    CheckOrigin(origin);
    if (origin != RSeekOrigin::Current) offset -= GetPosition();
    if (origin == RSeekOrigin::End) offset += GetSize();
    if (offset < 0) ThrowMissing("backward seek in a stream");
    char skipped[1024];
    while (offset > 0) {
        const int piece = static_cast<int>(std::min<int64_t>(offset, sizeof skipped));
        if (Read(skipped, piece) < piece) return;
        offset -= piece;
    }
}

void RStream::WriteText(const RString& text) {
    const std::string bytes = text.ToUTF8();
    Write(bytes.data(), static_cast<int>(bytes.size()));
}

void RStream::WriteLine(const RString& text) {
    WriteText(text);
    Write("\n", 1);
}

RLineStatus RStream::ReadLine(char* buffer, int size) {
    int length = 0;
    *buffer = 0;
    for (char byte; length + 1 < size;) {
        if (Read(&byte, 1) < 1) return length > 0 ? RLineStatus::LineEnd : RLineStatus::NothingLeft;
        if (byte == 0 || byte == '\n') return RLineStatus::LineEnd;
        if (byte == '\r') continue;
        buffer[length++] = byte;
        buffer[length] = 0;
    }
    return RLineStatus::BufferFull;
}

bool RStream::ReadLine(RString& line) {
    std::u16string text;
    char piece[256];
    RLineStatus status;
    do {
        status = ReadLine(piece, sizeof piece);
        for (const unsigned char byte : std::string_view(piece)) text += byte;
    } while (status == RLineStatus::BufferFull);
    line = RString::FromWide(text);
    return !text.empty() || status == RLineStatus::LineEnd;
}

RString RStream::ReadLine() {
    RString line;
    if (!ReadLine(line)) throw RException(RTranslate("Could not load a line from stream."), 256);
    return line;
}

RString RStream::ReadAllText(bool rewind) {
    if (rewind) Seek(0);
    std::u16string text;
    unsigned char piece[256];
    for (int count = Read(piece, sizeof piece); count > 0; count = Read(piece, sizeof piece))
        for (int i = 0; i < count; i++) {
            if (piece[i] == 0) text += u'\n';
            if (piece[i] >= ' ' || piece[i] == '\n' || piece[i] == '\t') text += piece[i];
        }
    return RString::FromWide(text);
}

void RStream::CopyTo(RStream& destination) {
    char piece[4096];
    int count;
    do {
        count = Read(piece, sizeof piece);
        if (count > 0) destination.Write(piece, count);
    } while (count == sizeof piece);
}

void RStream::ReadExactly(void* data, int count) {
    if (Read(data, count) != count) ThrowReadError();
}

void RStream::ThrowReadError() {
    throw RException(RTranslate("Could not read required data from stream."), 256);
}
