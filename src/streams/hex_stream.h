#pragma once
#include "streams/stream.h"

/// Turns bytes into upper-case hexadecimal text on another stream, and such text back into bytes.
class RHexaStream : public RStream {
public:
    explicit RHexaStream(RStream& inner) : inner(inner) {}
    /// The rest of a stream as hexadecimal text.
    static RString ToHexString(RStream& stream, bool rewind = false);

    void Write(const void* data, int count) override;
    int Read(void* data, int count) override;
    void Seek(int64_t offset, RSeekOrigin origin = RSeekOrigin::Begin) override {
        inner.Seek(offset * 2, origin);
    }
    int64_t GetPosition() const override { return inner.GetPosition() / 2; }
    int64_t GetSize() const override { return inner.GetSize() / 2; }
    void Flush() override { inner.Flush(); }
    bool IsEnd() const override { return inner.IsEnd(); }

private:
    RStream& inner;
};
