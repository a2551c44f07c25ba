// Measuring and painting captions.
#include "gui/controls/content_data.h"
#include "gui/layout/stml/stml.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/drawer.h"
#include "gui/raster/font.h"
#include "gui/raster/text_layout.h"
#include "gui/style/style.h"

namespace {
RColor GetTextColor(const RContentData& content, const RDrawer& drawer) {
    return (content.explicitTextColor ? *content.explicitTextColor : drawer.GetColor(content.textColor))
        .Faded(content.textOpacity);
}

/// A text, a picture or both.
class PlainPainter final : public RContentPainter {
public:
    PlainPainter(const RContentData& content, const RDrawer& drawer, bool hasText);

    RPoint GetSize(const RContentData&, const RDrawer&) const override {
        if (text.IsEmpty() && !image) return {0, hasText ? font.GetLineHeight() : 0};
        return WithImage(MeasureTextSize(font, text));
    }
    int GetWidthForHeight(const RContentData& content, const RDrawer&, int height) const override {
        const RPlainTextRun run(font, text);
        return WithImage({RTextLayout::GetWidthForHeight(run, height - taken.y, content.textFlags), 0}).x;
    }
    int GetHeightForWidth(const RContentData& content, const RDrawer&, int width,
                          int& usedWidth) const override {
        const RPoint size = WithImage(MeasureTextSize(font, text, width - taken.x, content.textFlags));
        usedWidth = size.x;
        return size.y;
    }
    int GetMinimalWidth(const RContentData& content, const RDrawer&) const override {
        return WithImage({RTextLayout::GetMinimalWidth(RPlainTextRun(font, text), content.textFlags), 0}).x;
    }
    int GetHeight(const RContentData&, const RDrawer&) const override {
        return WithImage(MeasureTextSize(font, text)).y;
    }
    void Paint(const RContentData& content, RDrawer& drawer, const RRect& rect) const override;

private:
    RPoint WithImage(RPoint textSize) const { return Max(textSize + taken, imageSize); }
    void PaintImage(const RContentData& content, RDrawer& drawer, const RRect& rect) const;

    const RFont& font;
    const RString text;
    const bool hasText;
    const RBaseBitmap* image;
    RPoint imageSize;
    RPoint taken;  // from the text by the picture and the gap, in one direction
};

const RBaseBitmap* FindImage(const RContentData::Image& image, const RDrawer& drawer) {
    struct Finder {
        const RBaseBitmap* operator()(std::monostate) const { return nullptr; }
        const RBaseBitmap* operator()(const RBaseBitmap* picture) const { return picture; }
        const RBaseBitmap* operator()(RStdIcon icon) const { return drawer.GetIcon(icon); }
        const RBaseBitmap* operator()(RStdBitmap bitmap) const { return drawer.GetBitmap(bitmap); }
        const RBaseBitmap* operator()(const std::function<const RBitmap*()>& provide) const {
            return provide ? provide() : nullptr;
        }
        const RDrawer& drawer;
    };
    const RBaseBitmap* found = std::visit(Finder{drawer}, image);
    return found && !found->IsEmpty() ? found : nullptr;
}

PlainPainter::PlainPainter(const RContentData& content, const RDrawer& drawer, bool hasText)
    : font(drawer.GetFont(content.font)),
      text(content.GetText()),
      hasText(hasText),
      image(FindImage(content.image, drawer)) {
    if (!image) return;
    imageSize = image->GetSize();
    if (text.IsEmpty()) return;
    const auto gap = [&](RStdMetric least) {
        return std::max(content.textImageSpace, drawer.GetMetric(least));
    };
    if (content.imagePosition == RImagePosition::Left || content.imagePosition == RImagePosition::Right)
        taken.x = imageSize.x + gap(RStdMetric::XSpaceInRContent);
    else
        taken.y = imageSize.y + gap(RStdMetric::YSpaceInRContent);
}

void PlainPainter::Paint(const RContentData& content, RDrawer& drawer, const RRect& rect) const {
    RRect textRect = rect, imageRect = rect;
    if (!text.IsEmpty()) {
        switch (content.imagePosition) {
            case RImagePosition::Right:
                textRect.right -= taken.x;
                imageRect.left = rect.right - imageSize.x + 1;
                break;
            case RImagePosition::Left:
                textRect.left += taken.x;
                imageRect.right = rect.left + imageSize.x - 1;
                break;
            case RImagePosition::Below:
                textRect.bottom -= taken.y;
                imageRect.top = rect.bottom - imageSize.y + 1;
                break;
            case RImagePosition::Above:
                textRect.top += taken.y;
                imageRect.bottom = rect.top + imageSize.y - 1;
                break;
        }
        drawer.AlignedTextOut(font, textRect, text, content.textFlags, GetTextColor(content, drawer));
    }
    if (image) PaintImage(content, drawer, imageRect);
}

void PlainPainter::PaintImage(const RContentData& content, RDrawer& drawer, const RRect& rect) const {
    const auto opacity = static_cast<uint8_t>((drawer.GetOpacity() + 1) * content.imageOpacity >> 8);
    if (const auto* mask = std::get_if<const RAlphaMask*>(&content.image)) {
        RBitmap tinted;
        (*mask)->ToTintedBitmap(tinted, drawer.GetColor(content.imageColor).Faded(opacity));
        drawer.AlignedBitBlt(rect, tinted, tinted.GetRect(), content.imageFlags);
    } else {
        drawer.AlignedBitBlt(rect, static_cast<const RBitmap&>(*image), image->GetRect(), content.imageFlags,
                             opacity);
    }
}

class MarkupPainter final : public RContentPainter {
public:
    explicit MarkupPainter(const RSTML& markup) : markup(markup) {}

    RPoint GetSize(const RContentData& content, const RDrawer& drawer) const override {
        const int height = GetHeight(content, drawer);
        return {GetWidthForHeight(content, drawer, height), height};
    }
    int GetWidthForHeight(const RContentData& content, const RDrawer& drawer, int height) const override {
        return markup.GetWidthForHeight(drawer, height, content.font);
    }
    int GetHeightForWidth(const RContentData& content, const RDrawer& drawer, int width,
                          int& usedWidth) const override {
        return markup.GetHeightForWidth(drawer, width, &usedWidth, content.font);
    }
    int GetMinimalWidth(const RContentData& content, const RDrawer& drawer) const override {
        return markup.GetMinimalWidth(drawer, content.font);
    }
    int GetHeight(const RContentData& content, const RDrawer& drawer) const override {
        return markup.GetMinimalHeight(drawer, content.font);
    }
    void Paint(const RContentData& content, RDrawer& drawer, const RRect& rect) const override {
        const RColor color = content.explicitTextColor ? GetTextColor(content, drawer) : RColor{.alpha = 0};
        markup.Render(drawer, rect, false, content.font, color);
    }

private:
    const RSTML& markup;
};

class CallbackPainter final : public RContentPainter {
    RPoint GetSize(const RContentData&, const RDrawer&) const override { return {}; }
    void Paint(const RContentData& content, RDrawer& drawer, const RRect& rect) const override {
        content.paintCallback(content, drawer, rect);
    }
};
}  // namespace

int RContentPainter::GetWidthForHeight(const RContentData& content, const RDrawer& drawer, int) const {
    return GetSize(content, drawer).x;
}

int RContentPainter::GetHeightForWidth(const RContentData& content, const RDrawer& drawer, int,
                                       int& usedWidth) const {
    const RPoint size = GetSize(content, drawer);
    usedWidth = size.x;
    return size.y;
}

int RContentPainter::GetMinimalWidth(const RContentData& content, const RDrawer& drawer) const {
    return GetSize(content, drawer).x;
}

int RContentPainter::GetHeight(const RContentData& content, const RDrawer& drawer) const {
    return GetSize(content, drawer).y;
}

template <class Action>
auto RContentData::WithPainter(const RDrawer& drawer, Action action) const {
    if (paintCallback) return action(CallbackPainter());
    if (painter) return action(*painter);
    if (markup) return action(MarkupPainter(*markup));
    return action(PlainPainter(*this, drawer, text || textProvider));
}

RPoint RContentData::GetBorders(const RDrawer& drawer) const {
    if (hasOwnBorders) return borders;
    return {drawer.GetMetric(RStdMetric::XBorderInRContent), drawer.GetMetric(RStdMetric::YBorderInRContent)};
}

bool RContentData::IsWrapping() const {
    if (paintCallback) return false;
    if (painter) return painter->IsMultiLine();
    if (markup) return markup->IsWrapping();
    return (text || textProvider) && !HasFlag(textFlags, RTextFlags::SingleLine);
}

RPoint RContentData::GetSize(const RDrawer& drawer) const {
    const RPoint border = GetBorders(drawer);
    const RPoint size =
        WithPainter(drawer, [&](const RContentPainter& p) { return p.GetSize(*this, drawer); });
    return {size.x > 0 ? size.x + 2 * border.x : size.x, size.y + 2 * border.y};
}

int RContentData::GetHeightForWidth(const RDrawer& drawer, int width, int* usedWidth) const {
    const RPoint border = paintCallback ? RPoint{} : GetBorders(drawer);
    int used = 0;
    const int height = WithPainter(drawer, [&](const RContentPainter& p) {
        return p.GetHeightForWidth(*this, drawer, width - 2 * border.x, used);
    });
    if (usedWidth) *usedWidth = used + 2 * border.x;
    return height + 2 * border.y;
}

int RContentData::GetWidthForHeight(const RDrawer& drawer, int height) const {
    if (paintCallback) return 0;
    const RPoint border = GetBorders(drawer);
    return 2 * border.x + WithPainter(drawer, [&](const RContentPainter& p) {
               return p.GetWidthForHeight(*this, drawer, height - 2 * border.y);
           });
}

int RContentData::GetMinimalWidth(const RDrawer& drawer) const {
    if (paintCallback) return 0;
    const int width =
        WithPainter(drawer, [&](const RContentPainter& p) { return p.GetMinimalWidth(*this, drawer); });
    return width + 2 * GetBorders(drawer).x;
}

int RContentData::GetHeight(const RDrawer& drawer) const {
    if (paintCallback) return 0;
    const int height =
        WithPainter(drawer, [&](const RContentPainter& p) { return p.GetHeight(*this, drawer); });
    return height + 2 * GetBorders(drawer).y;
}

RRect RContentData::PlaceBlock(const RDrawer& drawer, const RRect& rect) const {
    if (alignment == (RAlignment::Left | RAlignment::Top)) return rect;
    const int height = GetHeightForWidth(drawer, rect.Width());
    const RPoint size = Min({GetWidthForHeight(drawer, height), height}, rect.Size());

    const auto place = [this](int& first, int& last, int length, RAlignment start, RAlignment end) {
        if (HasFlag(alignment, start)) return;
        const int spare = last - first + 1 - length;
        first += HasFlag(alignment, end) ? spare : spare / 2;
        last = first + length - 1;
    };
    RRect block = rect;
    place(block.left, block.right, size.x, RAlignment::Left, RAlignment::Right);
    place(block.top, block.bottom, size.y, RAlignment::Top, RAlignment::Bottom);
    return block;
}

void RContentData::Paint(RDrawer& drawer, const RRect& rect) const {
    const RPoint border = GetBorders(drawer);
    const RRect box = PlaceBlock(drawer, rect).Grown(-border.x, -border.y);
    const RClipScope clip(drawer, rect);
    WithPainter(drawer, [&](const RContentPainter& p) { p.Paint(*this, drawer, box); });
}
