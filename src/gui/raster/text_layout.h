#pragma once
#include <optional>

#include "gui/raster/drawing_enums.h"
#include "gui/raster/line_breaker.h"
#include "gui/raster/saturate.h"

/// Breaks a text into lines and places them in a rectangle. Measuring and painting both go through it.
class RTextLayout {
public:
    /// A side so long that no text reaches its end.
    static constexpr int kUnlimited = 2147483646;

    struct Line : RTextLine {
        RPoint pen;  // the top left corner of the first item
        /// Justification: pixels behind every item, and those left over for the gaps.
        int extraPerCharacter = 0, remainder = 0;
    };

    /// Measures the whole text and places the first line. The run, or the font, has to outlive the layout.
    RTextLayout(const RTextRun& run, const RRect& rect, RTextFlags flags);
    RTextLayout(const RFont& font, const RString& text, const RRect& rect, RTextFlags flags);
    RTextLayout(const RTextLayout&) = delete;
    RTextLayout& operator=(const RTextLayout&) = delete;

    /// Of the widest word, or of the one line.
    static int GetMinimalWidth(const RTextRun& run, RTextFlags flags);
    /// The narrowest width at which the text is no higher than this; its whole width when there is none.
    static int GetWidthForHeight(const RTextRun& run, int height, RTextFlags flags);

    int GetLineCount() const { return lineCount; }
    RPoint GetSize() const { return {widestLine, textHeight}; }

    bool IsDone() const { return lineIndex >= lineCount; }
    const Line& GetLine() const { return line; }
    void NextLine();

    /// Calls `visit(index, item, pen)` for what is painted of the current line.
    template <class Visit>
    void ForEachItemOfLine(Visit&& visit) const {
        int64_t x = 0;
        int spaces = line.spaces, remainder = line.remainder;
        for (int i = line.start; i < line.start + line.glyphs; i++) {
            const RTextItem item = run.GetItem(i);
            if (!item.TakesRoom()) continue;
            visit(i, item, SaturatedSum(line.pen, x, 0));
            const int share = item.IsGap() && spaces > 0 ? remainder / spaces-- : 0;
            remainder -= share;
            x += int64_t{item.advance} + line.extraPerCharacter + share;
        }
    }
    /// The same for the current line and every later one whose top lies in the rectangle.
    template <class Visit>
    void ForEachItem(Visit&& visit) {
        for (; !IsDone(); NextLine()) {
            ForEachItemOfLine(visit);
            if (int64_t{line.pen.y} + line.height > rect.bottom) break;
        }
    }

private:
    void Begin();
    void Place(const RTextLine& measured, int64_t top);
    int64_t GetWidth() const { return int64_t{rect.right} - rect.left + 1; }

    std::optional<RPlainTextRun> plainText;
    const RTextRun& run;
    RRect rect;
    RTextFlags flags;
    int lineCount = 0, textHeight = 0, widestLine = 0;
    int lineIndex = 0;
    Line line;
};

/// The widest line and the height of a text that is wrapped at `width`; without one only line feeds break it.
RPoint MeasureTextSize(const RFont& font, const RString& text, int width = RTextLayout::kUnlimited,
                       RTextFlags flags = RTextFlags::Left);
RPoint MeasureTextSize(const RTextRun& run, int width = RTextLayout::kUnlimited,
                       RTextFlags flags = RTextFlags::Left);
