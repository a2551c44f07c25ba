#include "streams/memory_stream.h"

#include <algorithm>
#include <cstring>

#include "core/exception.h"

RMemoryStream::RMemoryStream() {
    Clear();
}

RMemoryStream::RMemoryStream(const void* data, int count) {
    Attach(const_cast<void*>(data), count);
}

void RMemoryStream::Clear() {
    block = RSharedBufferPtr::Make();
    size = position = 0;
}

void RMemoryStream::Attach(void* data, int count) {
    AttachShared(RSharedBufferPtr::Make(RBuffer::Borrow(static_cast<uint8_t*>(data), count)));
}

void RMemoryStream::AttachShared(const RSharedBufferPtr& shared) {
    block = shared;
    size = block->Size();
    position = 0;
}

void RMemoryStream::MakeOwn() {
    if (block.IsUnique()) return;
    block =
        RSharedBufferPtr::Make(RBuffer(std::vector<uint8_t>(block->Data(), block->Data() + block->Size())));
}

void RMemoryStream::Reserve(int count) {
    Grow(count);
    size = std::clamp(count, 0, size);
    position = std::min(position, size);
}

void RMemoryStream::Grow(int count) {
    const int capacity = block->Size();
    if (count <= capacity) return;
    MakeOwn();
    block->Resize(static_cast<int>(std::clamp<int64_t>(int64_t(capacity) * 2, count, INT32_MAX)));
}

void RMemoryStream::Compact() {
    if (size == block->Size()) return;
    MakeOwn();
    block->Resize(size);
}

void RMemoryStream::Write(const void* data, int count) {
    if (count <= 0) return;
    const int64_t end = int64_t(position) + count;
    if (end > INT32_MAX) throw RException("Out of memory.");
    MakeOwn();
    Grow(static_cast<int>(end));
    std::memcpy(block->Data() + position, data, count);
    position = static_cast<int>(end);
    size = std::max(size, position);
}

int RMemoryStream::Read(void* data, int count) {
    count = std::clamp(count, 0, size - position);
    if (count > 0) std::memcpy(data, block->Data() + position, count);
    position += count;
    return count;
}

RLineStatus RMemoryStream::ReadLine(char* buffer, int bufferSize) {
    *buffer = 0;
    if (IsEnd()) return RLineStatus::NothingLeft;
    int length = 0;
    for (char byte; length + 1 < bufferSize;) {
        if (Read(&byte, 1) < 1 || byte == '\n') return RLineStatus::LineEnd;
        if (byte == '\r') continue;
        buffer[length++] = byte;
        buffer[length] = 0;
    }
    return RLineStatus::BufferFull;
}

void RMemoryStream::Seek(int64_t offset, RSeekOrigin origin) {
    CheckOrigin(origin);
    if (origin == RSeekOrigin::Current) offset += position;
    if (origin == RSeekOrigin::End) offset += size;
    position = static_cast<int>(std::clamp<int64_t>(offset, 0, size));
}
