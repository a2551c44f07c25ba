/*
 * Tests the readers of TGA, PNG and mask files, and the writer of PNG, on files put together byte
 * by byte in memory. Small builders make the headers and chunks, Read returns the pixels of a good
 * file, and Refusal returns the message for a damaged one after checking that the target bitmap
 * has kept its pixels. Pixels are expected as blue, green, red, alpha, whatever order the file
 * has.
 */
#include "gui/raster/image_files.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "failure_message.h"
#include "gui/raster/alpha_mask.h"
#include "module/module.h"
#include "pixel_reference.h"

namespace {

using Bytes = std::vector<uint8_t>;
using Pixels = std::vector<RColor>;
using Reader = void(RBitmap&, RStream&);

// The left side comes in as a copy, so the constants that files are built from stay as they are.
Bytes operator+(Bytes a, const Bytes& b) {
    for (const uint8_t byte : b) a.push_back(byte);
    return a;
}

Pixels Read(Reader& reader, const Bytes& file) {
    RMemoryStream stream(file.data(), file.size());
    // Not empty at first, so that a picture of width 0 shows that the reader has really replaced
    // it.
    RBitmap bitmap(1, 1);
    reader(bitmap, stream);
    return {bitmap.GetPixels().begin(), bitmap.GetPixels().end()};
}

/// The message, once it is sure that the bitmap is as it was.
std::string Refusal(Reader& reader, const Bytes& file) {
    RMemoryStream stream(file.data(), file.size());
    // The same arguments give the same noise, so a second call serves as the untouched original.
    RBitmap bitmap = NoisyBitmap(2, 1, 1);
    const std::string message = FailureMessage([&] { reader(bitmap, stream); });
    EXPECT_TRUE(std::ranges::equal(bitmap.GetPixels(), NoisyBitmap(2, 1, 1).GetPixels()));
    return message;
}

// The defaults describe two uncompressed 24-bit pixels in one row. A test names only the fields in
// which its file differs.
struct Tga {
    uint8_t type = 2, depth = 24, mapDepth = 0;
    int mapLength = 0, width = 2, height = 1;
    uint8_t descriptor = 0x20;

    Bytes With(const Bytes& data) const {
        // Low byte first: 300 becomes 44, 1.
        const auto word = [](int value) { return Bytes{uint8_t(value), uint8_t(value >> 8)}; };
        // The leading 2 is the length of the text "id" that stands between the 18 bytes of header
        // and the data, so a reader has to skip it.
        return Bytes{2, mapDepth != 0, type, 0, 0} + word(mapLength) + Bytes{mapDepth, 0, 0, 0, 0} +
               word(width) + word(height) + Bytes{depth, descriptor, 'i', 'd'} + data;
    }
};

TEST(TGA, ReadsEveryKind) {
    const RColor a{1, 2, 3, 255}, b{4, 5, 6, 255};
    // With descriptor 0 the rows come from the bottom, hence b before a. In 16 bits, 0x8001 has
    // the top bit for alpha and 1 for blue, which becomes 8. The packed picture starts with two
    // plain pixels; 0xFF then announces 128 equal ones, of which only the two that still fit are
    // taken. With a color map, 0x81 repeats entry 1 twice, and index 200 lies outside the two
    // entries and gives opaque black.
    const std::pair<Bytes, Pixels> cases[] = {
        {Tga{}.With({1, 2, 3, 4, 5, 6}), {a, b}},
        {Tga{.width = 1, .height = 2, .descriptor = 0}.With({1, 2, 3, 4, 5, 6}), {b, a}},
        {Tga{.depth = 32, .width = 1}.With({1, 2, 3, 4}), {{1, 2, 3, 4}}},
        {Tga{.depth = 16}.With({0x01, 0x80, 0xE0, 0x7F}), {{8, 0, 0, 128}, {0, 248, 248, 0}}},
        {Tga{.type = 3, .depth = 8}.With({7, 9}), {{7, 7, 7, 255}, {9, 9, 9, 255}}},
        {Tga{.type = 10, .height = 2}.With({0x01, 1, 2, 3, 4, 5, 6, 0xFF, 1, 2, 3}), {a, b, a, a}},
        {Tga{.type = 9, .depth = 8, .mapDepth = 24, .mapLength = 2, .width = 3}.With(
             {1, 2, 3, 4, 5, 6, 0x81, 1, 0, 200}),
         {b, b, {0, 0, 0, 255}}},
        {Tga{.width = 0}.With({}), {}},
    };
    for (const auto& c : cases) EXPECT_EQ(Read(LoadTGA, c.first), c.second) << &c - cases;

    RBitmap builtIn;
    LoadTGAFromAttachment(builtIn, RModule::GetInstance().LoadResource("eqeqpoint1"));
    EXPECT_FALSE(builtIn.IsEmpty());
}

TEST(TGA, IsUnpackedOnlyAsFarAsItReaches) {
    const Bytes picture = Tga{}.With({1, 2, 3, 4, 5, 6}), nothing(1 << 20);
    RMemoryStream packed;
    RZLibStream deflating(packed, true, 20);
    deflating.Write(picture.data(), picture.size());
    // The 26 bytes of the picture are followed by 65 MiB of zeros, which pack into little.
    for (int i = 0; i < 65; i++) deflating.Write(nothing.data(), nothing.size());
    deflating.Terminate();
    RXmlItem element;
    element.SetAttribute("id", "picture");
    element.SetAttribute("compressed", 1);
    const RXmlAttachment attachment(element, packed.GetData(), packed.GetSize());
    RBitmap bitmap;
    LoadTGAFromAttachment(bitmap, attachment);
    EXPECT_EQ(bitmap.GetWidth(), 2);
    RMemoryStream whole;
    // Loading the picture stops early and succeeds, while unpacking all of it must run into the
    // limit.
    EXPECT_THROW(attachment.CopyTo(whole), RException) << "whoever needs all of it gets no gigabytes";
}

TEST(TGA, RefusesDamagedFiles) {
    // One byte less than a header.
    EXPECT_EQ(Refusal(LoadTGA, Bytes(17)), "Invalid file contents. No TGA header present.");
    EXPECT_EQ(Refusal(LoadTGA, Tga{}.With({1, 2, 3, 4, 5})), "Could not read required data from stream.");
    // In turn: a color map of 300 entries, a map depth of 16, pixels of 40 bits, and a size of
    // about a thousand million pixels with no data behind it.
    for (const Tga& header : {Tga{.mapDepth = 24, .mapLength = 300}, Tga{.mapDepth = 16}, Tga{.depth = 40},
                              Tga{.width = 32767, .height = 32767}})
        EXPECT_EQ(Refusal(LoadTGA, header.With({})), "Invalid file contents. Invalid TGA header.");
}

Bytes BigEndian(uint32_t value) {
    return {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

// The length counts the data alone, while the checksum covers the name as well. The name must have
// four characters.
Bytes Chunk(const char* name, const Bytes& data) {
    const Bytes body = Bytes(name, name + 4) + data;
    return BigEndian(data.size()) + body + BigEndian(crc32(0, body.data(), body.size()));
}

// The rows must include the filter byte that starts each of them. Additional chunks go before the
// data, where a palette has to be.
Bytes Png(uint8_t depth, uint8_t kind, const Bytes& rows, const Bytes& chunks = {}, uint8_t interlace = 0,
          RPoint size = {2, 1}) {
    Bytes packed(100);
    // Tells compress how much room there is and afterwards holds the size used. The rows of these
    // tests are far smaller than the 100 bytes.
    uLongf length = packed.size();
    compress(packed.data(), &length, rows.data(), rows.size());
    packed.resize(length);
    return Bytes{0x89, 'P', 'N', 'G', 13, 10, 26, 10} +
           Chunk("IHDR", BigEndian(size.x) + BigEndian(size.y) + Bytes{depth, kind, 0, 0, interlace}) +
           chunks + Chunk("IDAT", packed) + Chunk("IEND", {});
}

TEST(PNG, ReadsEveryKind) {
    const RColor a{3, 2, 1, 255}, b{6, 5, 4, 255};
    // Files hold red first, so 1, 2, 3 is read as {3, 2, 1}. Interlaced, the two pixels fall into
    // different passes, each with its own filter byte. Of 16 bits the high byte counts. The
    // two-bit greys in 0x70 are 1 and 3, times 85. The palette bits of 0x80 pick entry 1, then
    // entry 0, and only entry 0 has a transparency, 50.
    const std::pair<Bytes, Pixels> cases[] = {
        {Png(8, 2, {0, 1, 2, 3, 4, 5, 6}), {a, b}},
        {Png(8, 2, {0, 1, 2, 3, 0, 4, 5, 6}, {}, 1), {a, b}},
        {Png(16, 2, {0, 1, 9, 2, 9, 3, 9, 4, 9, 5, 9, 6, 9}), {a, b}},
        {Png(2, 0, {0, 0x70}), {{85, 85, 85, 255}, {255, 255, 255, 255}}},
        {Png(8, 4, {0, 7, 8, 9, 10}), {{7, 7, 7, 8}, {9, 9, 9, 10}}},
        {Png(1, 3, {0, 0x80}, Chunk("PLTE", {1, 2, 3, 4, 5, 6}) + Chunk("tRNS", {50})), {b, {3, 2, 1, 50}}},
    };
    for (const auto& c : cases) EXPECT_EQ(Read(LoadPNG, c.first), c.second) << &c - cases;
}

TEST(PNG, ReadsWhatItWroteButNoPartOfIt) {
    const RBitmap picture = NoisyBitmap(7, 5, 3);
    RMemoryStream stream;
    SavePNG(picture, stream);
    const Bytes file(stream.GetData(), stream.GetData() + stream.GetSize());
    EXPECT_TRUE(std::ranges::equal(Read(LoadPNG, file), picture.GetPixels()));

    // The empty closing chunk has a length, a name and a checksum of four bytes each. Cuts within
    // it are left out, as all of the picture is there by then.
    const size_t endChunk = 12;
    for (size_t length = 1; length < file.size() - endChunk; length++)
        ASSERT_EQ(Refusal(LoadPNG, Bytes(file.begin(), file.begin() + length)), "Error loading a PNG file.")
            << length;
    EXPECT_EQ(Refusal(LoadPNG, Png(8, 6, {0}, {}, 0, {1000000, 1000000})), "Error loading a PNG file.");
}

TEST(PNG, SavingFailsWithTheStreamsOwnMessage) {
    struct : RStream {
        void Write(const void*, int count) override {
            // The 60 bytes have room for the signature and the header chunk, 33 together, but not
            // for the noise, so the failure comes in the middle of saving.
            if ((room -= count) < 0) throw RException("Disk full.");
        }
        int room = 60;
    } disk;
    EXPECT_EQ(FailureMessage([&] { SavePNG(NoisyBitmap(7, 5, 3), disk); }), "Disk full.");
    // The disk is already overdrawn, so any attempt to write would say "Disk full." instead.
    EXPECT_EQ(FailureMessage([&] { SavePNG({}, disk); }), "Empty image cannot be saved to PNG.");
}

TEST(MaskFile, ReadsTilesAndRefusesDamage) {
    Bytes tile(256);
    // Row 2, column 3 of a tile of 16 by 16. As the second tile it starts at x = 16, so this is
    // the pixel at {19, 2}.
    tile[2 * 16 + 3] = 200;
    const Bytes header = Bytes{20, 0, 0, 0, 3, 0, 0, 0} + Bytes(12), end{'M', 'A', 'S', 'K'};
    // A width of 20 takes two tiles. The first has state 0 and is filled evenly with 9; the second
    // has state 1 and brings its 256 bytes along.
    const Bytes tiles = Bytes{0, 0, 0, 0, 9, 1, 1, 1, 1, 0, 0, 0} + tile;
    RAlphaMask mask;
    const auto load = [&](const Bytes& file) {
        return FailureMessage([&] { mask.LoadFromMemory(file.data(), file.size()); });
    };
    ASSERT_EQ(load(header + tiles + end), "no failure");
    EXPECT_EQ(load(header + tiles), "Could not read required data from stream.");
    EXPECT_EQ(load(header + tiles + Bytes(4)), "Invalid file contents. No alpha mask terminator found.");
    EXPECT_EQ(load(header + Bytes{2, 0, 0, 0}), "Invalid file contents. Invalid sector state.");
    EXPECT_EQ(load(Bytes(20, 0xFF)), "Invalid file contents. Invalid alpha mask size.");
    // These are still the size and the pixels of the first file, so none of the refused ones has
    // changed the mask.
    ASSERT_EQ(mask.GetSize(), (RPoint{20, 3}));
    EXPECT_EQ((Bytes{mask.At(15, 2), mask.At(16, 2), mask.At(19, 2)}), (Bytes{9, 0, 200}));
}

}  // namespace
