#pragma once
#include <climits>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/shared_ptr.h"

template <class T>
class RArray;
struct RCharFilter;

/// The one text type: UTF-16, indexed by code unit.
///
/// A text is either a static 8-bit literal, which is neither copied nor freed (its bytes are the characters
/// U+0000 to U+00FF), or heap text that copies share until one of them changes it.
class RString {
public:
    /// Characters of the longest text; a longer one throws.
    static constexpr int kLongest = (1 << 29) - 5;

    RString() = default;
    /// Wraps a text that lives for the whole program. Other 8-bit texts go through `FromNarrow` or
    /// `FromUTF8`.
    RString(const char* literal);
    RString(const char16_t* text);
    explicit RString(char16_t character);
    static RString FromNarrow(const char* text);
    static RString FromUTF8(std::string_view bytes);
    /// A name or path as the system has it. Bytes that are no UTF-8 become U+10FE80 to U+10FEFF, so that
    /// `ToUTF8` gives the same name back.
    static RString FromFileName(std::string_view bytes);
    static RString FromWide(std::u16string_view text);

    int Length() const { return heap ? static_cast<int>(heap->size()) : literalLength; }
    bool IsEmpty() const { return Length() == 0; }
    /// The character at `index`; reading one past the end gives U+0000.
    char16_t operator[](int index) const {
        return heap ? (*heap)[index] : static_cast<unsigned char>(literal[index]);
    }
    void Release() { *this = RString(); }

    RString& operator+=(const RString& other);
    RString& operator+=(char16_t character);
    void AppendNewLine() { *this += u'\n'; }
    friend RString operator+(RString left, const RString& right) { return left += right; }
    /// Exactly the same characters. Names are compared with `EqualsNoCase`.
    friend bool operator==(const RString& a, const RString& b);

    /// At most `count` characters from `start`.
    RString Mid(int start, int count = INT_MAX) const;
    void Delete(int start, int count);
    void Insert(int start, const RString& text);
    int ReplaceChar(char16_t character, const RString& replacement);
    /// Removes characters up to U+0020 at the front, or at both ends.
    void TrimLeft();
    void Trim();
    /// Keeps only the characters that the filter accepts.
    void Filter(const RCharFilter& filter);
    int Find(char16_t character, int from = 0) const;
    int FindLast(char16_t character, int from = INT_MAX) const;
    /// Only the 26 ASCII letters change.
    RString ToUpperCopy() const;
    RString ToLowerCopy() const;
    int GetHashCode() const;

    // Comparison, search and splitting (string_compare.cpp). Accented letters count as their base letters.
    static int CompareNoCase(const RString& a, int aStart, const RString& b, int bStart, int count);
    static int CompareNoAccent(const RString& a, int aStart, const RString& b, int bStart, int count);
    int CompareNoCase(const RString& other) const { return CompareNoCase(*this, 0, other, 0, INT_MAX); }
    int CompareNoAccent(const RString& other) const { return CompareNoAccent(*this, 0, other, 0, INT_MAX); }
    bool EqualsNoCase(const RString& other) const { return CompareNoCase(other) == 0; }
    bool StartsWithNoCase(const RString& start) const {
        return CompareNoCase(*this, 0, start, 0, start.Length()) == 0;
    }
    /// Folds ASCII case only; an empty needle is never found.
    int FindNoCase(const RString& needle, int start = 0) const;
    int ReplaceNoCase(const RString& find, const RString& replacement);
    /// A leading run of separators gives no piece, and neither does a trailing one.
    void Split(char16_t separator, RArray<RString>& out) const;
    void Split(const RString& separator, RArray<RString>& out) const;
    /// How well the words of two names match; INT_MAX when one holds all words of the other.
    static int GetWordMatchScore(const RString& a, const RString& b);
    static void NormalizeWords(RArray<RString>& words);

    // Numbers (number_text.cpp). The host's locale never matters.
    static RString FromInteger(int64_t value, int base = 10, int width = 0, char16_t fill = u' ');
    static RString FromUnsigned(uint64_t value, int base = 10, int width = 0, char16_t fill = u' ');
    static RString ToHex(int64_t value) { return FromInteger(value, 16, 16, u'0'); }
    /// Below 10, `precision` counts decimals; from 10 on significant digits, trailing zeros left out.
    static RString FromDouble(double value, int precision);
    int64_t ToInteger(int base = 10, int* consumed = nullptr) const;
    /// 0 to 15; throws for a character that is no hexadecimal digit.
    static int HexDigitValue(char16_t digit);
    /// The longest number at the front, 0 without one.
    double ToDouble() const { return ParseDouble().value_or(0); }
    /// As `ToDouble`, but nothing for a value that is not finite ("nan", "inf", 1e999).
    std::optional<double> ParseDouble() const;

    // Bytes (codec.cpp).
    /// One byte a character, accented letters as their base letters.
    std::string ToNarrow() const;
    std::string ToUTF8() const;
    /// A literal's own bytes, heap text as UTF-8.
    std::string ToBytes() const;
    std::u16string ToWide() const;

private:
    /// Makes the text heap text of this string alone, with room for `length` characters.
    std::u16string& Own(int64_t length);

    const char* literal = "";  // the text while there is no heap text
    int literalLength = 0;
    RSharedPtr<std::u16string> heap;
};

/// "a - b", or the one that is not empty.
RString JoinWithDash(const RString& a, const RString& b);

/// The base letter of an accented character, any other character itself.
char16_t FoldAccent(char16_t character);
