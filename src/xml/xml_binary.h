#pragma once
#include "streams/stream.h"
#include "xml/xml_item.h"

// Binary data as the upper-case hexadecimal text of an element, compressed on request. The text does not tell
// which: whoever owns the element knows.

/// Sets the item's text to the whole stream.
void StreamToCompressedHexString(RXmlItem& item, RStream& stream, bool compress);
void BinaryToCompressedHexString(RXmlItem& item, const void* data, int count, bool compress);

/// Writes the bytes where the stream stands and leaves it there, ready to read them.
void CompressedHexStringToStream(const RXmlItem& item, RStream& stream, bool compressed);
/// Fills exactly `count` bytes from compressed text. Plain text may be shorter: the rest stays as it was.
void CompressedHexStringToBinary(const RXmlItem& item, void* data, int count, bool compressed);

/// Keeps a whole tree inside the text of one element.
void SaveToItemText(RXmlItem& item, const RXmlItem& tree, bool compress);
void LoadXmlFromCompressedText(const RXmlItem& item, RXmlItem& tree, bool compressed);
