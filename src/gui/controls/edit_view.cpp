// How a text field breaks, scrolls and paints its text.
#include "gui/controls/content_data.h"
#include "gui/controls/edit.h"
#include "gui/controls/scroll_bar.h"
#include "gui/raster/drawer.h"
#include "gui/raster/font.h"

namespace {
// The time between two toggles, so a full blink takes 400 milliseconds.
constexpr int kBlinkMilliseconds = 200;

int WidthOf(const RFont& font, const RString& text, int from, int to) {
    int width = 0;
    // The limit is out of reach, so the whole part is measured; only the width is wanted, not the
    // count returned.
    font.MeasureText(text.Mid(from, to - from), INT_MAX, &width);
    return width;
}

/// Where the longest part begins that ends at `end` and is no wider than `width`.
int FindStart(const RFont& font, const RString& text, int end, int width) {
    while (end > 0 && (width -= WidthOf(font, text, end - 1, end)) >= 0) end--;
    // A character is passed only if it fits whole: with room for 20 and characters 6 wide, the
    // start lies three before `end`. A negative width gives `end` itself.
    return end;
}
}  // namespace

// --- Lines ---

void REdit::Arrange() {
    // The base goes first, as the lines are broken at the width that it settles.
    RControl::Arrange();
    UpdateLines();
}

RPoint REdit::GetContentSize() const {
    return {0, rows * GetFont().GetLineHeight()};
}

void REdit::UpdateLines() {
    // An empty list stands for a single line, or for a field that has no width yet. The caret and
    // scrolling methods test for it before they index a line.
    lines.clear();
    if (const RRect& area = GetFrameRect(); multiLine && area.Width() > 0) {
        const RFont& font = GetFont();
        // Breaks are looked for in `text` but widths are measured in `shown`, so the two must
        // agree index by index.
        const RString shown = GetDisplayText();
        widestLine = 0;
        // The comparison includes the end, so an empty text still has one line, and "a\n" has two:
        // 0 to 1 and 2 to 2. The feed itself belongs to no line.
        for (Span paragraph; paragraph.from <= text.Length(); paragraph.from = paragraph.to + 1) {
            const int feed = text.Find(u'\n', paragraph.from);
            paragraph.to = feed < 0 ? text.Length() : feed;
            if (wrapLines) {
                // One pixel is kept for the caret, which stands right behind the last character.
                WrapParagraph(shown, paragraph, area.Width() - 1);
            } else {
                lines.push_back(paragraph);
                widestLine = std::max(widestLine, WidthOf(font, shown, paragraph.from, paragraph.to));
            }
        }
        // Only whole lines count: 50 pixels at 16 a line make 3. There is at least one, so that
        // paging always moves.
        visibleLines = std::max(area.Height() / std::max(font.GetLineHeight(), 1), 1);
    }
    ShowScrollBars();
}

void REdit::WrapParagraph(const RString& shown, Span paragraph, int width) {
    const RFont& font = GetFont();
    for (int from = paragraph.from;;) {
        // No line holds more characters than pixels, which saves copying the rest of a long paragraph each
        // time.
        const RString rest = shown.Mid(from, std::min(paragraph.to - from, width + 1));
        // Next(from) forces at least one step even if not one character fits; without it a very
        // narrow field would loop forever.
        const int next = std::max(Limit(from + font.FitWordsToWidth(rest, width)), Next(from));
        if (next >= paragraph.to) return lines.push_back({from, paragraph.to});
        // A word that is wider than the line breaks without a blank.
        lines.push_back({from, shown[next - 1] <= u' ' ? next - 1 : next});
        // Goes on behind the blank, which then lies in neither line. If "hello world" breaks with
        // `next` at 6, the lines are 0 to 5 and 6 to 11.
        from = next;
    }
}

int REdit::GetCaretLine() const {
    const auto behind = std::ranges::upper_bound(lines, caret, {}, &Span::from);
    return static_cast<int>(behind - lines.begin()) - 1;
}

// The last place of the caret in a line: where a word was broken, the line's end belongs to the next one.
int REdit::GetLineEnd(int line) const {
    const int end = lines[line].to;
    // For a word broken into 0 to 8 and 8 to 14, position 8 is shown at the start of the second
    // line, so the first one ends at Previous(8). After a break at a blank, as in 0 to 5 and 6 to
    // 11, the end 5 stays.
    return line + 1 < std::ssize(lines) && lines[line + 1].from == end ? Previous(end) : end;
}

int REdit::GetCaretOffset() const {
    // In pixels from the start of the line. There must be lines, as the caret's line is indexed
    // unchecked.
    return WidthOf(GetFont(), GetDisplayText(), lines[GetCaretLine()].from, caret);
}

int REdit::FindInLine(int line, int offset) const {
    // Measures no further than the line's last caret place, so a point far to the right stays in
    // this line.
    const int from = lines[line].from;
    return Limit(from + GetFont().MeasureText(GetDisplayText().Mid(from, GetLineEnd(line) - from),
                                              std::max(offset, 0)));
}

int REdit::GetPositionAt(RPoint point) const {
    // Centred text does not follow the pointer; the caret stays where it is.
    if (centerText) return caret;
    const RFont& font = GetFont();
    point = point - GetFrameRect().TopLeft();
    if (multiLine) {
        if (lines.empty()) return 0;
        const int height = std::max(font.GetLineHeight(), 1),
                  line = (firstVisibleLine * height + point.y) / height;
        return FindInLine(std::clamp(line, 0, static_cast<int>(lines.size()) - 1), point.x + firstVisible);
    }
    const RString shown = GetDisplayText();
    // In a single line `firstVisible` is a character index; with several lines it is a distance in
    // pixels.
    const int first = Limit(firstVisible);
    // Left of the field the hidden text is measured backwards, and one more step is taken, so that
    // even a pointer one pixel outside moves the caret on while dragging.
    if (point.x < 0) return Previous(FindStart(font, shown, first, -point.x - 1));
    return Limit(first + font.MeasureText(shown.Mid(first), point.x));
}

// --- Scrolling ---

void REdit::ShowScrollBars() {
    horizontalBar->SetVisible(multiLine && !wrapLines);
    verticalBar->SetVisible(multiLine);
    if (lines.empty()) return;
    if (!wrapLines) {
        horizontalBar->SetRange(0, widestLine, firstVisible, GetFrameRect().Width() - 1);
        // Read back because the bar may have limited the position to the new range.
        firstVisible = horizontalBar->GetPosition();
    }
    verticalBar->SetRange(0, static_cast<int>(lines.size()) - 1, firstVisibleLine, visibleLines);
    firstVisibleLine = verticalBar->GetPosition();
}

void REdit::OnScroll(const ROnNotifyParams&) {
    firstVisibleLine = verticalBar->GetPosition();
    if (!wrapLines) firstVisible = horizontalBar->GetPosition();
    Invalidate();
}

// A single line scrolls when it is painted.
void REdit::EnsureCursorVisible() {
    if (lines.empty()) return;
    const int line = GetCaretLine();
    firstVisibleLine = std::clamp(firstVisibleLine, line - visibleLines + 1, line);
    if (!wrapLines) {
        const int offset = GetCaretOffset();
        // Scrolls just far enough: at width 100 a caret at 250 moves the view from 0 to 151, which
        // puts it on the last pixel. A caret at 20 moves it back to 20.
        firstVisible = std::min(std::max(firstVisible, offset - GetFrameRect().Width() + 1), offset);
    }
    ShowScrollBars();
    Invalidate();
}

// No further than the text's end needs: else what replaces a long text would lie left of the field.
void REdit::ScrollSingleLine(const RString& shown) {
    const auto startFor = [&](int end) {
        const int start = FindStart(GetFont(), shown, end, GetFrameRect().Width() - 1);
        // A start that Limit would shift goes one forward instead, since going back would make the
        // text too wide.
        return Limit(start) == start ? start : start + 1;
    };
    // The caret's bound comes last and so wins. With room for 10 characters, 30 in the text and
    // the caret at 25, the minimum of 0, 25 and 20 is 0, and the maximum with 15 gives 15.
    firstVisible =
        std::max(std::min({Limit(firstVisible), caret, startFor(shown.Length())}), startFor(caret));
}

// --- Painting ---

void REdit::BlinkCaret(bool blink) {
    // Set at once, so that the caret shows with the focus and does not wait for the first tick.
    caretShown = blink;
    Invalidate();
    if (blink)
        SetTimer(kBlinkMilliseconds);
    else
        KillTimer();
}

void REdit::OnTimer() {
    caretShown = !caretShown;
    InvalidateRect(GetFrameRect());
    UpdateWindow();
}

void REdit::DrawContent(RDrawer& drawer) {
    RRect rect = GetFrameRect();
    const RClipScope clip(drawer, rect);
    const RString shown = GetDisplayText();
    if (shown.IsEmpty() && !HasFocus()) {
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Italic), rect, hint,
                              centerText ? kCenteredCaptionText : kCaptionText, GetColor(RStdColor::Text));
    } else if (!multiLine) {
        ScrollSingleLine(shown);
        DrawLine(drawer, shown, {firstVisible, shown.Length()}, rect, true);
    } else {
        const int height = drawer.GetFont().GetLineHeight(), caretLine = GetCaretLine();
        rect.left -= firstVisible;
        // A last line that is only partly in view is painted too, and the clip cuts it off.
        for (int i = firstVisibleLine; i < std::ssize(lines) && rect.top <= rect.bottom;
             i++, rect.top += height)
            DrawLine(drawer, shown, lines[i], {rect.left, rect.top, rect.right, rect.top + height - 1},
                     i == caretLine);
    }
}

// Selection and caret invert, so that they show on any background.
void REdit::DrawLine(RDrawer& drawer, const RString& shown, Span line, const RRect& rect,
                     bool hasCaret) const {
    const RFont& font = drawer.GetFont();
    const RColor color = GetColor(RStdColor::Text);
    const int width = WidthOf(font, shown, line.from, line.to);
    // Text wider than the field begins at its left edge rather than outside it.
    const int left = rect.left + (centerText ? std::max(rect.Width() - width, 0) / 2 : 0);
    const auto xOf = [&](int index) {
        return left + WidthOf(font, shown, line.from, std::clamp(index, line.from, line.to));
    };

    drawer.AlignedTextOut(font, {left, rect.top, left + width, rect.bottom},
                          shown.Mid(line.from, line.Length()), kCaptionText, color);
    const Span selection = GetSelection();
    drawer.FillRectangle({xOf(selection.from), rect.top, xOf(selection.to) - 1, rect.bottom}, color,
                         RColorOp::Invert);
    if (hasCaret && caretShown)
        drawer.FillRectangle({xOf(caret), rect.top, xOf(caret), rect.bottom}, color, RColorOp::Invert);
}
