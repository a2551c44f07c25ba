#pragma once
#include <span>

#include "core/color.h"
#include "core/object.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RAlphaMask;
class RBitmap;
class RFont;

/// What everything is painted with. By itself it is a window into another drawer: it moves all coordinates by
/// its origin and passes each operation on. It does not clip to its size.
class RDrawer : public RObject {
public:
    /// A side of 0 reaches to the parent's edge.
    RDrawer(RDrawer& parent, RPoint origin, RPoint size = {}) : parent(&parent), origin(origin), size(size) {}
    RDrawer(const RDrawer&) = delete;
    RDrawer& operator=(const RDrawer&) = delete;

    virtual int GetWidth() const;
    virtual int GetHeight() const;
    RPoint GetSize() const { return {GetWidth(), GetHeight()}; }
    RRect GetRect() const { return RRect::FromSize({}, GetSize()); }
    virtual RRect GetClipRect() const;
    virtual void SetClipRect(const RRect& rect);

    // The look of the control that is painted. These throw when no drawer on the way up has a style.
    /// Null or empty when the style has none.
    virtual const RBitmap* GetIcon(RStdIcon icon) const;
    virtual const RBitmap* GetBitmap(RStdBitmap bitmap) const;
    virtual const RFont& GetFont(RStdFont font = RStdFont::OfControl) const;
    virtual RColor GetColor(RStdColor color) const;
    virtual int GetMetric(RStdMetric metric) const;
    virtual uint8_t GetOpacity() const;
    virtual int ScaleX(int value) const;
    virtual int ScaleY(int value) const;
    virtual uint8_t GetDrawState() const;
    virtual void SetDrawState(uint8_t state);

    // Pictures. `area` and `from` are places in the source.
    /// Repeats the area from the top left corner of `dest`.
    virtual void PatBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity = 255,
                        RColorOp op = RColorOp::Alphablend);
    virtual void BitBlt(const RRect& dest, const RBitmap& source, RPoint from = {}, uint8_t opacity = 255,
                        RColorOp op = RColorOp::Alphablend);
    virtual void AlphaMask(const RRect& dest, const RAlphaMask& mask, RPoint from, RColor color,
                           RColorOp op = RColorOp::Alphablend);
    virtual void StretchBlt(const RRect& dest, const RBitmap& source, const RRect& area,
                            uint8_t opacity = 255, RColorOp op = RColorOp::Alphablend);
    /// Stretches along x and repeats along y.
    virtual void StretchBltH(const RRect& dest, const RBitmap& source, const RRect& area,
                             uint8_t opacity = 255, RColorOp op = RColorOp::Alphablend);
    /// Stretches along y and repeats along x.
    virtual void StretchBltV(const RRect& dest, const RBitmap& source, const RRect& area,
                             uint8_t opacity = 255, RColorOp op = RColorOp::Alphablend);
    /// Shrinks the area to fit, in proportion; only the fill flags enlarge it.
    void AlignedBitBlt(const RRect& dest, const RBitmap& source, const RRect& area,
                       RImageFlags flags = RImageFlags::Center, uint8_t opacity = 255,
                       RColorOp op = RColorOp::Alphablend);
    void FillWithBitmap(const RRect& dest, const RBitmap& source, const RRect& area, RBitmapFill fill,
                        uint8_t opacity = 255, RColorOp op = RColorOp::Alphablend);

    virtual void AlignedTextOut(const RFont& font, const RRect& rect, const RString& text, RTextFlags flags,
                                RColor color, RColorOp op = RColorOp::Alphablend);

    // Lines and shapes. Whole and fractional lines each have a pen of their own.
    virtual void MoveTo(RPoint point);
    virtual void LineTo(RPoint point, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void MoveToF(RPointF point);
    virtual void LineToF(RPointF point, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void Rectangle(const RRect& rect, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void FillRectangle(const RRect& rect, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void FillRectangleGradient(const RRect& rect, RColor start, RColor end,
                                       RGradientDirection direction, RColorOp op = RColorOp::Alphablend);
    /// The colour at top and bottom; in the middle a dark one is lighter by `contrast`, a light one darker.
    void FillRectangleBevel(const RRect& rect, RColor color, int contrast,
                            RColorOp op = RColorOp::Alphablend);
    virtual void RoundRectangle(const RRect& rect, int radius, RColor color,
                                RColorOp op = RColorOp::Alphablend);
    virtual void FillRoundRectangle(const RRect& rect, int radius, RColor color,
                                    RColorOp op = RColorOp::Alphablend);
    virtual void Circle(RPoint center, int radius, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void FillCircle(RPoint center, int radius, RColor color, RColorOp op = RColorOp::Alphablend);
    /// An open line; the pen ends on the last point.
    virtual void PolyLine(std::span<const RPoint> points, RColor color, RColorOp op = RColorOp::Alphablend);
    virtual void FillPolygon(std::span<const RPoint> points, RColor color,
                             RColorOp op = RColorOp::Alphablend);
    /// Opaque black outside the clip rectangle.
    virtual RColor GetPixel(RPoint point) const;
    virtual void SetPixel(RPoint point, RColor color);

protected:
    /// For a drawer that paints by itself.
    RDrawer() = default;
    /// A gradient as rectangles one pixel thick.
    void FillGradientStrips(const RRect& rect, RColor start, RColor end, RGradientDirection direction,
                            RColorOp op);

private:
    RDrawer& Parent() const;

    RDrawer* parent = nullptr;
    RPoint origin, size;
};

/// Narrows a drawer's clip rectangle for as long as it lives.
class RClipScope {
public:
    RClipScope(RDrawer& drawer, const RRect& rect) : drawer(drawer), before(drawer.GetClipRect()) {
        drawer.SetClipRect(before.Intersection(rect));
    }
    RClipScope(const RClipScope&) = delete;
    RClipScope& operator=(const RClipScope&) = delete;
    ~RClipScope() { drawer.SetClipRect(before); }

private:
    RDrawer& drawer;
    RRect before;
};
