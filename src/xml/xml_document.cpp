/*
 * Loads and saves a document of three parts in a row: a header with two sizes, the compressed
 * element tree and one block of data. Both ways of loading end in SetContents, which cuts the
 * block into attachments by the offsets and sizes in the tree. Attachments unpack their bytes only
 * when they are read. Saving packs the tree anew and writes the block as it was loaded.
 */
#include "xml/xml_document.h"

#include <algorithm>
#include <bit>

#include "core/exception.h"
#include "core/string_format.h"
#include "core/translate.h"

namespace {
// Read and written as raw memory, so the order and types of the fields are the file format: 12
// bytes, with xmlSize counting the compressed tree.
struct Header {
    int32_t reserved = 0;
    int32_t xmlSize = 0;
    int32_t dataSize = 0;
};
static_assert(std::endian::native == std::endian::little, "documents are stored little-endian");

Header ReadHeader(RStream& source) {
    Header header;
    source.ReadExactly(&header, sizeof header);
    // Both sizes serve as lengths and offsets later on, so a negative one has to stop here.
    if (header.xmlSize < 0 || header.dataSize < 0) RStream::ThrowReadError();
    return header;
}

/// In pieces, as a damaged length may be far longer than the stream.
void CopyExactly(RStream& source, RMemoryStream& target, int count) {
    char piece[4096];
    for (int size; count > 0; count -= size) {
        // A count of 10000 makes pieces of 4096, 4096 and 1808 bytes.
        size = std::min<int>(count, sizeof piece);
        source.ReadExactly(piece, size);
        target.Write(piece, size);
    }
    target.Seek(0);
}
}  // namespace

RXmlAttachment::RXmlAttachment(const RXmlItem& item, const uint8_t* data, int size)
    : id(item.GetRequiredAttribute("id")), item(item), bytes(data, size) {}

RStream& RXmlAttachment::Open() {
    // Works on the members, so there is one reading position for the whole attachment; Read makes
    // streams of its own instead.
    bytes.Seek(0);
    return Unpacked(bytes, inflated);
}

void RXmlAttachment::Read(const std::function<void(RStream& bytes)>& read) const {
    RMemoryStream stored(bytes.GetData(), static_cast<int>(bytes.GetSize()));
    RZLibStream inflater;
    read(Unpacked(stored, inflater));
}

void RXmlAttachment::CopyTo(RStream& target) const {
    Read([&](RStream& stream) { stream.CopyTo(target); });
}

void RXmlAttachment::LendTo(RMemoryStream& target) const {
    if (!IsCompressed()) return target.AttachShared(bytes.GetBuffer());
    target.Clear();
    CopyTo(target);
    target.Seek(0);
}

RStream& RXmlAttachment::Unpacked(RStream& stored, RZLibStream& inflater) const {
    if (!IsCompressed()) return stored;
    inflater.Init(stored, false);
    // Set anew with each use, as a small piece can unpack to far more than memory holds.
    inflater.SetLimit(64 << 20);
    return inflater;
}

void RXmlDocument::LoadFromMemoryStream(RMemoryStream& source) {
    const Header header = ReadHeader(source);
    const int64_t start = source.GetPosition();
    const int64_t dataStart = start + header.xmlSize;
    // For a document at position 0 with sizes 100 and 50, the tree starts at 12 and the data at
    // 112, and the stream needs 162 bytes. The sum is made in 64 bits, so large sizes cannot wrap
    // around.
    if (dataStart + header.dataSize > source.GetSize()) RStream::ThrowReadError();
    // Has to come before the Seek, as it takes the data at the current position.
    RMemoryStream xml(source.GetCurrentData(), header.xmlSize);
    source.Seek(dataStart);
    SetContents(xml, source.GetBuffer(), static_cast<int>(dataStart), header.dataSize);
}

void RXmlDocument::LoadFromStream(RStream& source) {
    const Header header = ReadHeader(source);
    RMemoryStream xml, data;
    CopyExactly(source, xml, header.xmlSize);
    CopyExactly(source, data, header.dataSize);
    SetContents(xml, data.GetBuffer(), 0, header.dataSize);
}

void RXmlDocument::SetContents(RStream& xml, const RSharedBufferPtr& newBlock, int start, int size) {
    RXmlItem tree;
    tree.LoadFromCompressedStream(xml);
    RList<RXmlAttachment> found;
    for (const RXmlItem& item : tree.GetOrAddSubItem("resources").GetSubItems()) {
        if (!item.GetName().StartsWithNoCase("resource")) continue;
        const int64_t pieceSize = item.GetRequiredAttribute("size").ToInteger();
        const int64_t offset = item.GetRequiredAttribute("offset").ToInteger();
        // Compares without adding the two, since a sum of numbers from the file could overflow.
        // With a block of 100 and an offset of 90, a piece of 20 fails because only 10 are left.
        // An empty piece at 100 passes.
        if (offset < 0 || pieceSize < 0 || offset > size || pieceSize > size - offset)
            RStream::ThrowReadError();
        found.Append(std::make_unique<RXmlAttachment>(item, newBlock->Data() + start + offset,
                                                      static_cast<int>(pieceSize)));
    }
    // Whatever can fail in the new contents has been checked by now, so a bad document leaves the
    // old one in place. The attachments refer to items of this tree, so it has to be moved: the
    // items of a copy would be others.
    RXmlItem::operator=(std::move(tree));
    attachments = std::move(found);
    block = newBlock;
    dataStart = start;
    dataSize = size;
}

RXmlAttachment* RXmlDocument::FindAttachment(const RString& id) const {
    for (RXmlAttachment& attachment : attachments)
        if (attachment.GetId().EqualsNoCase(id)) return &attachment;
    return nullptr;
}

RXmlAttachment& RXmlDocument::GetAttachment(const RString& id) const {
    if (RXmlAttachment* found = FindAttachment(id)) return *found;
    throw RException(RStringFormat(RTranslate("Cannot find requested resource ({0}).")) << id);
}

void RXmlDocument::SaveToStream(RStream& target) const {
    RMemoryStream xml;
    SaveToCompressedStream(xml);
    const Header header{0, static_cast<int32_t>(xml.GetSize()), dataSize};
    target.Write(&header, sizeof header);
    target.Write(xml.GetData(), header.xmlSize);
    // The offsets in the tree count from the start of the data, so they hold even if the tree's
    // packed length changes. After Clear there is no block to ask, only a size of 0.
    if (dataSize > 0) target.Write(block->Data() + dataStart, dataSize);
}

void RXmlDocument::Clear() {
    const RString name = GetName();
    RXmlItem::Clear();
    SetName(name);
    attachments.Clear();
    block.Release();
    dataSize = 0;
}
