#include "core/string.h"

#include <algorithm>
#include <cstring>

#include "core/char_filter.h"
#include "core/exception.h"

namespace {
void CheckLength(int64_t length) {
    if (length > RString::kLongest) throw RException("Out of memory.");
}

template <class Change>
RString ChangedCopy(const RString& text, Change change) {
    std::u16string copy = text.ToWide();
    for (char16_t& c : copy) c = change(c);
    return RString::FromWide(copy);
}
}  // namespace

RString::RString(const char* literal)
    : literal(literal ? literal : ""), literalLength(static_cast<int>(std::strlen(this->literal))) {}

RString::RString(const char16_t* text) : RString(text ? FromWide(text) : RString()) {}

RString::RString(char16_t character) {
    heap = RSharedPtr<std::u16string>::Make(character ? 1 : 0, character);
}

RString RString::FromNarrow(const char* text) {
    std::u16string wide;
    for (const char* c = text; c && *c; c++) wide += static_cast<unsigned char>(*c);
    return FromWide(wide);
}

RString RString::FromWide(std::u16string_view text) {
    CheckLength(text.size());
    RString made;
    if (!text.empty()) made.heap = RSharedPtr<std::u16string>::Make(text);
    return made;
}

std::u16string& RString::Own(int64_t length) {
    CheckLength(length);
    if (!heap.IsUnique()) heap = RSharedPtr<std::u16string>::Make(ToWide());
    return *heap;
}

RString& RString::operator+=(const RString& other) {
    if (other.IsEmpty()) return *this;
    const RString added = other;  // keeps the text alive while this string appends itself
    std::u16string& text = Own(int64_t(Length()) + added.Length());
    if (added.heap) {
        text += *added.heap;
    } else {
        for (int i = 0; i < added.literalLength; i++) text += added[i];
    }
    return *this;
}

RString& RString::operator+=(char16_t character) {
    Own(int64_t(Length()) + 1) += character;
    return *this;
}

bool operator==(const RString& a, const RString& b) {
    const int length = a.Length();
    if (length != b.Length()) return false;
    if (a.heap && b.heap) return *a.heap == *b.heap;
    for (int i = 0; i < length; i++)
        if (a[i] != b[i]) return false;
    return true;
}

RString RString::Mid(int start, int count) const {
    const int length = Length();
    if (start < 0 || start >= length || count <= 0) return {};
    count = std::min(count, length - start);
    if (count == length) return *this;
    if (heap) return FromWide(std::u16string_view(*heap).substr(start, count));
    std::u16string part;
    for (int i = 0; i < count; i++) part += (*this)[start + i];
    return FromWide(part);
}

void RString::Delete(int start, int count) {
    if (start < 0 || start >= Length() || count <= 0) return;
    Own(Length()).erase(start, count);
}

void RString::Insert(int start, const RString& text) {
    const std::u16string inserted = text.ToWide();
    Own(int64_t(Length()) + text.Length()).insert(std::clamp(start, 0, Length()), inserted);
}

int RString::ReplaceChar(char16_t character, const RString& replacement) {
    int replacements = 0;
    for (int at = Find(character); at >= 0; at = Find(character, at + replacement.Length())) {
        Delete(at, 1);
        Insert(at, replacement);
        replacements++;
    }
    return replacements;
}

void RString::TrimLeft() {
    int blanks = 0;
    while (blanks < Length() && (*this)[blanks] <= u' ') blanks++;
    Delete(0, blanks);
}

void RString::Trim() {
    TrimLeft();
    int end = Length();
    while (end > 0 && (*this)[end - 1] <= u' ') end--;
    Delete(end, Length() - end);
}

void RString::Filter(const RCharFilter& filter) {
    std::erase_if(Own(Length()), [&](char16_t c) { return !filter.Accept(c); });
}

int RString::Find(char16_t character, int from) const {
    for (int i = std::max(from, 0); i < Length(); i++)
        if ((*this)[i] == character) return i;
    return -1;
}

int RString::FindLast(char16_t character, int from) const {
    for (int i = std::min(from, Length() - 1); i >= 0; i--)
        if ((*this)[i] == character) return i;
    return -1;
}

RString RString::ToUpperCopy() const {
    return ChangedCopy(*this, [](char16_t c) { return c >= u'a' && c <= u'z' ? char16_t(c - 32) : c; });
}

RString RString::ToLowerCopy() const {
    return ChangedCopy(*this, [](char16_t c) { return c >= u'A' && c <= u'Z' ? char16_t(c + 32) : c; });
}

int RString::GetHashCode() const {
    // Long texts are sampled: only their characters 0 and 4 count.
    const int length = Length();
    const int end = length < 16 ? length : std::min(length / 4, 8);
    const int step = length < 16 ? 1 : 4;
    uint32_t hash = 0;
    for (int i = 0; i < end; i += step) {
        char16_t c = (*this)[i];
        if (c >= u'A' && c <= u'Z') c += 32;
        hash ^= static_cast<uint32_t>(static_cast<int8_t>(c)) << i;
    }
    return static_cast<int>(hash);
}

std::u16string RString::ToWide() const {
    if (heap) return *heap;
    std::u16string wide(literalLength, u'\0');
    for (int i = 0; i < literalLength; i++) wide[i] = (*this)[i];
    return wide;
}

RString JoinWithDash(const RString& a, const RString& b) {
    if (a.IsEmpty()) return b;
    if (b.IsEmpty()) return a;
    return a + " - " + b;
}
