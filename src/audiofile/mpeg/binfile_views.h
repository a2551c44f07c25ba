#pragma once
#include "audiofile/mpeg/binfile.h"

class RStream;

namespace mp3dec {

/// Reads a stream, whose exceptions pass through.
class binfileRStream final : public binfile {
public:
    explicit binfileRStream(RStream& stream, bool seekable = false);

private:
    int32_t devclose() override { return 0; }
    int32_t devread(uint8_t* buffer, int32_t count) override;
    int32_t devpeek(uint8_t* buffer, int32_t count) override;
    int32_t devseek(int32_t position) override;

    RStream& stream;
};

/// A window onto a range of another binfile.
class abinfile final : public binfile {
public:
    ~abinfile() override { close(); }
    /// -1 when the source is closed, or cannot seek and does not stand at the offset.
    int32_t open(binfile& source, int32_t offset, int32_t length);

private:
    int32_t devread(uint8_t* buffer, int32_t count) override;
    int32_t devpeek(uint8_t* buffer, int32_t count) override;
    int32_t devwrite(const uint8_t* buffer, int32_t count) override;
    int32_t devseek(int32_t position) override;
    /// Takes the source to the window's position and tells how many of the bytes lie inside.
    int32_t reach(int32_t count);

    binfile* source = nullptr;
    int32_t start = 0, size = 0, at = 0;
};

}  // namespace mp3dec
