/*
 * Loads and saves item trees through streams, files, compressed data and the clipboard. The markup
 * parser reports tags and texts, XmlParser hangs them below a root of its own, and the load
 * methods move that root into the item when nothing has failed, which is why a failed load changes
 * nothing. Plain loads end in LoadFromStream, and saves end in SaveToStream. Files are written
 * through a stream that takes the place of the old one at Commit.
 */
#include "core/clipboard.h"
#include "core/invalid_contents.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"
#include "xml/markup_parser.h"

namespace {
/// Builds a tree below its root.
class XmlParser : public RMLParser {
public:
    /// Reads a document, of which the root keeps the name where there is no element. True when there was
    /// markup. A stream that fails before the root element ends throws.
    bool Load(RStream& stream) {
        RStreamReader reader(stream);
        RMLInput input(reader);
        bool markup = false;
        try {
            markup = Parse(input);
        } catch (const RException&) {
            // Text that breaks off with the stream is no fault of its own.
            if (!reader.GetError()) throw;
        }
        // Once the root element is closed, a failing stream does no harm. Before that its own
        // error is thrown, as it tells more than the parse error that it caused.
        if (reader.GetError() && !IsComplete()) throw *reader.GetError();
        return markup;
    }
    bool HasElement() const { return hasElement; }
    // `current` is null before the root element as well as behind it; `hasElement` tells the two
    // apart.
    bool IsComplete() const { return hasElement && !current; }
    RXmlItem root;
    int64_t elementsLeft = INT64_MAX, attributesLeft = INT64_MAX;

protected:
    bool OnElement(const RXmlItem& tag, bool closing) override {
        if (!closing) {
            // 256 levels pass and the 257th fails, the same bound that WriteItem keeps.
            if (++depth > RXmlItem::kDeepest) Fail("Too many elements inside each other.");
            if (--elementsLeft < 0) Fail("Too many elements.");
            if ((attributesLeft -= tag.GetAttributes().Count()) < 0) Fail("Too many attributes.");
            CheckName(tag.GetName());
            for (const RXmlItem::Attribute& attribute : tag.GetAttributes()) CheckName(attribute.name);
            if (current)
                current = &current->AddSubItem(std::make_unique<RXmlItem>(tag));
            else
                *(current = &root) = tag;
            hasElement = true;
            return false;
        }
        // Case does not matter: a closing "Gain" ends "gain". A closing tag with nothing open
        // fails too.
        if (!current || !current->GetName().EqualsNoCase(tag.GetName()))
            Fail("Invalid closing element name.");
        // The root has no parent, so `current` becomes null at its closing tag and the result is
        // true.
        current = current->GetParent();
        depth--;
        return !current;
    }
    bool OnText(const RString& text) override {
        // Blanks between elements are layout. They must not count as text, least of all outside
        // the root, where text throws.
        RString piece = text;
        piece.Trim();
        if (piece.IsEmpty()) return false;
        if (!current) throw RException("Text outside of any element.");
        current->AppendText(piece);
        return false;
    }

private:
    /// A value may lose a character when it is written. A name that did would make a whole file unreadable.
    static void CheckName(const RString& name) {
        if (!(RString::FromUTF8(name.ToUTF8()) == name)) Fail("Invalid name.");
    }

    RXmlItem* current = nullptr;
    int depth = 0;
    bool hasElement = false;
};

void ThrowNoElements() {
    throw RException("The XML does not contain any elements.");
}
}  // namespace

bool RXmlItem::LoadFromStream(RStream& stream, bool* isWhole) {
    XmlParser parser;
    parser.root.SetName(name);
    const bool markup = parser.Load(stream);
    if (isWhole) *isWhole = parser.IsComplete();
    // Markup without an element passes when the item had a name before, and throws when it had
    // none.
    if (markup && parser.root.GetName().IsEmpty()) ThrowNoElements();
    *this = std::move(parser.root);
    return markup;
}

void RXmlItem::LoadFromCompressedStream(RStream& stream) {
    const int64_t start = stream.GetPosition();
    std::optional<RException> compressedError;
    try {
        XmlParser parser;
        RZLibStream inflating(stream, false);
        // A few kilobytes from a stranger can grow into gigabytes.
        inflating.SetLimit(64 << 20);
        parser.elementsLeft = 1'000'000;
        parser.attributesLeft = 4'000'000;
        parser.Load(inflating);
        if (parser.HasElement()) {
            // The checksum stands behind the document.
            char rest[4096];
            while (!inflating.IsComplete()) inflating.Read(rest, sizeof rest);
            *this = std::move(parser.root);
            return;
        }
    } catch (const RException& exception) {
        // Kept and not thrown yet, as the bytes may be plain XML.
        compressedError = exception;
    }

    stream.Seek(start);
    XmlParser parser;
    try {
        parser.Load(stream);
    } catch (const RException&) {
        // With an element found this is plain XML, and its own fault counts. Otherwise the error
        // of the compressed attempt tells more.
        if (parser.HasElement() || !compressedError) throw;
    }
    if (!parser.HasElement()) {
        if (compressedError) throw *compressedError;
        ThrowNoElements();
    }
    *this = std::move(parser.root);
}

void RXmlItem::SaveToCompressedStream(RStream& stream, const RString& encoding) const {
    RZLibStream deflating(stream, true);
    SaveToStream(deflating, true, encoding);
    deflating.Terminate();
}

void RXmlItem::LoadFromFile(const RString& path, bool* isWhole) {
    RStdFileStream file(path, RStdFileStream::Mode::Read);
    LoadFromStream(file, isWhole);
}

void RXmlItem::LoadFromWholeFile(const RString& path) {
    // A separate item, so that a file that ends early leaves this one alone. An empty file counts
    // as ending early.
    RXmlItem read;
    bool isWhole = false;
    read.LoadFromFile(path, &isWhole);
    if (!isWhole) ThrowInvalidContents("The file ends too early.");
    *this = std::move(read);
}

void RXmlItem::SaveToFile(const RString& path, bool compact, const RString& encoding) const {
    RReplacingFileStream file(path);
    SaveToStream(file, compact, encoding);
    // Not reached when writing throws, and so the old file stays.
    file.Commit();
}

void RXmlItem::SaveToCompressedFile(const RString& path, const RString& encoding) const {
    RReplacingFileStream file(path);
    SaveToCompressedStream(file, encoding);
    file.Commit();
}

void RXmlItem::LoadFromClipboard(uint32_t format) {
    const RBuffer bytes = RClipboard::GetData(format);
    RMemoryStream stream(bytes.Data(), bytes.Size());
    LoadFromStream(stream);
}

void RXmlItem::SaveToClipboard(uint32_t format) const {
    RMemoryStream stream;
    SaveToStream(stream);
    stream.Compact();
    RClipboard::SetData(format, *stream.GetBuffer());
}
