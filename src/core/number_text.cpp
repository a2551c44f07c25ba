#include <algorithm>
#include <cfloat>
#include <charconv>

#include "core/exception.h"
#include "core/translate.h"

namespace {
int DigitValue(char16_t c) {
    if (c >= u'0' && c <= u'9') return c - u'0';
    if (c >= u'A' && c <= u'F') return c - u'A' + 10;
    if (c >= u'a' && c <= u'f') return c - u'a' + 10;
    return 99;
}

/// Digits, then the fill in front of them, then the sign in front of both.
RString IntegerText(uint64_t magnitude, bool negative, int base, int width, char16_t fill) {
    std::u16string reversed;
    do {
        reversed += u"0123456789ABCDEF"[magnitude % base];
        magnitude /= base;
    } while (magnitude > 0);
    while (static_cast<int>(reversed.size()) < width) reversed += fill;
    if (negative) reversed += u'-';
    std::reverse(reversed.begin(), reversed.end());
    return RString::FromWide(reversed);
}
}  // namespace

RString RString::FromInteger(int64_t value, int base, int width, char16_t fill) {
    const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : value;
    return IntegerText(magnitude, value < 0, base, width, fill);
}

RString RString::FromUnsigned(uint64_t value, int base, int width, char16_t fill) {
    return IntegerText(value, false, base, width, fill);
}

RString RString::FromDouble(double value, int precision) {
    char text[512];
    const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
    char* end = std::to_chars(text, text + sizeof text - 1, value, format, precision).ptr;
    *end = 0;
    RString result = FromNarrow(text);
    // Stored files have always carried three exponent digits.
    const int exponent = result.Find(u'e');
    if (exponent >= 0 && result.Length() - exponent == 4) result.Insert(exponent + 2, "0");
    return result;
}

int64_t RString::ToInteger(int base, int* consumed) const {
    const bool negative = Length() > 0 && (*this)[0] == u'-';
    int at = negative;
    uint64_t value = 0;
    for (; at < Length() && DigitValue((*this)[at]) < base; at++)
        value = value * base + DigitValue((*this)[at]);
    if (consumed) *consumed = at;
    return static_cast<int64_t>(negative ? 0 - value : value);
}

int RString::HexDigitValue(char16_t digit) {
    const int value = DigitValue(digit);
    if (value > 15) throw RException(RTranslate("Invalid character to be converted to a number."));
    return value;
}

std::optional<double> RString::ParseDouble() const {
    std::string text = ToNarrow();
    const char* begin = text.c_str();
    while (*begin == ' ' || (*begin >= '\t' && *begin <= '\r')) begin++;
    if (*begin == '+' && begin[1] != '-') begin++;
    const char* digits = begin + (*begin == '-');
    if (*digits == 'i' || *digits == 'I' || *digits == 'n' || *digits == 'N') return std::nullopt;
    double value = 0;
    const auto [end, error] = std::from_chars(begin, text.c_str() + text.size(), value);
    if (error != std::errc::result_out_of_range) return value;
    // Too small for a double counts as 0, too large is no number. The exponent's sign tells them
    // apart, or without one a short integer part.
    const std::string_view used(begin, end - begin);
    const size_t exponent = used.find_first_of("eE");
    const bool tiny = exponent == used.npos ? used.find('.') < 300 : used[exponent + 1] == '-';
    if (tiny) return 0.0;
    return std::nullopt;
}
