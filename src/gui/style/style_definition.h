#pragma once
#include <array>

#include "gui/raster/bitmap.h"
#include "gui/raster/font.h"
#include "gui/style/style.h"
#include "gui/window/cursor.h"

class RXmlDocument;

/// An array with an entry for each value of an enumeration, up to `last`.
template <class T, auto last>
struct REnumArray : std::array<T, static_cast<size_t>(last) + 1> {
    using Enum = decltype(last);
    using std::array<T, static_cast<size_t>(last) + 1>::operator[];
    T& operator[](Enum index) { return (*this)[static_cast<size_t>(index)]; }
    const T& operator[](Enum index) const { return (*this)[static_cast<size_t>(index)]; }
};

constexpr int kMainColorCount = 4;
using RMainColors = std::array<RColor, kMainColorCount>;
/// The attribute that holds it, in definitions and configurations alike.
RString GetMainColorName(int index);

/// The general part of a style definition, ready for use: scaled, with pictures and fonts loaded.
struct RStyleTables {
    /// What is set for each type of control.
    struct Type {
        RPoint defaultSize, minimalSize;
        std::optional<bool> invert;  ///< without one, the parent decides
        uint8_t textShadowAlpha = 100;
    };

    RStyleTables() = default;
    /// Throws when the definition is incomplete or damaged.
    explicit RStyleTables(const RXmlDocument& definition);

    /// A picture that the definition lacks is one clear pixel.
    RBitmap LoadResourceImage(const RXmlDocument& definition, const RString& name, bool scale) const;
    /// An alpha as faint as the colours are in a state.
    uint8_t GetStateAlpha(uint8_t alpha, uint8_t state) const;

    RMainColors mainColors;
    RColor iconColor;
    double resizeX = 1, resizeY = 1;
    REnumArray<Type, RControlType::MenuBar> types;
    REnumArray<int, RStdMetric::WindowBorderSizeY> metrics{};
    REnumArray<RBitmap, RStdIcon::Phone> icons;
    REnumArray<RBitmap, RStdBitmap::Exclamation> bitmaps;
    REnumArray<RFont, RStdFont::Large4> fonts;
    REnumArray<RCursor, RStdCursor::Hollow> cursors;
    REnumArray<RColor, RStdColor::Blue> colors;
    float disabledAlpha = 1, focusedAlpha = 1, highlightedAlpha = 1, clickedAlpha = 1;

private:
    void ReadSizes(const RXmlItem& root);
    void ReadMetrics(const RXmlItem& root);
    void ReadFonts(const RXmlDocument& definition);
    void ReadCursors(const RXmlDocument& definition);
    void ReadColors(const RXmlItem& root);
    void ReadContentRendering(const RXmlItem& root);
};
