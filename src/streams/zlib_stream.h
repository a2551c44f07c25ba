#pragma once
#include <array>
#include <memory>

#include "streams/stream.h"

struct z_stream_s;

/// Compresses what is written into another stream, or decompresses what it reads from one (zlib format).
class RZLibStream : public RStream {
public:
    RZLibStream();
    RZLibStream(RStream& stream, bool compress, int quality = 100);
    /// Compressed data that was not terminated stays incomplete.
    ~RZLibStream() override;

    /// `quality` 1 to 100 stands for zlib's levels 0 to 9.
    void Init(RStream& stream, bool compress, int quality = 100);
    /// Writes the end of the compressed data; required after the last `Write`.
    void Terminate();
    void Close();
    /// Reading throws when the data grows beyond this size.
    void SetLimit(int64_t bytes) { limit = bytes; }
    /// Whether the end of the compressed data was read and its checksum fits.
    bool IsComplete() const { return complete; }

    void Write(const void* data, int count) override;
    /// Throws on damaged data, and when asked for more after it has delivered less than it was asked for.
    int Read(void* data, int count) override;
    /// Counts uncompressed bytes.
    int64_t GetPosition() const override { return total; }
    void Flush() override;
    bool IsEnd() const override;
    RStream* GetSubstream() const override { return stream; }

private:
    struct Release {
        bool compressing;
        void operator()(z_stream_s* state) const;
    };
    void Deflate(int flush);

    RStream* stream = nullptr;  // where the compressed bytes are
    std::unique_ptr<z_stream_s, Release> state;
    std::array<unsigned char, 4096> buffer;  // compressed bytes on their way
    int64_t total = 0, limit = INT64_MAX;
    bool compressing = false;
    bool complete = false;
    bool endedFull = false;
};
