/*
 * Decodes TGA pictures from a stream that is read strictly forwards: header, identification,
 * colour map, pixels. LoadTGA checks the header before it allocates anything, then lets a
 * PixelReader fill first the map and then the picture. Packets are unpacked on top of the plain
 * reader, so both forms share one decoder. The caller's bitmap is replaced at the very end, and an
 * exception on the way leaves it untouched.
 */
#include <array>

#include "core/invalid_contents.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/image_files.h"
#include "xml/xml_document.h"

namespace {

constexpr int kLongestPacket = 128;
constexpr int kMostColors = 256;

struct Header {
    int idLength, mapLength, mapDepth, width, height, depth;
    bool hasMap, runLength, topFirst;
};

Header ReadHeader(RStream& stream) {
    uint8_t bytes[18];
    if (stream.Read(bytes, sizeof bytes) != sizeof bytes) ThrowInvalidContents("No TGA header present.");
    // The low byte comes first: 0x40, 0x01 is 320.
    const auto word = [&](int at) { return bytes[at] | bytes[at + 1] << 8; };
    // Width and height are taken as signed, so 0x8000 and above turn negative and LoadTGA frees
    // the bitmap as it does for an empty picture.
    return {.idLength = bytes[0],
            .mapLength = word(5),
            .mapDepth = bytes[7],
            .width = static_cast<int16_t>(word(12)),
            .height = static_cast<int16_t>(word(14)),
            .depth = bytes[16],
            .hasMap = bytes[1] != 0,
            .runLength = (bytes[2] & 0x08) != 0,
            .topFirst = (bytes[17] & 0x20) != 0};
}

void CheckHeader(bool valid) {
    if (!valid) ThrowInvalidContents("Invalid TGA header.");
}

/// Turns the stored values into pixels.
class PixelReader {
public:
    /// With a colour map, values of 8 bits are its indices; without one they are greys.
    PixelReader(RStream& stream, int depth, const RColor* map = nullptr)
        : stream(stream), depth(depth), map(map) {}

    // Works in portions that fit the buffer, which has room for 128 values of four bytes. 300
    // pixels of 24 bits are read as 384, 384 and 132 bytes.
    void ReadPlain(std::span<RColor> pixels) {
        uint8_t bytes[kLongestPacket * 4];
        const int step = depth / 8;
        for (size_t done = 0; done < pixels.size();) {
            const int count = std::min<size_t>(pixels.size() - done, kLongestPacket);
            stream.ReadExactly(bytes, count * step);
            for (int i = 0; i < count; i++) pixels[done++] = Decode(bytes + i * step);
        }
    }

    // The upper bit of the head marks a repetition, the other seven hold the length less one: 0x83
    // repeats one value 4 times, 0x03 is followed by 4 values. A packet that reaches beyond the
    // picture is cut to the pixels that are left, so the loop ends exactly at the last one.
    void ReadPackets(std::span<RColor> pixels) {
        while (!pixels.empty()) {
            uint8_t head;
            stream.ReadExactly(&head, 1);
            const std::span packet = pixels.first(std::min<size_t>(head % kLongestPacket + 1, pixels.size()));
            const bool repeats = head >= kLongestPacket;
            ReadPlain(repeats ? packet.first(1) : packet);
            if (repeats) std::ranges::fill(packet, packet[0]);
            pixels = pixels.subspan(packet.size());
        }
    }

private:
    RColor Decode(const uint8_t* bytes) const {
        if (depth == 8) return map ? map[bytes[0]] : RColor{bytes[0], bytes[0], bytes[0], 255};
        if (depth >= 24) return {bytes[0], bytes[1], bytes[2], depth == 32 ? bytes[3] : uint8_t{255}};
        const int value = bytes[0] | bytes[1] << 8;
        // Five bits move to the top of a byte, so the brightest channel is 248.
        const auto channel = [&](int shift) { return static_cast<uint8_t>((value >> shift & 0x1F) << 3); };
        return {channel(0), channel(5), channel(10), static_cast<uint8_t>(bytes[1] & 0x80)};
    }

    RStream& stream;
    int depth;
    const RColor* map;
};

}  // namespace

void LoadTGA(RBitmap& bitmap, RStream& stream) {
    const Header header = ReadHeader(stream);
    // Read, not skipped: a stream that inflates cannot seek.
    uint8_t id[UINT8_MAX];
    // The length comes from a single byte and cannot exceed the 255 bytes of the buffer.
    stream.ReadExactly(id, header.idLength);
    if (header.hasMap)
        CheckHeader(header.mapLength <= kMostColors && (header.mapDepth == 24 || header.mapDepth == 32));
    if (header.width < 1 || header.height < 1) return bitmap.Free();
    const int depth = header.hasMap ? 8 : header.depth;
    CheckHeader(depth == 8 || depth == 16 || depth == 24 || depth == 32);
    CheckHeader(!RBitmap::IsTooLarge(header.width, header.height));

    // It has room for 256 colours however few the file stores, so any one-byte index stays inside
    // the array.
    std::array<RColor, kMostColors> map;
    if (header.hasMap) PixelReader(stream, header.mapDepth).ReadPlain(std::span(map).first(header.mapLength));

    RBitmap loaded(header.width, header.height);
    PixelReader reader(stream, depth, header.hasMap ? map.data() : nullptr);
    if (header.runLength)
        reader.ReadPackets(loaded.GetPixels());
    else
        reader.ReadPlain(loaded.GetPixels());
    // Without the flag the file begins with the bottom row.
    if (!header.topFirst) loaded.FlipVertical();
    bitmap = std::move(loaded);
}

void LoadTGAFromAttachment(RBitmap& bitmap, const RXmlAttachment& attachment) {
    // A megabyte of compressed data may go on for a gigabyte behind the picture.
    attachment.Read([&](RStream& file) { LoadTGA(bitmap, file); });
}
