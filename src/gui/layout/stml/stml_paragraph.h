#pragma once
#include <optional>

#include "gui/layout/stml/stml_objects.h"

/// How a stretch of text looks; without a font or a colour it takes the context's.
struct RSTMLRunStyle {
    std::optional<RStdFont> font;
    std::optional<RStdColor> color;
    uint8_t alpha = 255;
    bool marked = false;
};

/// Text of one style, or one object among the text.
struct RSTMLRun {
    bool IsEmpty() const { return !object && text.IsEmpty(); }

    RSTMLRunStyle style;
    RString text;
    std::unique_ptr<RSTMLObject> object;
};

class RSTMLParagraph : public RSTMLItem {
public:
    int Layout(const RSTMLContext& context, RPoint room) const override;
    RPoint GetSizeForWidth(const RSTMLContext& context, int width) const override;
    RPoint GetMinimalSize(const RSTMLContext& context) const override;
    bool IsWrapping() const override { return !singleLine; }
    void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
              bool inverted) const override;

    std::vector<RSTMLRun> runs;  ///< never empty
    RTextFlags alignment = RTextFlags::Justify;
    bool singleLine = false;

private:
    RTextFlags GetFlags() const { return singleLine ? alignment | RTextFlags::SingleLine : alignment; }
};
