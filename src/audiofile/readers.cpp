#include "audiofile/readers.h"

#include "core/translate.h"

void FailInvalidFile(const char* detail) {
    throw RException(RTranslate("Invalid file contents. ") + RTranslate(detail), 256);
}

std::vector<uint8_t> ReadBlock(RStream& stream, int64_t count, const char* detail) {
    if (count < 0 || count > INT32_MAX || count > stream.GetSize() - stream.GetPosition())
        FailInvalidFile(detail);
    std::vector<uint8_t> block(count);
    if (stream.Read(block.data(), static_cast<int>(count)) != count) FailInvalidFile(detail);
    return block;
}
