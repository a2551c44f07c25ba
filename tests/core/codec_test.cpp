/*
 * Compares the code page tables with those of iconv, byte by byte, and then checks how single
 * codecs treat characters they cannot represent. Each byte is decoded and encoded again before the
 * comparison, so the round trip is tested even where the two tables may differ.
 */
#include "core/codec.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include "core/exception.h"

using REncoding::GetCodec;

/// The system's own tables know most code pages; ours keep to the older editions of some.
TEST(Codec, CodePagesAgreeWithTheSystem) {
    const struct {
        const char *name, *systemName, *different;
    } cases[] = {
        {"KOI8-R", "KOI8-R", ""},
        {"koi8-ru", "KOI8-U", ""},
        {"ISO-IR-101", "ISO-8859-2", ""},
        {"latin3", "ISO-8859-3", ""},
        {"latin4", "ISO-8859-4", ""},
        {"cyrillic", "ISO-8859-5", ""},
        {"arabic", "ISO-8859-6", ""},
        {"greek", "ISO-8859-7", "\xA4\xA5\xAA"},
        {"hebrew", "ISO-8859-8", "\xAF\xFD\xFE"},
        {"latin5", "ISO-8859-9", ""},
        {"latin6", "ISO-8859-10", ""},
        {"ISO-8859-13", "ISO-8859-13", ""},
        {"latin8", "ISO-8859-14", ""},
        {"latin10", "ISO-8859-16", ""},
        {"CP850", "CP850", ""},
        {"CP874", "CP874", ""},
        {"CP866", "CP866", ""},
        {"CP1250", "CP1250", ""},
        {"CP1251", "CP1251", ""},
        {"ISO-8859-1", "CP1252", ""},
        {"CP1253", "CP1253", ""},
        {"CP1254", "CP1254", ""},
        {"CP1255", "CP1255", ""},
        {"CP1256", "CP1256", ""},
        {"CP1257", "CP1257", ""},
        {"CP1258", "CP1258", ""},
        {"apple roman", "MACINTOSH", "\xC6\xF0"},
        {"roman8", "HP-ROMAN8", ""},
    };
    for (const auto& c : cases) {
        const REncoding::Codec& codec = GetCodec(c.name);
        // The explicit byte order keeps iconv from putting a byte order mark before the character.
        const iconv_t system = iconv_open("UTF-16LE", c.systemName);
        ASSERT_NE(system, iconv_t(-1)) << c.systemName;
        for (int byte = 1; byte < 0x100; byte++) {
            char in = static_cast<char>(byte), *from = &in;
            const RString decoded = codec.Decode({&in, 1});
            const std::string back = codec.Encode(decoded);
            // A byte without a character decodes to U+FFFD and has no way back; the others must
            // return to the same byte.
            EXPECT_TRUE(decoded == u"\uFFFD" || back == std::string(1, in)) << c.name << " " << byte;

            // Stays U+FFFD if iconv rejects the byte, which matches what our codec gives for one
            // without a character.
            char16_t expected[4] = {u'\uFFFD'}, *to = expected;
            size_t inLeft = 1, outLeft = sizeof expected;
            iconv(system, &from, &inLeft, reinterpret_cast<char**>(&to), &outLeft);
            // Flushes a character that iconv holds back in case a combining mark follows, as it
            // can for CP1255 and CP1258.
            iconv(system, nullptr, nullptr, reinterpret_cast<char**>(&to), &outLeft);
            const bool control = byte >= 0x80 && expected[0] < 0xA0;  // as good as no character
            if (control || std::string_view(c.different).find(in) != std::string_view::npos) continue;
            EXPECT_EQ(decoded[0], expected[0]) << c.name << " " << byte;
        }
        iconv_close(system);
    }
}

TEST(Codec, EachHasItsWayWithOddCharacters) {
    const RString text(u"\u00E9\u20AC\u0100z");
    // The nameless codec falls back to a base letter, or to the low byte of the code: U+20AC gives
    // AC. The literal is split because the A would otherwise count as a hex digit of the escape.
    EXPECT_EQ(GetCodec("").Encode(text),
              "e\xAC"
              "Az");
    // Here U+0100 has no byte and is left out.
    EXPECT_EQ(GetCodec("windows-1252").Encode(text), "\xE9\x80z");
    // Half of a surrogate pair passes through unchanged.
    EXPECT_EQ(GetCodec("UTF-16").Decode("\x0D\x01\x3D\xD8"), u"\u010D\xD83D");
    EXPECT_EQ(GetCodec("hebrew").Decode("\xAF\xFD"), u"\u203E\uFFFD");
    EXPECT_THROW(GetCodec("latin1"), RException);
}
