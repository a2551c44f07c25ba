#pragma once
#include <string>
#include <string_view>

/// Decodes UTF-8 byte by byte and tolerates damage: a broken sequence gives U+0001, stray bytes nothing.
class RUTF8Decoder {
public:
    /// Appends what `byte` completes: nothing, one unit or a surrogate pair.
    void Append(unsigned char byte, std::u16string& out);

private:
    int pending = 0;     // continuation bytes still expected
    uint32_t value = 0;  // bits collected so far
};

/// Lone surrogates are dropped.
std::string EncodeUTF8(std::u16string_view text);
