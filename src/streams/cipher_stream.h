#pragma once
#include <span>
#include <vector>

#include "streams/stream.h"

/// Turns what is written into cipher blocks on another stream, and such blocks back. There is no check of any
/// kind: a wrong key or damaged bytes give wrong bytes.
class RCryptoStream : public RStream {
public:
    void Write(const void* data, int count) override;
    /// Encodes the last, partly filled block, which is lost otherwise.
    void Finish();
    int Read(void* data, int count) override;

    virtual void SetKeyLength(int bits);
    virtual void SetKeyText(const RString& text);

protected:
    /// Chained blocks depend on those before them, and their last one may be short. Otherwise the last block
    /// is filled up with zeros.
    RCryptoStream(RStream& target, bool chained) : target(target), chained(chained) {}
    void SetBlockSizes(int plainSize, int cipherSize);
    virtual void EncodeBlock(std::span<const uint8_t> plain, std::span<uint8_t> cipher) = 0;
    virtual void DecodeBlock(std::span<const uint8_t> cipher, std::span<uint8_t> plain) = 0;

private:
    void CheckSizes() const;
    bool ReadBlock();

    RStream& target;
    const bool chained;
    std::vector<uint8_t> plain, cipher;
    std::vector<uint8_t> lastPlain, lastCipher;  // the full block before, for chaining
    size_t gathered = 0;                         // bytes of the block that is being written
    std::span<const uint8_t> ready;              // decoded bytes that nobody has read yet
};
