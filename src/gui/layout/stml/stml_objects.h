/*
 * Declares the objects that styled text can hold. The base class fixes how they are measured,
 * sized and placed, and a kind adds its natural size and its painting. The fields are plain
 * settings that are read anew at each measuring and painting.
 */
#pragma once
#include <variant>

#include "gui/layout/stml/stml_items.h"

class RBitmap;

/// A box in a line of text or between paragraphs, placed in whatever cell it is given.
class RSTMLObject : public RSTMLItem {
public:
    // One pixel rather than none, so that an object without a size of its own still has something
    // to paint in a cell that is not empty.
    virtual RPoint GetSize(const RSTMLContext& /*context*/) const { return {1, 1}; }

    // Final, like the other measuring methods and `Draw`: a kind varies only through `GetSize` and
    // `DrawObject`.
    int Layout(const RSTMLContext& context, RPoint room) const final;
    // Objects never wrap, so the offered width changes nothing, and `width` is not counted until
    // painting.
    RPoint GetSizeForWidth(const RSTMLContext& context, int) const final { return GetSize(context); }
    RPoint GetMinimalSize(const RSTMLContext& context) const final { return GetSize(context); }
    void Draw(const RSTMLContext& context, RDrawer& drawer, const RRect& cell, int roomHeight,
              bool inverted) const final;

    // Lower bounds rather than exact sizes: an object may be larger than asked, but is never
    // painted beyond its cell.
    RSTMLSize width, height;
    RObjectLayout align = RObjectLayout::Start, valign = RObjectLayout::Center;

private:
    // `rect` is never empty and has already been sized and aligned within the cell.
    virtual void DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect,
                            bool inverted) const = 0;
};

/// A horizontal rule.
class RSTMLLine : public RSTMLObject {
public:
    RSTMLLine() { width = {RSTMLSize::Kind::Percent, 100}; }
    // Leaves at least one pixel of bar between the side spaces; the defaults give 13 by 13.
    RPoint GetSize(const RSTMLContext&) const override { return {2 * hspace + 1, size + 2 * vspace}; }

    int16_t size = 1, hspace = 6, vspace = 6;
    RStdColor color = RStdColor::Shape;
    uint8_t alpha = 200;

private:
    void DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect,
                    bool inverted) const override;
};

class RSTMLRectangle : public RSTMLObject {
public:
    // An alpha of 0 leaves out the border, and likewise the fill.
    RColor color{.red = 255}, borderColor{.alpha = 0};

private:
    void DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect,
                    bool inverted) const override;
};

/// A bar from `middle` to `value`.
class RSTMLIndicator : public RSTMLObject {
public:
    RColor color{.red = 255}, borderColor;
    double value = 0, min = 0, max = 1, middle = 0;

private:
    void DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect,
                    bool inverted) const override;
};

class RSTMLImage : public RSTMLObject {
public:
    RPoint GetSize(const RSTMLContext& context) const override;

    /// The number is a key of the document's own images.
    std::variant<uint32_t, RStdIcon, RStdBitmap> source;

private:
    // Null when there is no such image, which then measures 0 by 0 and paints nothing. The bitmap
    // is looked up on each call and not kept.
    const RBitmap* FindBitmap(const RSTMLContext& context) const;
    void DrawObject(const RSTMLContext& context, RDrawer& drawer, const RRect& rect,
                    bool inverted) const override;
};
