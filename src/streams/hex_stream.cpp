/*
 * Turns bytes into pairs of hexadecimal digits and back, a piece at a time through buffers of
 * limited size. Nothing is kept between calls, so the place in the text is that of the inner
 * stream.
 */
#include "streams/hex_stream.h"

#include <algorithm>

namespace {
constexpr int kPiece = 512;  // bytes turned into text at a time

template <class Text>
void AppendHex(Text& text, const unsigned char* bytes, int count) {
    constexpr char digits[] = "0123456789ABCDEF";
    for (int i = 0; i < count; i++) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
}
}  // namespace

RString RHexaStream::ToHexString(RStream& stream, bool rewind) {
    if (rewind) stream.Seek(0);
    std::u16string text;
    unsigned char piece[kPiece];
    for (int count = stream.Read(piece, kPiece); count > 0; count = stream.Read(piece, kPiece))
        AppendHex(text, piece, count);
    return RString::FromWide(text);
}

void RHexaStream::Write(const void* data, int count) {
    const auto* bytes = static_cast<const unsigned char*>(data);
    std::string text;
    // After the last piece `count` is zero or less, which ends the loop. 1000 bytes go out as 512
    // and 488, in 1024 and 976 digits.
    for (; count > 0; count -= kPiece, bytes += kPiece) {
        text.clear();
        AppendHex(text, bytes, std::min(count, kPiece));
        inner.Write(text.data(), static_cast<int>(text.size()));
    }
}

int RHexaStream::Read(void* data, int count) {
    auto* bytes = static_cast<unsigned char*>(data);
    unsigned char text[2 * kPiece];
    int total = 0;
    while (total < count) {
        const int wanted = std::min(count - total, kPiece);
        // Two digits make a byte. A negative result counts as nothing read.
        const int got = std::max(inner.Read(text, 2 * wanted), 0) / 2;
        for (int i = 0; i < got; i++)
            bytes[total++] =
                RString::HexDigitValue(text[2 * i]) << 4 | RString::HexDigitValue(text[2 * i + 1]);
        // A short read is taken as the end of the text.
        if (got < wanted) break;
    }
    return total;
}
