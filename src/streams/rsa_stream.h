#pragma once
#include "core/big_int.h"
#include "streams/cipher_stream.h"

/// The RSA cipher: blocks half as long as the key, encoded with the public key and decoded with the private
/// one.
class RRSAStream : public RCryptoStream {
public:
    explicit RRSAStream(RStream& target) : RCryptoStream(target, false) {}

    /// Rounded up to a multiple of 64. Comes before everything else.
    void SetKeyLength(int bits) override;
    void GenerateKeys(bool randomExponent);
    void SaveKey(RStream& target, bool isPrivate) const;
    void LoadKey(RStream& source, bool isPrivate);

protected:
    void EncodeBlock(std::span<const uint8_t> plain, std::span<uint8_t> cipher) override;
    void DecodeBlock(std::span<const uint8_t> cipher, std::span<uint8_t> plain) override;

private:
    void Transform(std::span<const uint8_t> from, std::span<uint8_t> to, const RBigInt& exponent) const;

    int keyWords = 0;
    RBigInt modulus, publicExponent, privateExponent;
};
