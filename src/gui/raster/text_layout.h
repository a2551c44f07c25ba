#pragma once
#include "core/string.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RFont;

/// Breaks a text of one font into lines and places them in a rectangle. Measuring and painting both go
/// through it.
class RTextLayout {
public:
    /// A side so long that no text reaches its end.
    static constexpr int kUnlimited = 2147483646;

    struct Line {
        int start = 0;
        int glyphs = 0;    // characters to paint
        int consumed = 0;  // these and the character that broke the line; 0 when there is no line
        int width = 0;
        int spaces = 0;  // blanks and tabs among the glyphs
        bool wrapped = false;
        RPoint pen;  // the top left corner of the first character
        /// Justification: pixels behind every glyph, and those left over for the spaces.
        int extraPerCharacter = 0, remainder = 0;
    };

    /// Measures the whole text and places the first line. The font has to outlive the layout.
    RTextLayout(const RFont& font, const RString& text, const RRect& rect, RTextFlags flags);

    int GetLineCount() const { return lineCount; }
    int GetTextHeight() const { return textHeight; }
    int GetWidestLine() const { return widestLine; }
    RPoint GetSize() const { return {widestLine, textHeight}; }

    bool IsDone() const { return lineIndex >= lineCount; }
    const Line& GetLine() const { return line; }
    void NextLine();

private:
    Line MeasureLine(int start) const;
    void Place(int top);

    const RFont& font;
    RString text;
    RRect rect;
    RTextFlags flags;
    int64_t width;
    int lineCount = 0, textHeight = 0, widestLine = 0;
    int lineIndex = 0;
    Line line;
};

/// The widest line and the height of a text that is wrapped at `width`; without one only line feeds break it.
RPoint MeasureTextSize(const RFont& font, const RString& text, int width = RTextLayout::kUnlimited,
                       RTextFlags flags = RTextFlags::Left);
