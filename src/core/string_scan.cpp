#include "core/string_scan.h"

namespace {
bool IsBlank(char16_t c) {
    return c <= u' ';
}

void SkipBlanks(const RString& text, int& at) {
    while (at < text.Length() && IsBlank(text[at])) at++;
}
}  // namespace

RStringScan::RStringScan(const RString& pattern, const RString& text) {
    int p = 0, t = 0;
    while (p < pattern.Length() && t < text.Length()) {
        char16_t c = pattern[p++];
        if (c == u'{' && pattern[p] != u'{') {
            const RPlaceholder placeholder = RPlaceholder::Parse(pattern, p);
            const char16_t delimiter = pattern[p];
            const int start = t;
            while (t < text.Length() && (IsBlank(delimiter) ? !IsBlank(text[t]) : text[t] != delimiter)) t++;
            fields[placeholder.number] = {text.Mid(start, t - start), placeholder.hexadecimal};
            found++;
            continue;
        }
        if (c == u'{' || c == u'}') c = pattern[p++];  // an escaped character
        if (IsBlank(c)) {
            if (!IsBlank(text[t])) return;
            SkipBlanks(pattern, p);
            SkipBlanks(text, t);
        } else if (text[t++] != c) {
            return;
        }
    }
}
