/*
 * Feeds messages with known digests to the MD5 and RIPEMD streams through their common base class
 * and compares the hexadecimal results.
 */
#include "streams/hash_stream.h"

#include <gtest/gtest.h>

TEST(HashStream, GivesThePublishedDigests) {
    const std::string alphabet = "abcdefghijklmnopqrstuvwxyz";
    std::string digits, million(1000000, 'a');
    for (int i = 0; i < 8; i++) digits += "1234567890";
    const struct {
        std::string message, md5, ripemd;
    } cases[] = {
        {"", "D41D8CD98F00B204E9800998ECF8427E", "9C1185A5C5E9FC54612808977EE8F548B2258D31"},
        {"abc", "900150983CD24FB0D6963F7D28E17F72", "8EB208F7E05D987A9B044A8E98C6B087F15A0BFC"},
        {alphabet, "C3FCD3D76192E4007DFB496CCA67E13B", "F71C27109C692C1B56BBDCEB5B9D2865B3708DBC"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq", "8215EF0796A20BCAAAE116D3876C664A",
         "12A053384A9C0C88E405A06C27DCF49ADA62EB2B"},
        {digits, "57EDF4A22BE3C955AC49DA2E2107B67A", "9B752E45573D4B39F4DBD3323CAB82BF63326BFB"},
        {million, "7707D6AE4E027C70EEA2A935C2296F21", "52783243C1697BDBE16D37F97F68F08325DC1528"},
    };
    // Both objects serve all cases, so each case after the first also starts from a finished hash.
    RMD5Stream md5;
    RRIPEMDStream ripemd;
    for (const auto& c : cases)
        for (RHashStream* hash : {static_cast<RHashStream*>(&md5), static_cast<RHashStream*>(&ripemd)}) {
            // These nine bytes must leave no trace after Reset, or every digest below would
            // differ.
            hash->Write("left over", 9);
            hash->Reset();
            // The million letters arrive in 1000 writes, the short messages in one, and the empty
            // message goes to Finish without any.
            for (size_t i = 0; i < c.message.size(); i += 1000)
                hash->Write(c.message.data() + i,
                            static_cast<int>(std::min<size_t>(1000, c.message.size() - i)));
            hash->Finish();
            EXPECT_EQ(hash->GetDigestHex(), RString::FromUTF8(hash == &md5 ? c.md5 : c.ripemd));
        }
    // The character lies outside ASCII, so the digest also depends on how HashText encodes text.
    EXPECT_EQ(RMD5Stream::HashText(u"\u00FC"), "C03410A5204B21CD8229FF754688D743");
}
