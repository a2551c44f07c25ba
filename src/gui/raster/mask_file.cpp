// A mask file: a header, then tiles of 16 by 16 pixels row by row, each one value or all its bytes, then
// "MASK".

#include <array>

#include "core/invalid_contents.h"
#include "gui/raster/alpha_mask.h"
#include "streams/memory_stream.h"

namespace {

constexpr int kTileSide = 16;
// The four letters as ReadWord returns them, the first in the lowest byte.
constexpr uint32_t kTerminator = 0x4B53414D;
constexpr int kUnusedHeaderWords = 3;
enum class TileState : uint32_t { Uniform, Detailed };

using Tile = std::array<uint8_t, kTileSide * kTileSide>;

uint32_t ReadWord(RStream& stream) {
    uint8_t bytes[4];
    stream.ReadExactly(bytes, sizeof bytes);
    // The last byte is made unsigned first, since from 0x80 on the shift would reach an int's sign
    // bit.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | uint32_t{bytes[3]} << 24;
}

Tile ReadTile(RStream& stream) {
    Tile tile;
    const TileState state{ReadWord(stream)};
    // A uniform tile takes a whole word, of which the lowest byte counts.
    if (state == TileState::Uniform)
        tile.fill(static_cast<uint8_t>(ReadWord(stream)));
    else if (state == TileState::Detailed)
        stream.ReadExactly(tile.data(), tile.size());
    else
        ThrowInvalidContents("Invalid sector state.");
    return tile;
}

}  // namespace

void RAlphaMask::Load(RStream& stream) {
    const uint32_t width = ReadWord(stream), height = ReadWord(stream);
    for (int i = 0; i < kUnusedHeaderWords; i++) ReadWord(stream);
    // The size comes from the file, so it is checked before Create acts on it.
    if (IsTooLarge(width, height)) ThrowInvalidContents("Invalid alpha mask size.");

    // Filled apart from this mask, which keeps its contents if the stream fails or the terminator
    // is wrong.
    RAlphaMask loaded;
    loaded.Create(width, height);
    for (int top = 0; top < loaded.size.y; top += kTileSide)
        for (int left = 0; left < loaded.size.x; left += kTileSide) {
            const Tile tile = ReadTile(stream);
            // Tiles at the right and bottom edges are stored whole. In a mask 20 wide, the second
            // tile gives 4 columns and the rest is passed over.
            const RPoint used = Min({kTileSide, kTileSide}, loaded.size - RPoint{left, top});
            for (int y = 0; y < used.y; y++)
                std::copy_n(&tile[y * kTileSide], used.x, &loaded.At(left, top + y));
        }
    if (ReadWord(stream) != kTerminator) ThrowInvalidContents("No alpha mask terminator found.");
    *this = std::move(loaded);
}

void RAlphaMask::LoadFromMemory(const void* data, int byteCount) {
    RMemoryStream stream(data, byteCount);
    Load(stream);
}
