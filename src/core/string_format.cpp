#include "core/string_format.h"

#include <algorithm>

#include "core/exception.h"

namespace {
int ReadNumber(const RString& text, int& at, int longest) {
    int used = 0;
    const int value = static_cast<int>(text.Mid(at, longest).ToInteger(10, &used));
    at += used;
    return value;
}
}  // namespace

RPlaceholder RPlaceholder::Parse(const RString& format, int& at) {
    RPlaceholder placeholder;
    placeholder.number = std::clamp(ReadNumber(format, at, 3), 0, 31);
    while (at < format.Length()) {
        const char16_t option = format[at++];
        switch (option) {
            case u'}':
                return placeholder;
            case u' ':
            case u'0':
                placeholder.fill = option;
                placeholder.width = ReadNumber(format, at, 2);
                break;
            case u'.':
                placeholder.precision = ReadNumber(format, at, 2);
                break;
            case u'+':
                placeholder.plusSign = true;
                break;
            case u'x':
                placeholder.hexadecimal = true;
                break;
            default:
                break;  // separators
        }
    }
    throw RException("Formatting string ends in an argument specification.");
}

RStringFormat::RStringFormat(const RString& format) {
    int at = 0;
    while (at < format.Length()) {
        const char16_t c = format[at++];
        if (c == u'{' && at < format.Length() && format[at] == u'{') {
            output += u'{';
            at++;
        } else if (c == u'{') {
            const RPlaceholder placeholder = RPlaceholder::Parse(format, at);
            slots.push_back({output.Length(), placeholder});
        } else if (c == u'}') {
            if (at < format.Length()) output += format[at++];
        } else {
            output += c;
        }
    }
}

RStringFormat& RStringFormat::Insert(const RString& text) {
    int inserted = 0;
    for (Slot& slot : slots) {
        slot.position += inserted;
        if (slot.placeholder.number != next) continue;
        output.Insert(slot.position, text);
        inserted += text.Length();
    }
    next++;
    return *this;
}

RPlaceholder RStringFormat::GetNext() const {
    RPlaceholder wanted;
    for (const Slot& slot : slots)
        if (slot.placeholder.number == next) wanted = slot.placeholder;
    return wanted;
}

RStringFormat& RStringFormat::operator<<(const RString& text) {
    return Insert(text);
}

RStringFormat& RStringFormat::operator<<(double value) {
    const RPlaceholder wanted = GetNext();
    const RString text = RString::FromDouble(value, wanted.precision);
    return Insert(wanted.plusSign && value - 1e-20 > 0 ? "+" + text : text);
}

RStringFormat& RStringFormat::PushInteger(int64_t value) {
    const RPlaceholder wanted = GetNext();
    const RString text = RString::FromInteger(value, wanted.hexadecimal ? 16 : 10, wanted.width, wanted.fill);
    return Insert(wanted.plusSign && value > 0 ? "+" + text : text);
}

RStringFormat& RStringFormat::PushUnsigned(uint64_t value) {
    const RPlaceholder wanted = GetNext();
    const RString text =
        RString::FromUnsigned(value, wanted.hexadecimal ? 16 : 10, wanted.width, wanted.fill);
    return Insert(wanted.plusSign && value > 0 ? "+" + text : text);
}
