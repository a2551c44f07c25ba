/*
 * Writes an item tree as XML: the declaration, then the root element, from which WriteItem goes
 * down by calling itself. What it puts together passes through Put, which drops characters that
 * would spoil the file. For people, tags and pieces of text stand on indented lines; in the
 * compact layout a line ends just behind the root and its direct sub-items.
 */
#include <algorithm>

#include "streams/text_stream.h"
#include "xml/xml_entities.h"
#include "xml/xml_item.h"

namespace {
// At depth 40 there are still 32 tabs, so that deep trees do not consist mostly of indentation.
constexpr int kDeepestIndentation = 32;
constexpr size_t kLineLength = 60;  // after that many characters a text breaks at the next blank

std::u16string Tabs(int depth) {
    return std::u16string(std::min(depth, kDeepestIndentation), u'\t');
}

/// Writes elements in lines for people, or compact.
class ElementWriter {
public:
    ElementWriter(RStreamWriter& writer, bool compact) : writer(writer), compact(compact) {}
    void WriteItem(const RXmlItem& item, int depth);

private:
    void WriteText(const RString& text, const std::u16string& indentation);
    void Put(std::u16string_view text);

    RStreamWriter& writer;
    const bool compact;
};

/// Leaves out what the codecs would turn into a quotation mark or swallow together with one: a name that came
/// from elsewhere must not make the whole file unreadable.
void ElementWriter::Put(std::u16string_view text) {
    const auto isHigh = [](char16_t c) { return c >= 0xD800 && c < 0xDC00; };
    const auto isLow = [](char16_t c) { return c >= 0xDC00 && c < 0xE000; };
    size_t start = 0;
    // `start` is the first character not yet written. For "a", a lone half and "b", the half at 1
    // writes "a" and moves `start` to 2, and the last call writes "b".
    for (size_t i = 0; i < text.size(); i++) {
        if (!isHigh(text[i]) && !isLow(text[i])) continue;
        const bool pair = isHigh(text[i]) && i + 1 < text.size() && isLow(text[i + 1]);
        const size_t length = pair ? 2 : 1;
        // U+10FE01 to U+10FEFF stand for raw bytes.
        if (!pair || (text[i] == 0xDBFF && text[i + 1] >= 0xDE00 && text[i + 1] <= 0xDEFF)) {
            writer.WriteText(text.substr(start, i - start));
            start = i + length;
        }
        // Skips the second half of a pair, which would count as a lone one in the next round.
        i += length - 1;
    }
    writer.WriteText(text.substr(start));
}

void ElementWriter::WriteItem(const RXmlItem& item, int depth) {
    if (depth >= RXmlItem::kDeepest) throw RException("Too many elements inside each other.");
    if (item.GetName().IsEmpty()) throw RException("XML entity cannot have empty name.");
    const std::u16string name = item.GetName().ToWide();
    const std::u16string indentation = compact ? u"" : Tabs(depth);
    const char16_t* lineEnd = !compact || depth < 2 ? u"\n" : u"";

    std::u16string tag = indentation + u'<' + name;
    for (const RXmlItem::Attribute& attribute : item.GetAttributes())
        tag += u' ' + attribute.name.ToWide() + u"=\"" + RXmlEntityTable::Escape(attribute.value) + u'"';
    if (item.GetSubItems().IsEmpty() && item.GetText().IsEmpty()) return Put(tag + u"/>" + lineEnd);

    Put(tag + (compact ? u">" : u">\n"));
    // Text comes before the sub-items, wherever it stood among them when it was read.
    if (!item.GetText().IsEmpty()) WriteText(item.GetText(), indentation + u'\t');
    for (const RXmlItem& subItem : item.GetSubItems()) WriteItem(subItem, depth + 1);
    Put(indentation + u"</" + name + u'>' + lineEnd);
}

void ElementWriter::WriteText(const RString& text, const std::u16string& indentation) {
    const std::u16string escaped = RXmlEntityTable::Escape(text);
    if (compact) return Put(escaped);
    // With 130 characters and blanks at 50, 70 and 125, the first search starts at 60 and breaks
    // at 70. The next starts at 131 and finds nothing, so the rest from 71 on is one line. The
    // blank itself gives way to the line break.
    for (size_t start = 0, end; start <= escaped.size(); start = end + 1) {
        end = std::min(escaped.find(u' ', start + kLineLength), escaped.size());
        Put(indentation + escaped.substr(start, end - start) + u'\n');
    }
}
}  // namespace

void RXmlItem::SaveToStream(RStream& stream, bool compact, const RString& encoding) const {
    RStreamWriter writer(stream, REncoding::GetCodec(encoding));
    writer.WriteLine("<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>");
    ElementWriter(writer, compact).WriteItem(*this, 0);
    writer.Close();
}
