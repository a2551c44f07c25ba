#pragma once
#include <array>
#include <atomic>
#include <deque>
#include <optional>

#include "core/lock.h"
#include "gui/raster/font.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;

/// An open FreeType face and the glyphs that were rendered from it. Each has a FreeType library of its own,
/// so fonts share nothing between threads and none depends on the order in which things end.
class RFontFace {
public:
    struct Metrics {
        int ascent, descent, lineHeight;
    };

    /// Both throw for what FreeType cannot open.
    explicit RFontFace(const RString& path);
    explicit RFontFace(std::vector<uint8_t> fileContents);

    /// Without a path.
    RFontDescriptor Describe() const;
    /// Nothing for a size that the face does not have.
    std::optional<Metrics> SetSize(double height, double width);
    /// Adds to what was asked for before.
    void Distort(bool widen, bool shear);

    /// Takes the lock only for a character's first use.
    const RGlyph& GetGlyph(char16_t character) {
        const Page* page = pages[character / kPageSize].load(std::memory_order_acquire);
        const RGlyph* glyph = page ? (*page)[character % kPageSize].load(std::memory_order_acquire) : nullptr;
        return glyph ? *glyph : AddGlyph(character);
    }

private:
    static constexpr int kPageSize = 256;
    using Page = std::array<std::atomic<const RGlyph*>, kPageSize>;
    struct Closer {
        void operator()(FT_LibraryRec_* library) const;
    };

    RFontFace();
    const RGlyph& AddGlyph(char16_t character);
    RGlyph RenderGlyph(char16_t character);
    void ClearGlyphCache();

    std::vector<uint8_t> contents;
    std::unique_ptr<FT_LibraryRec_, Closer> library;
    FT_FaceRec_* face = nullptr;  // ends with the library
    int ascent = 0;
    bool widened = false, sheared = false;

    RLock renderLock;
    std::array<std::atomic<Page*>, 0x10000 / kPageSize> pages{};
    std::deque<Page> pageStore;
    std::deque<RGlyph> glyphStore;
};
