#include <algorithm>
#include <iterator>

#include "core/array.h"
#include "core/char_filter.h"
#include "core/string.h"

namespace {
struct LetterPair {
    char16_t from, to;
};
/// Accented letters and their base letters, ascending.
constexpr LetterPair kBaseLetters[] = {
#include "core/base_letters.inc"
};

char16_t LowerAscii(char16_t c) {
    return c >= u'A' && c <= u'Z' ? c + 32 : c;
}

/// The difference of the first characters that differ. The end of a text counts as U+0000.
template <class Fold>
int Compare(const RString& a, int aStart, const RString& b, int bStart, int count, Fold fold) {
    const int aLength = a.Length(), bLength = b.Length();
    for (int i = 0; i < count; i++) {
        const char16_t x = aStart + i < aLength ? fold(a[aStart + i]) : u'\0';
        const char16_t y = bStart + i < bLength ? fold(b[bStart + i]) : u'\0';
        if (x != y) return x - y;
        if (x == 0) return 0;
    }
    return 0;
}

bool IsNumber(const RString& word) {
    for (int i = 0; i < word.Length(); i++)
        if (word[i] < u'0' || word[i] > u'9') return false;
    return true;
}
}  // namespace

char16_t FoldAccent(char16_t character) {
    if (character < 0xC0) return character;
    const auto* end = std::end(kBaseLetters);
    const auto* found = std::lower_bound(std::begin(kBaseLetters), end, character,
                                         [](const LetterPair& pair, char16_t c) { return pair.from < c; });
    return found != end && found->from == character ? found->to : character;
}

int RString::CompareNoCase(const RString& a, int aStart, const RString& b, int bStart, int count) {
    return Compare(a, aStart, b, bStart, count, [](char16_t c) { return LowerAscii(FoldAccent(c)); });
}

int RString::CompareNoAccent(const RString& a, int aStart, const RString& b, int bStart, int count) {
    return Compare(a, aStart, b, bStart, count, FoldAccent);
}

int RString::FindNoCase(const RString& needle, int start) const {
    const int length = needle.Length();
    if (length == 0) return -1;
    for (int i = start; i + length <= Length(); i++) {
        int matching = 0;
        while (matching < length && LowerAscii((*this)[i + matching]) == LowerAscii(needle[matching]))
            matching++;
        if (matching == length) return i;
    }
    return -1;
}

int RString::ReplaceNoCase(const RString& find, const RString& replacement) {
    int replacements = 0;
    for (int at = FindNoCase(find); at >= 0; at = FindNoCase(find, at + replacement.Length())) {
        Delete(at, find.Length());
        Insert(at, replacement);
        replacements++;
    }
    return replacements;
}

void RString::Split(char16_t separator, RArray<RString>& out) const {
    int start = 0;
    while (start < Length() && (*this)[start] == separator) start++;
    while (start < Length()) {
        int end = Find(separator, start);
        if (end < 0) end = Length();
        out.Append(Mid(start, end - start));
        start = end + 1;
    }
}

void RString::Split(const RString& separator, RArray<RString>& out) const {
    int start = 0;
    while (start < Length()) {
        int end = FindNoCase(separator, start);
        if (end < 0) end = Length();
        out.Append(Mid(start, end - start));
        start = end + separator.Length();
        if (end == Length()) break;
    }
}

void RString::NormalizeWords(RArray<RString>& words) {
    RArray<RString> kept;
    for (RString clean : words) {
        clean.Filter(RCharFilter::AlphaStrictFilter);
        if (clean.IsEmpty()) continue;
        // A number belongs to the word before it: "Band 2" is one name.
        if (!kept.IsEmpty() && IsNumber(clean))
            kept.Last() += RString(" ") + clean;
        else
            kept.Append(clean);
    }
    words = kept;
}

int RString::GetWordMatchScore(const RString& a, const RString& b) {
    RArray<RString> aWords, bWords;
    a.Split(u' ', aWords);
    b.Split(u' ', bWords);
    NormalizeWords(aWords);
    NormalizeWords(bWords);

    int matched = 0;
    for (const RString& word : aWords)
        matched += std::any_of(bWords.begin(), bWords.end(),
                               [&](const RString& other) { return word.CompareNoAccent(other) == 0; });
    if (aWords.IsEmpty() || matched >= aWords.Count() || matched >= bWords.Count()) return INT_MAX;

    int score = 0;
    for (int i = 0; i < aWords.Count(); i++) {
        for (int j = 0; j < bWords.Count();) {
            int run = 0;
            while (i + run < aWords.Count() && j + run < bWords.Count() &&
                   aWords[i + run].EqualsNoCase(bWords[j + run]))
                run++;
            score += run * run;
            j += std::max(run, 1);
        }
    }
    return score;
}
