#include "streams/text_stream.h"

#include <utility>

RStreamReader::RStreamReader(RStream& stream, const REncoding::Codec& codec, int bufferSize)
    : stream(stream), codec(&codec), buffer(bufferSize) {
    for (char expected : codec.GetMark()) {
        char byte;
        stream.ReadExactly(&byte, 1);
        if (byte != expected) throw RException("Invalid UTF8 header.");
    }
}

bool RStreamReader::ReadByte(unsigned char& byte) {
    if (position >= filled) {
        if (error) return false;
        try {
            filled = stream.Read(buffer.data(), static_cast<int>(buffer.size()));
        } catch (const RException& exception) {
            error = exception;
            filled = 0;
        }
        position = 0;
        if (filled < 1) return false;
    }
    byte = buffer[position++];
    return true;
}

bool RStreamReader::ReadLine(RString& line) {
    std::u16string text;
    REncoding::Partial partial;
    bool ended = false;
    unsigned char byte;
    while (!ended && ReadByte(byte)) {
        const size_t before = text.size();
        codec->DecodeByte(byte, partial, text);
        if (text.size() == before) continue;
        const char16_t last = text.back();
        ended = last == u'\n' || last == 0;
        if (ended || last == u'\r') text.pop_back();
        if (text.size() > RString::kLongest) throw RException("Out of memory.");
    }
    line = RString::FromWide(text);
    return ended || !text.empty();
}

RStreamWriter::RStreamWriter(RStream& stream, const REncoding::Codec& codec)
    : stream(stream), codec(codec), pending(codec.GetMark()) {}

RStreamWriter::~RStreamWriter() {
    try {
        Close();
    } catch (...) {
    }
}

void RStreamWriter::WriteText(std::u16string_view text) {
    codec.WriteText(text, pending);
    if (pending.size() >= 4096) Close();
}

void RStreamWriter::Close() {
    // Emptied first, so that a failed write is not repeated by the destructor.
    const std::string bytes = std::exchange(pending, {});
    if (!bytes.empty()) stream.Write(bytes.data(), static_cast<int>(bytes.size()));
}
