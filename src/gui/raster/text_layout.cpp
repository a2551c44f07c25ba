/*
 * Text is broken twice: Begin walks all lines to count and measure them, then NextLine breaks them
 * again one at a time. Only the current line is kept, so a long text needs no list of lines. Place
 * turns a measured line into a position, and the static methods search for widths by building
 * layouts and asking for their size.
 */
#include "gui/raster/text_layout.h"

RTextLayout::RTextLayout(const RTextRun& run, const RRect& rect, RTextFlags flags)
    : run(run), rect(rect), flags(flags) {
    Begin();
}

// The members are initialised in the order of their declaration, so `plainText` exists before
// `run` is bound to it.
RTextLayout::RTextLayout(const RFont& font, const RString& text, const RRect& rect, RTextFlags flags)
    : plainText(std::in_place, font, text), run(*plainText), rect(rect), flags(flags) {
    Begin();
}

void RTextLayout::Begin() {
    const auto count = [&](const RTextLine& measured) {
        lineCount++;
        textHeight = Saturated(int64_t{textHeight} + measured.height);
        widestLine = std::max(widestLine, measured.width);
    };
    const bool single = HasFlag(flags, RTextFlags::SingleLine);
    // A single line counts even when it is empty. Wrapped text ends at the first line that
    // consumes nothing, so it may have no lines at all.
    const RTextLine first = single ? MeasureSingleLine(run) : BreakLine(run, 0, GetWidth());
    if (single)
        count(first);
    else
        for (RTextLine next = first; next.consumed > 0;
             next = BreakLine(run, next.start + next.consumed, GetWidth()))
            count(next);

    // The bottom edge belongs to the rectangle, hence the 1. Text that is too high has no spare
    // room and starts at the top, whatever the alignment.
    const int64_t spare = std::max<int64_t>(int64_t{rect.bottom} - rect.top + 1 - textHeight, 0);
    int64_t offset = 0;
    if (HasFlag(flags, RTextFlags::Middle))
        offset = spare / 2;
    else if (HasFlag(flags, RTextFlags::Bottom))
        offset = spare;
    Place(first, rect.top + offset);
}

void RTextLayout::NextLine() {
    // The test also advances the index. Behind the last line IsDone becomes true and `line` keeps
    // its old value.
    if (IsDone() || ++lineIndex == lineCount) return;
    Place(BreakLine(run, line.start + line.consumed, GetWidth()), int64_t{line.pen.y} + line.height);
}

void RTextLayout::Place(const RTextLine& measured, int64_t top) {
    const int64_t spare = GetWidth() - measured.width;
    const RTextFlags horizontal = HorizontalPart(flags);
    int64_t offset = 0;
    // The shift rounds down for negative room too: 5 spare pixels give 3, and -3 give -1.
    if (horizontal == RTextFlags::Center) offset = (spare + 1) >> 1;
    if (horizontal == RTextFlags::Right) offset = spare;
    line = {measured, {Saturated(rect.left + offset), Saturated(top)}};

    // With 17 spare pixels and 6 consumed items there are 5 steps, so 3 pixels go behind every
    // item and 2 remain for the gaps. A line that was not wrapped, such as the last one, stays at
    // the left.
    if (horizontal == RTextFlags::Justify && line.wrapped) {
        const int steps = line.consumed - 1;
        line.extraPerCharacter = steps > 0 ? Saturated(spare / steps) : 0;
        line.remainder = Saturated(steps > 0 ? spare % steps : spare);
    }
}

int RTextLayout::GetMinimalWidth(const RTextRun& run, RTextFlags flags) {
    if (HasFlag(flags, RTextFlags::SingleLine)) return MeasureSingleLine(run).width;
    int widest = 0, word = 0;
    for (int i = 0; i < run.GetCount(); i++) {
        const RTextItem item = run.GetItem(i);
        word = item.IsBreak() ? 0 : Saturated(int64_t{word} + item.advance);
        widest = std::max(widest, word);
    }
    return widest;
}

// Halves the range between the widest word and the unwrapped width. A width that fits is replaced
// by its widest line: between 40 and 200 the first trial is 120, and if its lines reach only 112,
// `high` becomes 112. When no trial fits, `high` is still the whole width.
int RTextLayout::GetWidthForHeight(const RTextRun& run, int height, RTextFlags flags) {
    int low = GetMinimalWidth(run, flags), high = MeasureTextSize(run, kUnlimited, flags).x;
    while (high - low > 1) {
        const int middle = low + (high - low) / 2;
        const RPoint size = MeasureTextSize(run, middle, flags);
        if (size.y <= height)
            high = size.x;
        else
            low = middle;
    }
    return high;
}

RPoint MeasureTextSize(const RFont& font, const RString& text, int width, RTextFlags flags) {
    return MeasureTextSize(RPlainTextRun(font, text), width, flags);
}

RPoint MeasureTextSize(const RTextRun& run, int width, RTextFlags flags) {
    // Right and bottom are inclusive, so a width of 0 or less becomes a right edge of -1, which
    // GetWidth turns into 0.
    return RTextLayout(run, {0, 0, std::max(width, 0) - 1, RTextLayout::kUnlimited - 1}, flags).GetSize();
}
