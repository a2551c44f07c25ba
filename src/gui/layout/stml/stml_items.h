#pragma once
#include <memory>
#include <vector>

#include "core/color.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RDrawer;
class RSTML;

// The parts of a styled text. The reader fills their fields; after that they never change.

/// What one measuring or painting of a document goes by.
struct RSTMLContext {
    const RSTML& document;
    const RDrawer& drawer;
    RStdFont font;
    RColor color;
};

/// A width or a height as the markup gives it.
struct RSTMLSize {
    enum class Kind { Pixels, Percent, Metric };

    /// "12", "50%" or the name of one of the style's metrics.
    static RSTMLSize Parse(const RString& text);

    bool IsPercent() const { return kind == Kind::Percent; }
    /// Given in pixels or as a metric.
    bool IsFixed() const { return kind == Kind::Metric || (kind == Kind::Pixels && value != 0); }
    /// 0 for a percentage.
    int GetPixels(const RDrawer& drawer, bool vertical) const;
    /// What it asks of `room`; only a percentage can ask for more than there is.
    int GetPartOf(int room, const RDrawer& drawer, bool vertical) const;

    Kind kind = Kind::Pixels;
    int value = 0;  // pixels, percent or an `RStdMetric`
};

/// In the order of their names: left or top first.
enum class RObjectLayout { Start, Center, End };

class RSTMLItem {
public:
    virtual ~RSTMLItem() = default;

    /// The height that the item is painted with in this room.
    virtual int Layout(const RSTMLContext& context, RPoint room) const = 0;
    /// The width that is used of `width`, and the height.
    virtual RPoint GetSizeForWidth(const RSTMLContext& context, int width) const = 0;
    /// The narrowest width that cuts no word, and the height with nothing wrapped.
    virtual RPoint GetMinimalSize(const RSTMLContext& context) const = 0;
    virtual bool IsWrapping() const { return false; }
    /// `roomHeight` is what `Layout` was given.
    virtual void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
                      bool inverted) const = 0;

    bool invert = false;
    uint8_t fillAlpha = 0;  ///< fills with the text colour
    RColor fill{.alpha = 0};

protected:
    /// Tells whether the contents are inverted.
    bool DrawBackground(RDrawer& drawer, RRect rect, bool inverted, int border = 0,
                        uint8_t borderAlpha = 255) const;
};

/// Items one below the other.
class RSTMLContainer : public RSTMLItem {
public:
    int Layout(const RSTMLContext& context, RPoint room) const override;
    RPoint GetSizeForWidth(const RSTMLContext& context, int width) const override;
    RPoint GetMinimalSize(const RSTMLContext& context) const override;
    bool IsWrapping() const override;
    /// Only the children: a background is a cell's matter.
    void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& rect, int roomHeight,
              bool inverted) const override;

    template <class Item>
    Item& Add() {
        return static_cast<Item&>(*children.emplace_back(std::make_unique<Item>()));
    }

private:
    std::vector<std::unique_ptr<RSTMLItem>> children;
};

/// Fills with a colour whose brightness moves towards grey in the middle rows.
void FillBulge(RDrawer& drawer, const RRect& rect, RColor color);
/// Dark for bright, in the same hue.
RColor InvertBrightness(RColor color);
