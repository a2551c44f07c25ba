#pragma once

class RBitmap;
class RStream;
class RXmlAttachment;

// A reader that fails throws and leaves the bitmap as it was. Palettes and greys become 32-bit pixels.

void LoadPNG(RBitmap& bitmap, RStream& stream);
/// Also refuses a picture of which one side is longer.
void LoadPNG(RBitmap& bitmap, RStream& stream, int longestSide);
void SavePNG(const RBitmap& bitmap, RStream& stream);

void LoadTGA(RBitmap& bitmap, RStream& stream);
void LoadTGAFromAttachment(RBitmap& bitmap, const RXmlAttachment& attachment);
