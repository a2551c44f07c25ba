/*
 * Opens a font with FreeType and turns its characters into glyphs, each a mask with an offset and
 * an advance. SetSize and Distort drop the glyphs rendered so far; SetSize also stores the ascent
 * by which RenderGlyph places a mask. AddGlyph renders a character on its first use and enters it
 * in a two-level table that GetGlyph reads without the lock.
 */
#include "gui/raster/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cmath>

#include "core/invalid_contents.h"

namespace {

constexpr int kSubpixels = 64;
constexpr FT_Fixed kFixedOne = 0x10000;
/// FreeType counts a size in 16 bits.
constexpr double kLargestSize = 0xFFFF;

void CheckOpened(FT_Error error) {
    if (error == FT_Err_Unknown_File_Format) ThrowInvalidContents("Unknown font file format.");
    if (error != FT_Err_Ok) ThrowInvalidContents("Invalid font file format.");
}

/// Leaves the mask empty for an image that is neither grey nor black and white.
void CopyCoverage(const FT_Bitmap& image, RAlphaMask& mask) {
    const bool oneBit = image.pixel_mode == FT_PIXEL_MODE_MONO;
    if (!oneBit && image.pixel_mode != FT_PIXEL_MODE_GRAY) return;
    if (RAlphaMask::IsTooLarge(image.width, image.rows)) return;
    mask.Create(image.width, image.rows);
    for (int y = 0; y < mask.GetHeight(); y++) {
        // With a negative pitch the bottom row comes first in memory: of 10 rows, y 0 then reads
        // stored row 9.
        const ptrdiff_t stored = image.pitch < 0 ? mask.GetHeight() - 1 - y : y;
        const uint8_t* row = image.buffer + stored * std::abs(image.pitch);
        for (int x = 0; x < mask.GetWidth(); x++)
            mask.At(x, y) = oneBit ? (row[x / 8] >> (7 - x % 8) & 1) * 255 : row[x];
    }
    mask.BuildSpans();
}

}  // namespace

void RFontFace::Closer::operator()(FT_Library library) const {
    FT_Done_FreeType(library);
}

RFontFace::RFontFace() {
    FT_Library started = nullptr;
    CheckOpened(FT_Init_FreeType(&started));
    library.reset(started);
}

RFontFace::RFontFace(const RString& path) : RFontFace() {
    CheckOpened(FT_New_Face(library.get(), path.ToUTF8().c_str(), 0, &face));
}

RFontFace::RFontFace(std::vector<uint8_t> fileContents) : RFontFace() {
    // FreeType makes no copy and reads this buffer while the face is open. The member is declared
    // before the library, so it is destroyed after it.
    contents = std::move(fileContents);
    CheckOpened(FT_New_Memory_Face(library.get(), contents.data(), std::ssize(contents), 0, &face));
}

RFontDescriptor RFontFace::Describe() const {
    const auto text = [](const char* name) { return name ? RString::FromNarrow(name) : RString(); };
    RFontDescriptor descriptor{.path = "",
                               .faceName = text(face->family_name),
                               .bold = (face->style_flags & FT_STYLE_FLAG_BOLD) != 0,
                               .italic = (face->style_flags & FT_STYLE_FLAG_ITALIC) != 0};
    const RString style = text(face->style_name);
    for (const char* plain : {"", "regular", "italic", "bold"})
        if (style.EqualsNoCase(plain)) return descriptor;
    descriptor.faceName += " " + style;
    return descriptor;
}

std::optional<RFontFace::Metrics> RFontFace::SetSize(double height, double width) {
    ClearGlyphCache();
    // Negated so that NaN is refused too.
    if (!(std::abs(height) <= kLargestSize && std::abs(width) <= kLargestSize)) return {};
    // A negative size counts whole pixels, a positive one points at FreeType's default of 72 per
    // inch: 12.5 is passed as 800 / 64, -12.5 as 12 pixels.
    const FT_Error error = height < 0 || width < 0
                               ? FT_Set_Pixel_Sizes(face, std::abs(width), std::abs(height))
                               : FT_Set_Char_Size(face, width * kSubpixels, height * kSubpixels, 0, 0);
    if (error != FT_Err_Ok || face->size->metrics.height <= 0) return {};
    const FT_Size_Metrics& size = face->size->metrics;
    ascent = size.ascender / kSubpixels;
    const int descent = -(size.descender / kSubpixels);
    return Metrics{ascent, descent, std::max<int>(ascent + descent, size.height / kSubpixels)};
}

void RFontFace::Distort(bool widen, bool shear) {
    ClearGlyphCache();
    widened |= widen;
    sheared |= shear;
    // Rebuilt from both flags, since a new matrix replaces the old one. Sheared, a point 8 above
    // the baseline moves 2 to the right.
    FT_Matrix matrix{widened ? kFixedOne * 5 / 4 : kFixedOne, sheared ? kFixedOne / 4 : 0, 0, kFixedOne};
    FT_Set_Transform(face, &matrix, nullptr);
}

RGlyph RFontFace::RenderGlyph(char16_t character) {
    RGlyph glyph;
    if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT) != FT_Err_Ok) return glyph;
    const FT_GlyphSlotRec& slot = *face->glyph;
    glyph.advanceX = slot.advance.x / kSubpixels;
    // From the top of the line downwards: ascent 13 and bitmap_top 10 give 3.
    glyph.offset = {slot.bitmap_left, ascent - slot.bitmap_top};
    CopyCoverage(slot.bitmap, glyph.mask);
    return glyph;
}

const RGlyph& RFontFace::AddGlyph(char16_t character) {
    RLocker lock(renderLock);
    std::atomic<Page*>& page = pages[character / kPageSize];
    if (!page) page = &pageStore.emplace_back();
    std::atomic<const RGlyph*>& glyph = (*page)[character % kPageSize];
    // Looks again, because another thread may have rendered it during the wait for the lock. The
    // pointer is stored once the glyph is complete, and a growing deque does not move its
    // elements.
    if (!glyph) glyph = &glyphStore.emplace_back(RenderGlyph(character));
    return *glyph;
}

// Ends the references that GetGlyph has returned and takes no lock, so no other thread may use the
// face meanwhile.
void RFontFace::ClearGlyphCache() {
    for (std::atomic<Page*>& page : pages) page = nullptr;
    pageStore.clear();
    glyphStore.clear();
}
