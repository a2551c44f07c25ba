#pragma once
#include <cstdint>

#include "core/string.h"

class RFont;

/// What lines are made of: a character, or a picture or other object among the characters.
struct RTextItem {
    static constexpr char16_t kObject = 0xFFFC;

    char16_t character = kObject;
    int advance = 0;
    int height = 0;
    int ascent = -1;  // an object has none

    bool IsBreak() const { return character <= u' '; }
    bool IsGap() const { return character == u' ' || character == u'\t'; }
    /// Control characters are neither painted nor do they take room, whatever their advance.
    bool TakesRoom() const { return character >= u' ' || character == u'\t'; }
};

/// The text that a layout reads.
class RTextRun {
public:
    virtual int GetCount() const = 0;
    /// Mostly asked for in rising order.
    virtual RTextItem GetItem(int index) const = 0;

protected:
    ~RTextRun() = default;
};

/// A text of one font, which has to outlive it.
class RPlainTextRun final : public RTextRun {
public:
    RPlainTextRun(const RFont& font, const RString& text) : font(font), text(text) {}

    int GetCount() const override { return text.Length(); }
    RTextItem GetItem(int index) const override;

private:
    const RFont& font;
    RString text;
};

/// The items of one line and the room they take.
struct RTextLine {
    int start = 0;
    int glyphs = 0;    // items to paint
    int consumed = 0;  // these and the character that broke the line; 0 when there is no line
    int width = 0, height = 0;
    int ascent = -1;       // from the line's top to its baseline
    int spaces = 0;        // gaps among the glyphs
    bool wrapped = false;  // neither a line feed nor the end of the text ended it
};

/// The line from `start` on: up to a line feed, else up to the last break that fits, else the items that fit.
RTextLine BreakLine(const RTextRun& run, int start, int64_t maxWidth);
/// Everything in front of the first line feed.
RTextLine MeasureSingleLine(const RTextRun& run);
