/*
 * Measures and paints a paragraph whose runs mix text and objects. For each call the runs are
 * flattened into one list of items, which the line breaker arranges; the index of an item leads
 * back to its run and so to its style. Measuring and painting use the same items and flags, so
 * that equal widths break alike.
 */
#include "gui/layout/stml/stml_paragraph.h"

#include "gui/raster/drawer.h"
#include "gui/raster/font.h"
#include "gui/raster/text_layout.h"

namespace {
const RFont& GetFont(const RSTMLContext& context, const RSTMLRun& run) {
    return context.drawer.GetFont(run.style.font.value_or(context.font));
}

/// The characters and objects of a paragraph, measured for the line breaker.
class MeasuredRuns final : public RTextRun {
public:
    // An object becomes a single item, and any text of the same run follows it. The items point
    // into `runs`, which must outlive this and stay unchanged meanwhile.
    MeasuredRuns(const RSTMLContext& context, const std::vector<RSTMLRun>& runs) {
        for (const RSTMLRun& run : runs) {
            if (run.object) {
                const RPoint size = run.object->GetSize(context);
                items.push_back({{.advance = size.x, .height = size.y}, &run});
            }
            const RPlainTextRun text(GetFont(context, run), run.text);
            for (int i = 0; i < text.GetCount(); i++) items.push_back({text.GetItem(i), &run});
        }
    }

    int GetCount() const override { return static_cast<int>(items.size()); }
    RTextItem GetItem(int index) const override { return items[index].first; }
    const RSTMLRun& GetRun(int index) const { return *items[index].second; }

private:
    std::vector<std::pair<RTextItem, const RSTMLRun*>> items;
};

/// A paragraph without items is as high as a line of this font.
int GetEmptyHeight(const RSTMLContext& context, const RSTMLRun& run) {
    // Falls back to the control's font, unlike `GetFont`, which takes the context's.
    return context.drawer.GetFont(run.style.font.value_or(RStdFont::OfControl)).GetLineHeight();
}
}  // namespace

int RSTMLParagraph::Layout(const RSTMLContext& context, RPoint room) const {
    // The height of the room is ignored; a paragraph that is too high is cut short by its
    // container.
    return GetSizeForWidth(context, room.x).y;
}

RPoint RSTMLParagraph::GetSizeForWidth(const RSTMLContext& context, int width) const {
    RPoint size = MeasureTextSize(MeasuredRuns(context, runs), width, GetFlags());
    // No items means no height from the line breaker. An empty paragraph still takes up a line, in
    // the font of its first run, which is why `runs` must never be empty.
    if (size.y == 0) size.y = GetEmptyHeight(context, runs.front());
    return size;
}

RPoint RSTMLParagraph::GetMinimalSize(const RSTMLContext& context) const {
    const MeasuredRuns items(context, runs);
    int height = MeasureTextSize(items, RTextLayout::kUnlimited, GetFlags()).y;
    // Empty runs count here too, so a large font can raise the height even where no text uses it.
    for (const RSTMLRun& run : runs) height = std::max(height, GetEmptyHeight(context, run));
    return {RTextLayout::GetMinimalWidth(items, GetFlags()), height};
}

void RSTMLParagraph::Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int,
                          bool inverted) const {
    const RColor ink = drawer.GetColor(RStdColor::Text);
    const RColor markColor = inverted ? ink.Inverted() : ink;
    const bool contentInverted = DrawBackground(drawer, rect, inverted);

    const MeasuredRuns items(context, runs);
    RTextLayout layout(items, rect, GetFlags());
    int previousEnd = 0;
    bool previousMarked = false;
    layout.ForEachItem([&](int index, const RTextItem& item, RPoint pen) {
        const RSTMLRun& run = items.GetRun(index);
        const RTextLayout::Line& line = layout.GetLine();
        const RRect cell = RRect::FromSize(pen, {item.advance, line.height});
        // A mark has no holes where a justified line is spread.
        const bool continues = std::exchange(previousMarked, run.style.marked) && index != line.start;
        if (run.style.marked) {
            // If the last marked cell ended at 30 and justifying moved this one to 36, the box
            // starts at 31. On a new line it starts at its own cell.
            const RRect box{continues ? previousEnd : cell.left, cell.top, cell.right, cell.bottom};
            if (!box.IsEmpty()) drawer.FillRectangle(box, markColor);
            previousEnd = cell.right + 1;
        }
        if (run.object) return run.object->Draw(context, drawer, cell, line.height, contentInverted);

        const RGlyph& glyph = GetFont(context, run).GetGlyph(item.character);
        // A blank has nothing to paint, but its mark is already there.
        if (glyph.mask.IsEmpty()) return;
        RColor color =
            (run.style.color ? drawer.GetColor(*run.style.color) : context.color).Faded(run.style.alpha);
        // A mark on inverted contents cancels the inversion, so only one of the two alone changes
        // the colour.
        if (contentInverted != run.style.marked) color = InvertBrightness(color);
        // Puts fonts of different sizes on one baseline: with ascents of 20 for the line and 12
        // for the item, the glyph moves down by 8.
        const RPoint corner = pen + glyph.offset + RPoint{0, line.ascent - item.ascent};
        drawer.AlphaMask(RRect::FromSize(corner, glyph.mask.GetSize()), glyph.mask, {}, color);
    });
}
