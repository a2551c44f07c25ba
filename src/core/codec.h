#pragma once
#include <string>
#include <string_view>

#include "core/string.h"

namespace REncoding {

/// A byte that belongs to no character stands in a text as these two units, with its value added to the
/// second. UTF-8 writes it as it was.
constexpr char16_t kRawByteHigh = 0xDBFF, kRawByteLow = 0xDE00;

/// A character of which only the first bytes are known.
struct Partial {
    int pending = 0;     // bytes still expected
    uint32_t value = 0;  // bits collected so far
};

/// Turns bytes into text and back. Damaged bytes never fail. Codecs live as long as the program; nobody owns
/// one.
class Codec {
public:
    virtual RString GetName() const = 0;
    /// The bytes that every stream in this encoding begins with.
    virtual std::string_view GetMark() const { return {}; }
    /// Appends what `byte` completes: nothing, one unit or a surrogate pair.
    virtual void DecodeByte(unsigned char byte, Partial& partial, std::u16string& text) const = 0;
    /// Appends the text as it stands in a stream.
    virtual void WriteText(std::u16string_view text, std::string& bytes) const = 0;

    /// The text up to the first zero character.
    RString Decode(std::string_view bytes) const;
    virtual std::string Encode(const RString& text) const;

protected:
    ~Codec() = default;
};

/// The codec of a name such as "utf-8" or "windows-1250", whose case does not matter. The empty name means
/// plain bytes, one a character.
const Codec& GetCodec(const RString& name);

}  // namespace REncoding
