/*
 * Translates between bytes and UTF-16 text for plain bytes, UTF-8, UTF-16 and a table of code
 * pages. `Decode` feeds single bytes to a codec's `DecodeByte`, and the caller's `Partial` carries
 * unfinished characters from one call to the next, so the codecs themselves hold no changing
 * state. `GetCodec` picks one of the constant codecs by name. The `RString` conversions at the end
 * use the UTF-8 and ASCII codecs directly; file names get extra treatment so that undecodable
 * bytes survive the way back.
 */
#include "core/codec.h"

#include <algorithm>
#include <array>
#include <bit>

#include "core/exception.h"
#include "core/string_format.h"

namespace REncoding {
namespace {

class ASCIICodec final : public Codec {
public:
    RString GetName() const override { return "ascii"; }
    void DecodeByte(unsigned char byte, Partial&, std::u16string& text) const override { text += byte; }
    void WriteText(std::u16string_view text, std::string& bytes) const override {
        // Keeps the low eight bits of each unit, so U+00E9 becomes the byte E9, the reverse of
        // `DecodeByte`.
        for (char16_t c : text) bytes += static_cast<char>(c);
    }
    /// Unlike text in a stream, accented letters lose their accents.
    std::string Encode(const RString& text) const override {
        std::string bytes;
        for (int i = 0; i < text.Length(); i++) bytes += static_cast<char>(FoldAccent(text[i]));
        return bytes;
    }
};

class UTF8Codec final : public Codec {
public:
    RString GetName() const override { return "utf8"; }

    /// A broken sequence gives U+0001, stray bytes and byte-order marks nothing.
    void DecodeByte(unsigned char byte, Partial& partial, std::u16string& text) const override {
        auto& [pending, value] = partial;
        // The lead byte tells how many bytes follow and gives the first bits. E2 82 AC starts with
        // 2 pending and value 2, then collects 6 bits from each byte up to 0x20AC.
        if (pending == 0) {
            if (byte < 0x80) {
                text += byte;
            } else if ((byte & 0xE0) == 0xC0) {
                partial = {1, byte & 0x1Fu};
            } else if ((byte & 0xF0) == 0xE0) {
                partial = {2, byte & 0x0Fu};
            } else if ((byte & 0xF8) == 0xF0) {
                partial = {3, byte & 0x07u};
            }
            return;
        }
        // The byte that breaks a sequence is used up with it: C3 41 gives a single U+0001.
        if ((byte & 0xC0) != 0x80) {
            pending = 0;
            text += u'\x01';
            return;
        }
        value = value << 6 | (byte & 0x3F);
        if (--pending > 0 || value == 0xFEFF) return;
        if (value > 0xFFFF) {
            // Above 0xFFFF a surrogate pair is needed: 0x1F600 less 0x10000 is 0xF600, which
            // splits into D83D and DE00.
            text += static_cast<char16_t>(((value - 0x10000) >> 10) + 0xD800);
            text += static_cast<char16_t>(((value - 0x10000) & 0x3FF) + 0xDC00);
        } else {
            text += static_cast<char16_t>(value);
        }
    }

    /// Lone surrogates are dropped.
    void WriteText(std::u16string_view text, std::string& bytes) const override {
        for (size_t i = 0; i < text.size(); i++) {
            uint32_t c = text[i];
            if (c >= 0xDC00 && c < 0xE000) continue;
            if (c >= 0xD800 && c < 0xDC00) {
                // A high surrogate without its partner takes the unit after it along.
                if (++i == text.size() || text[i] < 0xDC00 || text[i] > 0xDFFF) continue;
                c = ((c - 0xD800) << 10) + (text[i] - 0xDC00) + 0x10000;
            }
            // Writes the six bits that start at `shift`. U+00E9 becomes C3 from its upper bits and
            // A9 from `continuation(0)`.
            const auto continuation = [&](int shift) {
                bytes += static_cast<char>(0x80 | (c >> shift & 0x3F));
            };
            if (c < 0x80) {
                bytes += static_cast<char>(c);
            } else if (c < 0x800) {
                bytes += static_cast<char>(0xC0 | c >> 6);
                continuation(0);
            } else if (c < 0x10000) {
                bytes += static_cast<char>(0xE0 | c >> 12);
                continuation(6);
                continuation(0);
            } else if (c >= 0x10FE01 && c <= 0x10FEFF) {
                bytes += static_cast<char>(c);  // a raw byte in disguise
            } else {
                bytes += static_cast<char>(0xF0 | c >> 18);
                continuation(12);
                continuation(6);
                continuation(0);
            }
        }
    }
};

/// Little-endian. Surrogates pass unchanged.
class UTF16Codec final : public Codec {
public:
    RString GetName() const override { return "utf16"; }
    std::string_view GetMark() const override { return "\xFF\xFE"; }
    void DecodeByte(unsigned char byte, Partial& partial, std::u16string& text) const override {
        // The low byte waits in `partial` for the high one: 41 01 gives U+0141. A single byte left
        // at the end gives nothing.
        if (partial.pending == 0) {
            partial = {1, byte};
        } else {
            text += static_cast<char16_t>(partial.value | byte << 8);
            partial = {};
        }
    }
    void WriteText(std::u16string_view text, std::string& bytes) const override {
        for (char16_t c : text) {
            bytes += static_cast<char>(c);
            bytes += static_cast<char>(c >> 8);
        }
    }
};

/// One byte a character, in one of the code pages that share the ASCII half.
class TableCodec final : public Codec {
public:
    /// `upper` lists the characters from 0x80 on, or from 0xA0 on where control characters come before it; a
    /// dot stands for a byte without a character.
    constexpr TableCodec(std::array<const char*, 6> names, std::u16string_view upper)
        : names(names), upper(upper) {}

    RString GetName() const override { return names[0]; }
    bool HasName(const RString& name) const {
        // A code page may have fewer than six names; the unused places are null and must be
        // skipped.
        return std::any_of(names.begin(), names.end(),
                           [&](const char* own) { return own && name.EqualsNoCase(own); });
    }
    void DecodeByte(unsigned char byte, Partial&, std::u16string& text) const override {
        text += CharacterOf(byte);
    }
    /// Characters that the code page lacks are dropped.
    void WriteText(std::u16string_view text, std::string& bytes) const override {
        for (char16_t c : text)
            for (int byte = c < 0x80 ? c : 0x80; byte < 0x100; byte++)
                if (CharacterOf(byte) == c) {
                    bytes += static_cast<char>(byte);
                    break;
                }
    }

private:
    char16_t CharacterOf(int byte) const {
        // The length of the list sets its start: 128 characters begin at 0x80, 96 at 0xA0. Bytes
        // before that stand for themselves.
        const int first = 0x100 - static_cast<int>(upper.size());
        if (byte < first) return static_cast<char16_t>(byte);
        return upper[byte - first] == u'.' ? u'\uFFFD' : upper[byte - first];
    }

    std::array<const char*, 6> names;
    std::u16string_view upper;
};

constexpr TableCodec kCodePages[] = {
#include "core/code_pages.inc"
};
constexpr ASCIICodec kASCII;
constexpr UTF8Codec kUTF8;
constexpr UTF16Codec kUTF16;

}  // namespace

RString Codec::Decode(std::string_view bytes) const {
    std::u16string text;
    Partial partial;
    for (char byte : bytes) {
        // A byte may complete nothing, and the text may still be empty then, so `back` is looked
        // at only after growth. A sequence left unfinished at the end adds nothing.
        const size_t before = text.size();
        DecodeByte(static_cast<unsigned char>(byte), partial, text);
        if (text.size() > before && text.back() == 0) {
            text.pop_back();
            break;
        }
    }
    return RString::FromWide(text);
}

// Adds no mark; whoever begins a stream takes that from `GetMark`.
std::string Codec::Encode(const RString& text) const {
    std::string bytes;
    WriteText(text.ToWide(), bytes);
    return bytes;
}

const Codec& GetCodec(const RString& name) {
    if (name.IsEmpty()) return kASCII;
    if (name.EqualsNoCase("utf-8") || name.EqualsNoCase("utf8")) return kUTF8;
    if (name.EqualsNoCase("utf-16") || name.EqualsNoCase("utf16")) return kUTF16;
    for (const TableCodec& codec : kCodePages)
        if (codec.HasName(name)) return codec;
    throw RException(RStringFormat("No codec found for encoding {0}.") << name);
}

}  // namespace REncoding

RString RString::FromUTF8(std::string_view bytes) {
    return REncoding::kUTF8.Decode(bytes);
}

// Builds a text from which `ToUTF8` restores the same bytes, even where they are not valid UTF-8.
RString RString::FromFileName(std::string_view bytes) {
    std::u16string text;
    while (!bytes.empty()) {
        const auto lead = static_cast<unsigned char>(bytes[0]);
        // The leading one bits of the first byte give the length of its sequence: C3 has two, E2
        // three. ASCII has none and still counts as one byte.
        std::string_view sequence = bytes.substr(0, std::max(std::countl_one(lead), 1));
        if (lead < 0x80) {
            // ASCII needs no check by encoding it again.
            text += lead;
        } else if (const RString character = FromUTF8(sequence); character.ToUTF8() == sequence) {
            text += character.ToWide();
        } else {
            text += {REncoding::kRawByteHigh, static_cast<char16_t>(REncoding::kRawByteLow + lead)};
            // Only the first byte is given up, and the next round starts at the one after it: C3
            // 41 becomes DBFF DEC3 and "A".
            sequence = sequence.substr(0, 1);
        }
        bytes.remove_prefix(sequence.size());
    }
    return FromWide(text);
}

std::string RString::ToUTF8() const {
    return REncoding::kUTF8.Encode(*this);
}

std::string RString::ToNarrow() const {
    // Without `heap`, the bytes at `literal` go out unchanged, with no accents folded.
    return heap ? REncoding::kASCII.Encode(*this) : std::string(literal, literalLength);
}

std::string RString::ToBytes() const {
    return heap ? ToUTF8() : ToNarrow();
}
