/*
 * Splits markup into texts and tags and hands them to OnText and OnElement, without building a
 * tree. RMLInput looks one character ahead in the current line and skips blanks before a token, so
 * the parser sees words and delimiters. Parse takes the text up to a '<' and lets the delimiter
 * behind it choose between start tag, end tag and declaration. A handler that returns true ends
 * the parse; markup that cannot be read ends in Fail.
 */
#include "xml/markup_parser.h"

#include "core/invalid_contents.h"
#include "xml/xml_entities.h"

namespace {
constexpr int kMostAttributes = 100000;  // of one tag

// Takes in all control characters, also the U+0000 that Peek gives for a line end.
bool IsSpace(char16_t c) {
    return c <= u' ';
}

// The question mark is not among them: the one that ends a declaration arrives as a word, which
// ParseStartTag relies on.
bool IsDelimiter(char16_t c) {
    return std::u16string_view(u"<>\"/!=").find(c) != std::u16string_view::npos;
}
}  // namespace

void RMLInput::SetEncoding(const RString& name) {
    if (reader) reader->SetCodec(REncoding::GetCodec(name));
}

bool RMLInput::Peek(char16_t& character) {
    // With a stream, the position right behind the line is its line end. For the line "ab", 0 and
    // 1 are characters, 2 is the line end, and only 3 fetches the next line. A text has no line
    // end and stops at 2.
    if (position > line.Length() || (!reader && position == line.Length())) {
        if (!reader || !reader->ReadLine(line)) {
            atEnd = true;
            return false;
        }
        position = 0;
    }
    character = position < line.Length() ? line[position] : u'\0';
    return true;
}

bool RMLInput::PeekNonSpace(char16_t& character) {
    while (Peek(character)) {
        if (!IsSpace(character)) return true;
        position++;
    }
    return false;
}

RString RMLInput::NextToken() {
    char16_t c;
    if (!PeekNonSpace(c)) return {};
    if (IsDelimiter(c)) return RString(c);
    const int start = position;
    while (position < line.Length() && !IsSpace(line[position]) && !IsDelimiter(line[position])) position++;
    return line.Mid(start, position - start);
}

char16_t RMLInput::ReadDelimiter() {
    char16_t c;
    // The end of the input gives 0 too, so the caller learns of it only from the empty token that
    // follows.
    if (!PeekNonSpace(c) || !IsDelimiter(c)) return 0;
    position++;
    return c;
}

char16_t RMLInput::ReadNonSpace() {
    char16_t c;
    if (!PeekNonSpace(c)) return 0;
    position++;
    return c;
}

RString RMLInput::ReadTextUntil(char16_t stop) {
    std::u16string text;
    char16_t c;
    while (Peek(c)) {
        // The stop is consumed but not returned. The end of the input ends the text as well,
        // without failing.
        position++;
        if (c == stop) break;
        if (!IsSpace(c))
            text += c;
        else if (text.empty() || text.back() != u' ')
            text += u' ';
    }
    return RString::FromWide(text);
}

RString RMLInput::ReadRawUntil(char16_t stop) {
    std::u16string text;
    char16_t c;
    while (Peek(c)) {
        position++;
        if (c == stop) return RString::FromWide(text);
        if (c != 0) text += c;
    }
    RMLParser::Fail("No ending delimiter found.");
}

RString RMLInput::ReadUntilSequence(std::u16string_view terminator) {
    std::u16string text;
    char16_t c;
    while (PeekNonSpace(c)) {
        if (!text.empty()) text += u' ';
        const size_t word = text.size();
        // No character is looked at twice, as a document may be one long word.
        while (position < line.Length() && !IsSpace(line[position])) {
            text += line[position++];
            if (text.size() < word + terminator.size() || !text.ends_with(terminator)) continue;
            text.resize(text.size() - terminator.size());
            // A terminator that is a word of its own also takes back the blank put before it: "a
            // ]]>" gives "a".
            if (word > 0 && text.size() == word) text.pop_back();
            return RString::FromWide(text);
        }
    }
    RMLParser::Fail("No ending delimiter found.");
}

void RMLParser::Fail(const char* detail) {
    ThrowInvalidContents(detail);
}

bool RMLParser::Parse(RMLInput& input) {
    for (bool anything = false;; anything = true) {
        // Decoded only after the split, so an escaped '<' never opens a tag.
        const RString text = RXmlEntityTable::Decode(input.ReadTextUntil(u'<'));
        if (!text.IsEmpty() && OnText(text)) return true;
        // Comes after the handler's call, so that text behind the last tag still reaches it.
        if (input.IsAtEnd()) return anything;
        switch (input.ReadDelimiter()) {
            case 0:
                if (ParseStartTag(input)) return true;
                break;
            case u'/':
                if (ParseEndTag(input)) return true;
                break;
            case u'!':
                ParseDeclaration(input);
                break;
        }
    }
}

bool RMLParser::ParseStartTag(RMLInput& input) {
    RXmlItem tag(input.NextToken());
    if (tag.GetName().IsEmpty()) Fail("No element name found.");
    RArray<RXmlItem::Attribute> attributes;
    bool opening = true, closing = false;
    char16_t delimiter;
    // Input that ends inside a tag cannot loop here: the delimiter is 0, the name is empty, and
    // the missing '=' fails.
    while ((delimiter = input.ReadDelimiter()) != u'>') {
        if (delimiter == u'/') {
            if (input.ReadDelimiter() != u'>') Fail("Invalid element finishing sequence.");
            closing = true;
            break;
        }
        if (delimiter != 0) Fail("Special character found where attribute expected.");
        const RString name = input.NextToken();
        if (name == "?") {
            if (input.ReadDelimiter() != u'>') Fail("Invalid special element sequence.");
            opening = false;
            closing = true;
            break;
        }
        if (input.ReadDelimiter() != u'=') Fail("Invalid character found where attribute expected.");
        const bool quoted = input.ReadDelimiter() == u'"';
        const RString value = quoted ? input.ReadRawUntil(u'"') : input.NextToken();
        if (attributes.Count() == kMostAttributes) Fail("Too many attributes.");
        // Decoded once its end is found, so an escaped quote does not end the value.
        attributes.Append({name, RXmlEntityTable::Decode(value)});
    }
    tag.SetAttributes(std::move(attributes));
    if (tag.GetName()[0] == u'?') {
        // With encoding='utf-8'?> the unquoted value runs up to the '>', question mark included.
        // Its second apostrophe is at 6, so Mid(1, 5) leaves utf-8.
        RString encoding = tag.GetAttribute("encoding");
        // Elsewhere an apostrophe is a character, but other programs write their declarations with them.
        if (encoding[0] == u'\'') encoding = encoding.Mid(1, encoding.Find(u'\'', 1) - 1);
        if (!encoding.IsEmpty()) input.SetEncoding(encoding);
        return false;
    }
    // When the handler ends the parse at the opening call, the closing one is not made.
    return (opening && OnElement(tag, false)) || (closing && OnElement(tag, true));
}

bool RMLParser::ParseEndTag(RMLInput& input) {
    const RXmlItem tag(input.NextToken());
    if (input.ReadDelimiter() != u'>') Fail("Invalid closing element syntax.");
    return OnElement(tag, true);
}

void RMLParser::ParseDeclaration(RMLInput& input) {
    switch (input.ReadNonSpace()) {
        case u'-':
            // Only the first dash is consumed by now; the second is read as part of the comment.
            input.ReadUntilSequence(u"-->");
            break;
        case u'[': {
            RString kind = input.ReadTextUntil(u'[');
            RString content = input.ReadUntilSequence(u"]]>");
            // Handed over undecoded, unlike other text: an ampersand here starts no reference.
            // Sections of other kinds are skipped.
            if (kind.EqualsNoCase("CDATA") && !content.IsEmpty()) OnText(content);
            break;
        }
        default:
            input.ReadRawUntil(u'>');
    }
}
