/*
 * Fetches a block in one go, after checking its stated size against what the stream still holds.
 */
#include "audiofile/readers.h"

std::vector<uint8_t> ReadBlock(RStream& stream, int64_t count, const char* detail) {
    if (count < 0 || count > INT32_MAX || count > stream.GetSize() - stream.GetPosition())
        ThrowInvalidContents(detail);
    std::vector<uint8_t> block(count);
    if (stream.Read(block.data(), static_cast<int>(count)) != count) ThrowInvalidContents(detail);
    return block;
}
