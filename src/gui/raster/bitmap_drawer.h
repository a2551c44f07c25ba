#pragma once
#include "gui/raster/drawer.h"

/// Paints into a bitmap, within the bitmap's clip rectangle; no painting operation throws. It knows no style.
///
/// Pictures painted with `Alphablend` are laid over the target, whose alpha grows with them.
class RDrawerToRBitmap : public RDrawer {
public:
    /// Without a target the drawer is 0 by 0 and may only be asked, not painted with.
    RDrawerToRBitmap() = default;
    explicit RDrawerToRBitmap(RBitmap& target) : target(&target) {}

    void SetTarget(RBitmap* bitmap) { target = bitmap; }
    /// Of the shadow under all but tiny text; 0 for none.
    void SetTextShadowOpacity(uint8_t opacity) { textShadowOpacity = opacity; }

    int GetWidth() const override;
    int GetHeight() const override;
    RRect GetClipRect() const override;
    void SetClipRect(const RRect& rect) override;

    void PatBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity = 255,
                RColorOp op = RColorOp::Alphablend) override;
    /// `Copy` replaces the pixels, whatever the opacity.
    void BitBlt(const RRect& dest, const RBitmap& source, RPoint from = {}, uint8_t opacity = 255,
                RColorOp op = RColorOp::Alphablend) override;
    void AlphaMask(const RRect& dest, const RAlphaMask& mask, RPoint from, RColor color,
                   RColorOp op = RColorOp::Alphablend) override;
    void StretchBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity = 255,
                    RColorOp op = RColorOp::Alphablend) override;
    void StretchBltH(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity = 255,
                     RColorOp op = RColorOp::Alphablend) override;
    void StretchBltV(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity = 255,
                     RColorOp op = RColorOp::Alphablend) override;

    void AlignedTextOut(const RFont& font, const RRect& rect, const RString& text, RTextFlags flags,
                        RColor color, RColorOp op = RColorOp::Alphablend) override;

    void MoveTo(RPoint point) override;
    void LineTo(RPoint point, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void MoveToF(RPointF point) override;
    void LineToF(RPointF point, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void Rectangle(const RRect& rect, RColor color, RColorOp op = RColorOp::Alphablend) override;
    /// An opaque blend and a copy store the colour as it is.
    void FillRectangle(const RRect& rect, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void FillRectangleGradient(const RRect& rect, RColor start, RColor end, RGradientDirection direction,
                               RColorOp op = RColorOp::Alphablend) override;
    void RoundRectangle(const RRect& rect, int radius, RColor color,
                        RColorOp op = RColorOp::Alphablend) override;
    void FillRoundRectangle(const RRect& rect, int radius, RColor color,
                            RColorOp op = RColorOp::Alphablend) override;
    void Circle(RPoint center, int radius, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void FillCircle(RPoint center, int radius, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void PolyLine(std::span<const RPoint> points, RColor color, RColorOp op = RColorOp::Alphablend) override;
    void FillPolygon(std::span<const RPoint> points, RColor color,
                     RColorOp op = RColorOp::Alphablend) override;
    RColor GetPixel(RPoint point) const override;
    void SetPixel(RPoint point, RColor color) override;

private:
    RBitmap* target = nullptr;
    uint8_t textShadowOpacity = 0;
};
