/*
 * Declares a stream that digests what is written to it, in blocks of 64 bytes, and two digests
 * that supply the step for one block. Write the data, finish, then ask for the digest; before the
 * finish the state is only an intermediate one.
 */
#pragma once
#include <array>

#include "streams/stream.h"

/// Takes bytes and gives their digest.
class RHashStream : public RStream {
public:
    void Write(const void* data, int count) override;
    /// Completes the digest; a new one begins with `Reset`.
    void Finish();
    void Reset();

    int GetDigestSize() const { return digestWords * 4; }
    void WriteDigest(RStream& target) const;
    /// Upper-case hexadecimal text.
    RString GetDigestHex() const;

protected:
    explicit RHashStream(int digestWords) : digestWords(digestWords) { Reset(); }
    virtual void ProcessBlock(const std::array<uint32_t, 16>& words) = 0;

    // RIPEMD-160 uses all five words, MD5 the first four.
    std::array<uint32_t, 5> state;

private:
    const int digestWords;
    std::array<unsigned char, 64> block;
    // Bytes waiting in `block`, fewer than 64 between calls.
    int fill = 0;
    uint64_t total = 0;  // bytes
};

class RMD5Stream : public RHashStream {
public:
    RMD5Stream() : RHashStream(4) {}
    static RString HashText(const RString& text);

protected:
    void ProcessBlock(const std::array<uint32_t, 16>& words) override;
};

/// RIPEMD-160.
class RRIPEMDStream : public RHashStream {
public:
    RRIPEMDStream() : RHashStream(5) {}

protected:
    void ProcessBlock(const std::array<uint32_t, 16>& words) override;
};
