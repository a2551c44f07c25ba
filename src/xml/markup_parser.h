#pragma once
#include "streams/text_stream.h"
#include "xml/xml_item.h"

/// Characters for the markup parser: the lines of a stream, or one text.
class RMLInput {
public:
    explicit RMLInput(const RString& text) : line(text) {}
    explicit RMLInput(RStreamReader& reader) : reader(&reader) {}

    /// Decodes the lines that follow; a text is past its decoding.
    void SetEncoding(const RString& name);
    /// Whether an operation asked for more than there was.
    bool IsAtEnd() const { return atEnd; }

    /// A word, or a delimiter that stays unread; empty at the end.
    RString NextToken();
    /// The next delimiter, or 0 before a word, which stays unread.
    char16_t ReadDelimiter();
    char16_t ReadNonSpace();
    /// The text up to `stop`, each run of blanks and line ends as one blank.
    RString ReadTextUntil(char16_t stop);
    /// The characters up to `stop`, which has to come; line ends between them are left out.
    RString ReadRawUntil(char16_t stop);
    /// The words up to `terminator`, which has to come and ends inside one word.
    RString ReadUntilSequence(std::u16string_view terminator);

private:
    /// The next character, still unread. A line end is U+0000.
    bool Peek(char16_t& character);
    bool PeekNonSpace(char16_t& character);

    RStreamReader* reader = nullptr;
    RString line;
    int position = 0;
    bool atEnd = false;
};

/// Splits markup into tags and texts. It takes XML and much that is less strict, such as attributes without
/// quotes, and checks no nesting: that is up to the handlers.
class RMLParser {
public:
    virtual ~RMLParser() = default;
    /// Whether there was any markup.
    bool Parse(RMLInput& input);
    /// Reports contents that cannot be read.
    [[noreturn]] static void Fail(const char* detail);

protected:
    /// Gets a tag with its attributes. A tag that closes itself comes twice. True ends the parse.
    virtual bool OnElement(const RXmlItem& tag, bool closing) = 0;
    virtual bool OnText(const RString&) { return false; }

private:
    // Both return true when a handler ends the parse.
    bool ParseStartTag(RMLInput& input);
    bool ParseEndTag(RMLInput& input);
    void ParseDeclaration(RMLInput& input);
};
