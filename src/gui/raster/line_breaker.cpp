/*
 * Splits a run of items into lines. ReadLine gathers items until the width, a line feed or the end
 * stops it, and falls back to the line as it stood at the last break. BreakLine and
 * MeasureSingleLine adjust its result; RPlainTextRun supplies items from a string. The next line
 * begins at `start` plus `consumed`.
 */
#include "gui/raster/line_breaker.h"

#include <optional>

#include "gui/raster/font.h"
#include "gui/raster/saturate.h"

RTextItem RPlainTextRun::GetItem(int index) const {
    RTextItem item{.character = text[index], .height = font.GetLineHeight(), .ascent = font.GetAscent()};
    if (item.TakesRoom()) item.advance = font.GetAdvance(item.character);
    return item;
}

namespace {

RTextLine ReadLine(const RTextRun& run, int start, int64_t maxWidth) {
    RTextLine line{.start = start};
    std::optional<RTextLine> atBreak;
    for (int i = start, count = run.GetCount(); i < count; i++) {
        const RTextItem item = run.GetItem(i);
        const int64_t width = int64_t{line.width} + (item.TakesRoom() ? item.advance : 0);
        const bool fits = width <= maxWidth || !item.TakesRoom();
        // An object that moves to the next line must not make this one taller.
        if (fits || item.character != RTextItem::kObject) {
            line.height = std::max(line.height, item.height);
            line.ascent = std::max(line.ascent, item.ascent);
        }
        if (item.IsBreak()) {
            // Copied before the break is added: "ab cd" cut inside "cd" has 2 glyphs and 3
            // consumed.
            atBreak = line;
            atBreak->consumed++;
            if (item.character == u'\n') return *atBreak;
        }
        if (!fits) {
            line = atBreak.value_or(line);
            line.wrapped = true;
            break;
        }
        line.width = Saturated(width);
        line.spaces += item.IsGap();
        line.consumed = ++line.glyphs;
    }
    return line;
}

}  // namespace

RTextLine BreakLine(const RTextRun& run, int start, int64_t maxWidth) {
    RTextLine line = ReadLine(run, start, maxWidth);
    // A line of objects alone rests on its lowest pixel row.
    if (line.ascent < 0) line.ascent = line.height - 1;
    return line;
}

RTextLine MeasureSingleLine(const RTextRun& run) {
    RTextLine line = BreakLine(run, 0, INT64_MAX);
    // Without a line feed, one break at the very end is dropped: "ab " keeps 2 glyphs.
    if (line.glyphs > 0 && line.glyphs == run.GetCount()) {
        const RTextItem last = run.GetItem(line.glyphs - 1);
        if (last.IsBreak() && last.character != 0) line.glyphs--;
    }
    line.consumed = line.glyphs;
    return line;
}
