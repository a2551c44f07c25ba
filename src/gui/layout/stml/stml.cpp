/*
 * Holds styled text as a tree of items and passes questions of size and painting on to its root
 * container. Each such call builds a fresh context from the document, the drawer, the font and the
 * colour, so none of these is stored with the items. New markup goes into a new container, which
 * leaves copies of the document with their old text.
 */
#include "gui/layout/stml/stml.h"

#include "core/exception.h"
#include "gui/layout/stml/stml_items.h"
#include "gui/layout/stml/stml_reader.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_layout.h"

namespace {
RSTMLContext MakeContext(const RSTML& document, const RDrawer& drawer, RStdFont font,
                         RColor color = {.alpha = 0}) {
    return {document, drawer, font == RStdFont::OfControl ? RStdFont::Normal : font,
            color.alpha != 0 ? color : drawer.GetColor(RStdColor::Text)};
}
}  // namespace

RSTML::RSTML() : items(std::make_shared<RSTMLContainer>()) {}

RSTML::RSTML(const RString& markup, bool singleLine) {
    try {
        SetText(markup, singleLine);
    } catch (const RException& fault) {
        RReportException(fault.GetMessage());
    }
}

void RSTML::SetText(const RString& markup, bool singleLine) {
    const auto read = std::make_shared<RSTMLContainer>();
    // Assigned before reading, so that what was read ahead of a fault stays in the document when
    // ReadSTML throws.
    items = read;
    ReadSTML(markup, singleLine, *read);
}

void RSTML::AddImage(uint32_t key, const RBitmap* bitmap) {
    // Shares ownership with an empty pointer, so the bitmap is never deleted from here.
    AddImage(key, std::shared_ptr<const RBitmap>(std::shared_ptr<void>(), bitmap));
}

void RSTML::AddImage(uint32_t key, std::shared_ptr<const RBitmap> bitmap) {
    images.emplace_back(key, std::move(bitmap));
}

const RBitmap* RSTML::GetImage(uint32_t key) const {
    for (const auto& [imageKey, bitmap] : images)
        if (imageKey == key) return bitmap.get();
    return nullptr;
}

bool RSTML::IsWrapping() const {
    return items->IsWrapping();
}

int RSTML::GetHeightForWidth(const RDrawer& drawer, int width, int* usedWidth, RStdFont font) const {
    const RPoint size = items->GetSizeForWidth(MakeContext(*this, drawer, font), width);
    if (usedWidth) *usedWidth = size.x;
    return size.y;
}

int RSTML::GetWidthForHeight(const RDrawer& drawer, int height, RStdFont font) const {
    const RSTMLContext context = MakeContext(*this, drawer, font);
    int low = items->GetMinimalSize(context).x,
        high = items->GetSizeForWidth(context, RTextLayout::kUnlimited).x;
    // Relies on the text getting no higher as it gets wider. The upper bound is either the
    // unwrapped width or a width that was found to fit, so it is a valid answer whenever the loop
    // ends. Each round lays the text out once and halves the distance: 60 pixels take six rounds.
    while (high - low > 1) {
        const int middle = low + (high - low) / 2;
        (items->GetSizeForWidth(context, middle).y <= height ? high : low) = middle;
    }
    return high;
}

int RSTML::GetMinimalWidth(const RDrawer& drawer, RStdFont font) const {
    return items->GetMinimalSize(MakeContext(*this, drawer, font)).x;
}

int RSTML::GetMinimalHeight(const RDrawer& drawer, RStdFont font) const {
    return items->GetMinimalSize(MakeContext(*this, drawer, font)).y;
}

void RSTML::Render(RDrawer& drawer, const RRect& rect, bool inverted, RStdFont font, RColor color) const {
    items->Draw(MakeContext(*this, drawer, font, color), drawer, rect, rect.Height(), inverted);
}
