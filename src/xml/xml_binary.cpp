/*
 * Turns binary data into the hexadecimal text of an element and back. Storing deflates first, if
 * asked to, and then writes the digits; loading chains the streams the other way round, so that
 * bytes are unpacked as they are read. Whole trees take the same road through a memory stream.
 */
#include "xml/xml_binary.h"

#include "core/exception.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"

void StreamToCompressedHexString(RXmlItem& item, RStream& stream, bool compress) {
    if (!compress) return item.SetText(RHexaStream::ToHexString(stream, true));
    RMemoryStream compressed;
    RZLibStream deflating(compressed, true);
    stream.Seek(0);
    stream.CopyTo(deflating);
    // Deflating holds back output until it is finished; without this the text would lack its end.
    deflating.Terminate();
    item.SetText(RHexaStream::ToHexString(compressed, true));
}

void BinaryToCompressedHexString(RXmlItem& item, const void* data, int count, bool compress) {
    RMemoryStream stream(data, count);
    StreamToCompressedHexString(item, stream, compress);
}

namespace {
/// Hands the bytes of the item's text to `read`, as a stream.
template <class Read>
void ReadHexText(const RXmlItem& item, bool compressed, Read read) {
    // These locals live only as long as the call, so the reader has to be done with its stream
    // when it returns.
    const std::string text = item.GetText().ToUTF8();
    RMemoryStream characters(text.data(), static_cast<int>(text.size()));
    RHexaStream bytes(characters);
    if (!compressed) return read(bytes);
    RZLibStream inflating(bytes, false);
    read(inflating);
}
}  // namespace

void CompressedHexStringToStream(const RXmlItem& item, RStream& stream, bool compressed) {
    const int64_t start = stream.GetPosition();
    ReadHexText(item, compressed, [&](RStream& bytes) { bytes.CopyTo(stream); });
    stream.Seek(start);
}

void CompressedHexStringToBinary(const RXmlItem& item, void* data, int count, bool compressed) {
    ReadHexText(item, compressed, [&](RStream& bytes) {
        // Only too few bytes are noticed: with a count of 16, compressed text that holds 20 bytes
        // gives its first 16 without complaint.
        if (bytes.Read(data, count) < count && compressed)
            throw RException("Value doesn't have correct format.");
    });
}

void SaveToItemText(RXmlItem& item, const RXmlItem& tree, bool compress) {
    RMemoryStream stream;
    tree.SaveToStream(stream);
    StreamToCompressedHexString(item, stream, compress);
}

void LoadXmlFromCompressedText(const RXmlItem& item, RXmlItem& tree, bool compressed) {
    RMemoryStream stream;
    // Only the digits are undone here, even for a compressed tree, as LoadFromCompressedStream
    // does the unpacking itself.
    CompressedHexStringToStream(item, stream, false);
    if (compressed)
        tree.LoadFromCompressedStream(stream);
    else
        tree.LoadFromStream(stream);
}
