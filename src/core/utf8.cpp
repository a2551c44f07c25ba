#include "core/utf8.h"

#include "core/string.h"

void RUTF8Decoder::Append(unsigned char byte, std::u16string& out) {
    if (pending == 0) {
        if (byte < 0x80) {
            out += byte;
        } else if ((byte & 0xE0) == 0xC0) {
            value = byte & 0x1F;
            pending = 1;
        } else if ((byte & 0xF0) == 0xE0) {
            value = byte & 0x0F;
            pending = 2;
        } else if ((byte & 0xF8) == 0xF0) {
            value = byte & 0x07;
            pending = 3;
        }
        return;
    }
    if ((byte & 0xC0) != 0x80) {
        pending = 0;
        out += u'\x01';
        return;
    }
    value = value << 6 | (byte & 0x3F);
    if (--pending > 0 || value == 0xFEFF) return;
    if (value > 0xFFFF) {
        out += static_cast<char16_t>(((value - 0x10000) >> 10) + 0xD800);
        out += static_cast<char16_t>(((value - 0x10000) & 0x3FF) + 0xDC00);
    } else {
        out += static_cast<char16_t>(value);
    }
}

std::string EncodeUTF8(std::u16string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); i++) {
        uint32_t c = text[i];
        if (c >= 0xDC00 && c < 0xE000) continue;
        if (c >= 0xD800 && c < 0xDC00) {
            // A high surrogate without its partner takes the unit after it along.
            if (++i == text.size() || text[i] < 0xDC00 || text[i] > 0xDFFF) continue;
            c = ((c - 0xD800) << 10) + (text[i] - 0xDC00) + 0x10000;
        }
        if (c < 0x80) {
            out += static_cast<char>(c);
        } else if (c < 0x800) {
            out += static_cast<char>(0xC0 | c >> 6);
            out += static_cast<char>(0x80 | (c & 0x3F));
        } else if (c < 0x10000) {
            out += static_cast<char>(0xE0 | c >> 12);
            out += static_cast<char>(0x80 | (c >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (c & 0x3F));
        } else if (c >= 0x10FE01 && c <= 0x10FEFF) {
            out += static_cast<char>(c);  // a raw byte in disguise
        } else {
            out += static_cast<char>(0xF0 | c >> 18);
            out += static_cast<char>(0x80 | (c >> 12 & 0x3F));
            out += static_cast<char>(0x80 | (c >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (c & 0x3F));
        }
    }
    return out;
}

RString RString::FromUTF8(std::string_view bytes) {
    std::u16string text;
    RUTF8Decoder decoder;
    for (char byte : bytes) {
        if (byte == 0) break;
        decoder.Append(static_cast<unsigned char>(byte), text);
    }
    return FromWide(text);
}

std::string RString::ToUTF8() const {
    return EncodeUTF8(ToWide());
}

std::string RString::ToNarrow() const {
    if (!heap) return std::string(literal, literalLength);
    std::string narrow;
    for (char16_t c : *heap) narrow += static_cast<char>(FoldAccent(c));
    return narrow;
}

std::string RString::ToBytes() const {
    return heap ? ToUTF8() : ToNarrow();
}
