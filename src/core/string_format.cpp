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
            const int position = output.Length();
            const int order = static_cast<int>(std::count_if(
                slots.begin(), slots.end(), [&](const Slot& slot) { return slot.position == position; }));
            slots[placeholder.number] = {position, order, placeholder};
        } else if (c == u'}') {
            if (at < format.Length()) output += format[at++];
        } else {
            output += c;
        }
    }
}

RStringFormat& RStringFormat::Insert(const RString& text) {
    if (next >= static_cast<int>(slots.size())) return *this;
    const Slot slot = slots[next++];
    if (slot.position < 0) return *this;
    output.Insert(slot.position, text);
    for (auto later = slots.begin() + next; later != slots.end(); ++later)
        if (later->position > slot.position ||
            (later->position == slot.position && later->order > slot.order))
            later->position += text.Length();
    return *this;
}

RStringFormat& RStringFormat::operator<<(const RString& text) {
    return Insert(text);
}

RStringFormat& RStringFormat::operator<<(double value) {
    const RPlaceholder& wanted = slots[std::min(next, 31)].placeholder;
    const RString text = RString::FromDouble(value, wanted.precision);
    return Insert(wanted.plusSign && value - 1e-20 > 0 ? "+" + text : text);
}

RStringFormat& RStringFormat::PushInteger(int64_t value) {
    const RPlaceholder& wanted = slots[std::min(next, 31)].placeholder;
    const RString text = RString::FromInteger(value, wanted.hexadecimal ? 16 : 10, wanted.width, wanted.fill);
    return Insert(wanted.plusSign && value > 0 ? "+" + text : text);
}

RStringFormat& RStringFormat::PushUnsigned(uint64_t value) {
    const RPlaceholder& wanted = slots[std::min(next, 31)].placeholder;
    const RString text =
        RString::FromUnsigned(value, wanted.hexadecimal ? 16 : 10, wanted.width, wanted.fill);
    return Insert(wanted.plusSign && value > 0 ? "+" + text : text);
}
