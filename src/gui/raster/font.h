#pragma once
#include <memory>

#include "core/string.h"
#include "gui/raster/alpha_mask.h"

class RFontFace;

/// A font file and what it holds.
struct RFontDescriptor {
    RString path;
    RString faceName;  // the family, and the style's name unless it is regular, italic or bold
    bool bold = false, italic = false;
};

/// One character of one font, in pixels.
struct RGlyph {
    int advanceX = 0;
    /// From the pen, at the top of the line, to the mask's top left corner.
    RPoint offset;
    /// Empty for a character without an image.
    RAlphaMask mask;
};

/// One face at one size. Load it, then set its size. After that any number of threads may use the const
/// operations at once; the others need the font for themselves and end the life of its glyphs.
class RFont : public RObject {
public:
    RFont();
    RFont(RFont&&) noexcept;
    RFont& operator=(RFont&&) noexcept;
    ~RFont() override;

    /// The first call looks through the system's font folders. With `anyStyle` another style of the face will
    /// do.
    static RFontDescriptor FindSystemFont(const RString& faceName, bool bold, bool italic, bool anyStyle);
    static void ReScanSystemFonts();

    void LoadSystemFont(const RString& faceName, bool bold, bool italic, bool anyStyle);
    void LoadFromFile(const RString& path);
    /// The font keeps a copy of the data.
    void LoadFromMemory(const void* data, int byteCount);
    void Close();
    /// Widens and shears a face that lacks these styles.
    void SetSyntheticStyle(bool bold, bool italic);
    /// The size of the em square in pixels; negative numbers ask for whole pixels. A width of 0 is the
    /// height.
    void SetSize(double height, double width = 0);
    void SetLetterSpacing(int pixels) { letterSpacing = pixels; }

    bool IsOpen() const { return face != nullptr; }
    const RFontDescriptor& GetDescriptor() const { return descriptor; }
    /// As given to `SetSize`.
    double GetRequestedHeight() const { return requestedHeight; }
    int GetAscent() const { return ascent; }
    int GetLineHeight() const { return lineHeight; }

    /// Rendered at its first use. A character that cannot be had is a glyph without width or image.
    const RGlyph& GetGlyph(char16_t character) const;
    /// How far the character moves the pen, letter spacing included. All measuring and painting goes by this.
    int GetAdvance(char16_t character) const { return GetGlyph(character).advanceX + letterSpacing; }

    /// Of all characters, control characters too, as one line.
    int GetTextWidth(const RString& text) const;
    /// How many characters in front of the first line feed fit into `maxWidth`, and how wide they are.
    int MeasureText(const RString& text, int maxWidth, int* width = nullptr) const;
    /// The same, but a text that does not fit whole ends behind its last blank, which counts without its
    /// width.
    int FitWordsToWidth(const RString& text, int maxWidth, int* width = nullptr) const;

private:
    std::unique_ptr<RFontFace> face;
    RFontDescriptor descriptor;
    double requestedHeight = 0;
    int ascent = 0, lineHeight = 0, letterSpacing = 0;
};
