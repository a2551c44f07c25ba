/*
 * Wraps a font face with its descriptor and line metrics, and measures text by adding up glyph
 * advances. Each load closes the old face first and clears the metrics, so `SetSize` has to follow
 * every load. Measuring works on a closed font too, but then only letter spacing gives width.
 */
#include "gui/raster/font.h"

#include "gui/raster/font_face.h"
#include "gui/raster/line_breaker.h"
#include "gui/raster/saturate.h"

// These are defined here because destroying the `unique_ptr` needs the complete `RFontFace`, which
// the header only declares.
RFont::RFont() = default;
RFont::RFont(RFont&&) noexcept = default;
RFont& RFont::operator=(RFont&&) noexcept = default;
RFont::~RFont() = default;

void RFont::LoadSystemFont(const RString& faceName, bool bold, bool italic, bool anyStyle) {
    LoadFromFile(FindSystemFont(faceName, bold, italic, anyStyle).path);
    // Must follow the load, since it compares the wanted style with the descriptor of the face
    // just opened.
    SetSyntheticStyle(bold, italic);
}

void RFont::LoadFromFile(const RString& path) {
    Close();
    face = std::make_unique<RFontFace>(path);
    const RString kept = path;  // may be the old descriptor's
    descriptor = face->Describe();
    descriptor.path = kept;
}

void RFont::LoadFromMemory(const void* data, int byteCount) {
    Close();
    const auto* bytes = static_cast<const uint8_t*>(data);
    face = std::make_unique<RFontFace>(std::vector<uint8_t>(bytes, bytes + std::max(byteCount, 0)));
    descriptor = face->Describe();
}

void RFont::Close() {
    face.reset();
    // The descriptor, requested height and letter spacing survive closing.
    ascent = lineHeight = 0;
}

void RFont::SetSyntheticStyle(bool bold, bool italic) {
    if (!face) return;
    face->Distort(bold && !descriptor.bold, italic && !descriptor.italic);
    descriptor.bold |= bold;
    descriptor.italic |= italic;
}

void RFont::SetSize(double height, double width) {
    const std::optional<RFontFace::Metrics> metrics = face ? face->SetSize(height, width) : std::nullopt;
    // A closed font ends here as well. The metrics and requested height are assigned only after
    // success, so a failure leaves their old values.
    if (!metrics) throw RException("Unable to accept required font size.");
    ascent = metrics->ascent;
    lineHeight = metrics->lineHeight;
    requestedHeight = height;
}

const RGlyph& RFont::GetGlyph(char16_t character) const {
    if (face) return face->GetGlyph(character);
    // Static, so the returned reference stays valid.
    static const RGlyph nothing;
    return nothing;
}

int RFont::GetTextWidth(const RString& text) const {
    int64_t width = 0;
    for (int i = 0; i < text.Length(); i++) width += GetAdvance(text[i]);
    return Saturated(width);
}

int RFont::MeasureText(const RString& text, int maxWidth, int* width) const {
    const RPlainTextRun run(*this, text);
    int count = 0, reached = 0;
    for (; count < text.Length() && text[count] != u'\n'; count++) {
        const RTextItem item = run.GetItem(count);
        // An item that takes no room is counted even past the limit. With advances of 10 and
        // `maxWidth` 25, two characters fit and `width` is 20.
        if (item.TakesRoom() && int64_t{reached} + item.advance > maxWidth) break;
        reached += item.advance;
    }
    if (width) *width = reached;
    return count;
}

int RFont::FitWordsToWidth(const RString& text, int maxWidth, int* width) const {
    const RTextLine line = BreakLine(RPlainTextRun(*this, text), 0, maxWidth);
    if (width) *width = line.width;
    return line.consumed;
}
