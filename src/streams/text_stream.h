#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/codec.h"
#include "core/exception.h"
#include "streams/stream.h"

/// Reads encoded text line by line.
class RStreamReader {
public:
    /// Never reads more than `bufferSize` bytes ahead of the line that was asked for.
    explicit RStreamReader(RStream& stream, const REncoding::Codec& codec = REncoding::GetCodec("utf-8"),
                           int bufferSize = 1024);

    /// For the lines that have not been read yet.
    void SetCodec(const REncoding::Codec& newCodec) { codec = &newCodec; }
    /// False at the end. A failing stream ends the text too; whoever cannot do with a part of it asks
    /// `GetError`.
    bool ReadLine(RString& line);
    const std::optional<RException>& GetError() const { return error; }

private:
    bool ReadByte(unsigned char& byte);

    RStream& stream;
    const REncoding::Codec* codec;
    std::vector<unsigned char> buffer;
    int filled = 0;
    int position = 0;
    std::optional<RException> error;
};

/// Writes encoded text in large pieces.
class RStreamWriter {
public:
    explicit RStreamWriter(RStream& stream, const REncoding::Codec& codec = REncoding::GetCodec("utf-8"));
    /// Passes on what is pending, but cannot report a failure: call `Close` after the last text.
    ~RStreamWriter();

    void WriteText(std::u16string_view text);
    void WriteText(const RString& text) { WriteText(text.ToWide()); }
    void WriteLine(const RString& text) { WriteText(text + RString(u'\n')); }
    void Close();

private:
    RStream& stream;
    const REncoding::Codec& codec;
    std::string pending;
};
