/*
 * Runs the cipher streams over memory streams, so that keys, plain bytes and encrypted bytes can
 * all be inspected. A key travels through a stream of its own: it is loaded from hexadecimal text,
 * or generated by one cipher object, saved, rewound and loaded by a second. The second object then
 * reads from the memory stream into which the first one wrote.
 */
#include <gtest/gtest.h>

#include "core/exception.h"
#include "streams/blowfish_stream.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/rsa_stream.h"

namespace {
/// Published values are written with the most significant byte first, blocks hold two little-endian halves.
std::string Block(uint64_t value) {
    std::string bytes;
    // The upper half goes first, each half from its lowest byte: 0x0123456789ABCDEF becomes 67 45
    // 23 01 EF CD AB 89.
    for (int shift : {32, 40, 48, 56, 0, 8, 16, 24}) bytes += static_cast<char>(value >> shift);
    return bytes;
}
}  // namespace

TEST(BlowfishStream, GivesThePublishedBlocks) {
    const struct {
        const char* key;
        uint64_t plain, cipher;
    } cases[] = {
        {"0000000000000000", 0, 0x4EF997456198DD78},
        {"FFFFFFFFFFFFFFFF", 0xFFFFFFFFFFFFFFFF, 0x51866FD5B85ECB8A},
        {"0123456789ABCDEF", 0x1111111111111111, 0x61F9C3802281B096},
        {"FEDCBA9876543210", 0x0123456789ABCDEF, 0x0ACEAB0FC6A0A28D},
    };
    for (const auto& c : cases) {
        std::string key;
        // Seven copies of 16 digits make a key of 56 bytes. Blowfish cycles through its key bytes,
        // so the repetition gives the same result as the 8 bytes alone.
        for (int i = 0; i < 7; i++) key += c.key;
        RMemoryStream keyText(key.data(), static_cast<int>(key.size())), result;
        RHexaStream keyBytes(keyText);
        RBlowfishStream cipher(result);
        cipher.LoadKey(keyBytes);
        cipher.Write(Block(c.plain).data(), 8);
        EXPECT_EQ(result.GetBytes(), Block(c.cipher)) << c.key;
        EXPECT_THROW(cipher.LoadKey(keyBytes), RException);
    }
}

TEST(BlowfishStream, ReturnsEveryLengthInPiecesOfAnySize) {
    const std::string text = "twenty-one characters";
    for (int length : {0, 5, 8, 12, 16, 21})
        for (int piece : {1, 3, 100}) {
            RMemoryStream result, key;
            RBlowfishStream writer(result), reader(result);
            writer.GenerateKeys();
            writer.SaveKey(key);
            key.Seek(0);
            reader.LoadKey(key);
            for (int i = 0; i < length; i += piece) writer.Write(&text[i], std::min(piece, length - i));
            writer.Finish();
            EXPECT_EQ(result.GetSize(), length);
            // Less than one block of 8 bytes stays plain, so the contents are equal for lengths 0
            // and 5 only.
            EXPECT_EQ(result.GetBytes() == text.substr(0, length), length < 8);
            result.Seek(0);
            std::string read(100, 0);
            int total = 0;
            while (const int got = reader.Read(&read[total], piece)) total += got;
            EXPECT_EQ(read.substr(0, total), text.substr(0, length));
        }
}

TEST(RSAStream, DecodesWithThePrivateKeyAlone) {
    RMemoryStream result, key;
    RRSAStream writer(result), reader(result);
    EXPECT_THROW(writer.Write("x", 1), RException);
    writer.SetKeyLength(500);
    reader.SetKeyLength(512);
    writer.GenerateKeys(false);
    writer.SaveKey(key, true);
    EXPECT_EQ(key.GetSize(), 128);
    key.Seek(0);
    reader.LoadKey(key, true);
    const std::string text(50, 'x');
    writer.Write(text.data(), 50);
    writer.Finish();
    EXPECT_EQ(result.GetSize(), 128);
    result.Seek(0);
    // The question marks tell bytes that Read left alone from the zeros it delivers after the
    // text.
    std::string read(100, '?');
    EXPECT_EQ(reader.Read(read.data(), 100), 64);
    EXPECT_EQ(read.substr(0, 64), text + std::string(14, '\0'));
}
