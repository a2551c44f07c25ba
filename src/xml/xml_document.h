#pragma once
#include <functional>

#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"
#include "xml/xml_item.h"

/// One named piece of a document's data. It lives as long as the document keeps its contents. Reading throws
/// when compressed data grows beyond 64 MB.
class RXmlAttachment {
public:
    RXmlAttachment(const RXmlItem& item, const uint8_t* data, int size);

    const RString& GetId() const { return id; }
    /// The element that describes the attachment.
    const RXmlItem& GetItem() const { return item; }
    /// The bytes from their start, as they were before they were compressed. Ends what was read before.
    RStream& Open();
    // The same bytes for any number of threads at once.
    /// Unpacks no more than `read` asks for.
    void Read(const std::function<void(RStream& bytes)>& read) const;
    void CopyTo(RStream& target) const;
    /// The same for a stream that is only read, and ends before the document: it copies only to unpack.
    void LendTo(RMemoryStream& target) const;

private:
    bool IsCompressed() const { return item.GetAttribute("compressed").ToInteger() != 0; }
    RStream& Unpacked(RStream& stored, RZLibStream& inflater) const;

    RString id;
    const RXmlItem& item;
    RMemoryStream bytes;
    RZLibStream inflated;
};

/// An element tree with one block of data, of which the sub-items of "resources" name pieces.
class RXmlDocument : public RXmlItem {
public:
    /// Shares the stream's memory; nothing is copied.
    void LoadFromMemoryStream(RMemoryStream& source);
    void LoadFromStream(RStream& source);
    void SaveToStream(RStream& target) const;
    /// Keeps the name.
    void Clear();

    const RList<RXmlAttachment>& GetAttachments() const { return attachments; }
    /// The first of this name, whatever its case; null, or an exception, when there is none.
    RXmlAttachment* FindAttachment(const RString& id) const;
    RXmlAttachment& GetAttachment(const RString& id) const;

private:
    void SetContents(RStream& xml, const RSharedBufferPtr& newBlock, int start, int size);

    RSharedBufferPtr block;  // holds the data from `dataStart` on
    int dataStart = 0;
    int dataSize = 0;
    RList<RXmlAttachment> attachments;
};
