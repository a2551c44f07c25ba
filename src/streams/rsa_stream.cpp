#include "streams/rsa_stream.h"

#include <cstring>

namespace {
constexpr int kPrimeRounds = 50;
}

void RRSAStream::SetKeyLength(int bits) {
    keyWords = (bits + 63) / 64 * 2;
    SetBlockSizes(keyWords * 2, keyWords * 4);
    for (RBigInt* number : {&modulus, &publicExponent, &privateExponent}) number->Resize(keyWords);
}

void RRSAStream::GenerateKeys(bool randomExponent) {
    RBigInt p, q, e = 65537, totient;
    p.Resize(keyWords / 2);
    q.Resize(keyWords / 2);
    do {
        p.MakeRandomPrime(kPrimeRounds);
        do q.MakeRandomPrime(kPrimeRounds);
        while (q == p);
        totient = (p - 1) * (q - 1);
        if (randomExponent) {
            e.Resize(keyWords);
            e.MakeRandomPrime(keyWords + kPrimeRounds);
        }
        privateExponent = RBigInt::ModInverse(e, totient);
    } while (e * privateExponent % totient != 1);
    modulus = p * q;
    publicExponent = e;
    for (RBigInt* number : {&modulus, &publicExponent, &privateExponent}) number->Resize(keyWords);
}

void RRSAStream::SaveKey(RStream& target, bool isPrivate) const {
    for (const RBigInt* number : {&modulus, isPrivate ? &privateExponent : &publicExponent})
        target.Write(number->GetWords().data(), keyWords * 4);
}

void RRSAStream::LoadKey(RStream& source, bool isPrivate) {
    for (RBigInt* number : {&modulus, isPrivate ? &privateExponent : &publicExponent}) {
        std::vector<uint32_t> words(keyWords);
        source.ReadExactly(words.data(), keyWords * 4);
        *number = RBigInt(std::move(words));
    }
}

void RRSAStream::Transform(std::span<const uint8_t> from, std::span<uint8_t> to,
                           const RBigInt& exponent) const {
    std::vector<uint32_t> words(from.size() / 4);
    std::memcpy(words.data(), from.data(), from.size());
    RBigInt result = RBigInt::ModExp(RBigInt(std::move(words)), exponent, modulus);
    result.Resize(static_cast<int>(to.size() / 4));
    std::memcpy(to.data(), result.GetWords().data(), to.size());
}

void RRSAStream::EncodeBlock(std::span<const uint8_t> plain, std::span<uint8_t> cipher) {
    Transform(plain, cipher, publicExponent);
}

void RRSAStream::DecodeBlock(std::span<const uint8_t> cipher, std::span<uint8_t> plain) {
    Transform(cipher, plain, privateExponent);
}
