#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "core/color.h"
#include "core/string.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RBitmap;
class RDrawer;
class RSTMLContainer;

/// Styled text, read from markup such as "<b>Title</b><p>Text with <img icon=save>"; stml_reader.cpp lists
/// the tags. Controls show it through `RContentDataPtr::CreateWithSTML`.
///
/// What was read never changes, so copies share it, and measuring and painting leave no trace in it.
class RSTML {
public:
    RSTML();
    /// Never throws for broken markup: that is reported, and shows as far as it could be read.
    explicit RSTML(const RString& markup, bool singleLine = false);

    /// Throws for broken markup, and keeps what came before the fault.
    void SetText(const RString& markup, bool singleLine = false);
    /// What "<img number=key>" shows. The bitmap has to outlive the document, unless it is shared with it.
    void AddImage(uint32_t key, const RBitmap* bitmap);
    void AddImage(uint32_t key, std::shared_ptr<const RBitmap> bitmap);
    /// The first that was added under this key, or null.
    const RBitmap* GetImage(uint32_t key) const;

    // `font` is for text that chooses none; `OfControl` means the normal one here.
    bool IsWrapping() const;
    int GetHeightForWidth(const RDrawer& drawer, int width, int* usedWidth = nullptr,
                          RStdFont font = RStdFont::Normal) const;
    /// The narrowest width at which the text is no higher than this; its whole width when there is none.
    int GetWidthForHeight(const RDrawer& drawer, int height, RStdFont font = RStdFont::Normal) const;
    /// The narrowest width that cuts no word.
    int GetMinimalWidth(const RDrawer& drawer, RStdFont font = RStdFont::Normal) const;
    /// With nothing wrapped.
    int GetMinimalHeight(const RDrawer& drawer, RStdFont font = RStdFont::Normal) const;
    /// A colour without alpha stands for the style's text colour.
    void Render(RDrawer& drawer, const RRect& rect, bool inverted = false, RStdFont font = RStdFont::Normal,
                RColor color = {.alpha = 0}) const;

private:
    std::shared_ptr<const RSTMLContainer> items;
    std::vector<std::pair<uint32_t, std::shared_ptr<const RBitmap>>> images;
};
