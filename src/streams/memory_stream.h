#pragma once
#include <string_view>

#include "core/buffer.h"
#include "streams/stream.h"

/// Growable bytes in memory. Streams share a block until one of them writes.
class RMemoryStream : public RStream {
public:
    RMemoryStream();
    /// Reads bytes that the caller keeps; nothing is copied.
    RMemoryStream(const void* data, int count);

    void Clear();
    void Attach(void* data, int count);
    void AttachShared(const RSharedBufferPtr& block);
    /// The shared block; only the first `GetSize` bytes of it are valid.
    RSharedBufferPtr GetBuffer() const { return block; }
    /// Makes room for so many bytes, and cuts off what stands behind them.
    void Reserve(int count);
    void Compact();
    const uint8_t* GetData() const { return block->Data(); }
    const uint8_t* GetCurrentData() const { return GetData() + position; }
    std::string_view GetBytes() const { return {reinterpret_cast<const char*>(GetData()), size_t(size)}; }

    void Write(const void* data, int count) override;
    int Read(void* data, int count) override;
    using RStream::ReadLine;
    /// A zero byte ends no line here.
    RLineStatus ReadLine(char* buffer, int bufferSize) override;
    void Seek(int64_t offset, RSeekOrigin origin = RSeekOrigin::Begin) override;
    int64_t GetPosition() const override { return position; }
    int64_t GetSize() const override { return size; }
    void Flush() override {}
    bool IsEnd() const override { return position >= size; }

private:
    void MakeOwn();
    void Grow(int count);

    RSharedBufferPtr block;
    int size = 0;
    int position = 0;
};
