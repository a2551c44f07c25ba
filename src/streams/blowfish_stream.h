#pragma once
#include <array>

#include "streams/cipher_stream.h"

/// The Blowfish cipher with chained blocks. The result is as long as what went in.
class RBlowfishStream : public RCryptoStream {
public:
    explicit RBlowfishStream(RStream& target);

    // One of these comes before the first block.
    void GenerateKeys();
    void LoadKey(RStream& source);
    /// The low bytes of at most 56 characters.
    void SetKeyText(const RString& text) override;
    void SaveKey(RStream& target) const;

protected:
    void EncodeBlock(std::span<const uint8_t> plain, std::span<uint8_t> cipher) override;
    void DecodeBlock(std::span<const uint8_t> cipher, std::span<uint8_t> plain) override;

private:
    void ScheduleKey();
    void Encipher(uint32_t& left, uint32_t& right) const;
    uint32_t Mix(uint32_t half) const;

    std::array<uint8_t, 56> key{};
    std::array<uint32_t, 18> rounds{};
    std::array<std::array<uint32_t, 256>, 4> boxes{};
};
