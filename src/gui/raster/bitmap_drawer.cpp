/*
 * Paints into a bitmap by passing each drawing call on to a raster kernel, together with the
 * target. Some calls first choose a kernel or change the operation, mostly depending on whether it
 * is Alphablend. Clipping rests on the target's own clip rectangle, and the pens are kept in the
 * target too. Size and clip rectangle can be asked for without a target, but the painting calls
 * and the pen setters use the pointer unchecked and need one.
 */
#include "gui/raster/bitmap_drawer.h"

#include "core/exception.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/font.h"
#include "gui/raster/kernels/kernels.h"
#include "gui/raster/kernels/stretch_over.h"
#include "gui/raster/kernels/text.h"
#include "gui/raster/saturate.h"

// Only operations that take memory can fail, so only they are guarded.

namespace {

/// A shadow would make smaller text unreadable.
constexpr int kLowestShadedLine = 11;

using AreaKernel = void(RBitmap&, RRect, const RBitmap&, RRect, uint8_t, RColorOp);

// The shared part of the four calls that fill a rectangle from an area of a picture. Alphablend
// goes to a single kernel, which learns from `fill` how to spread the area; other operations go to
// the kernel that was passed in. So `kernel` and `fill` have to describe the same way of filling,
// or the result would change its layout with the operation.
void FillFromArea(const char* operation, AreaKernel& kernel, RBitmapFill fill, RBitmap& target,
                  const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity, RColorOp op) {
    Guarded(operation, [&] {
        if (op == RColorOp::Alphablend)
            RasterStretchOver(target, dest, source, area, fill, opacity);
        else
            kernel(target, dest, source, area, opacity, op);
    });
}

}  // namespace

// Without a target the drawer reports a size of 0 by 0.
int RDrawerToRBitmap::GetWidth() const {
    return target ? target->GetWidth() : 0;
}
int RDrawerToRBitmap::GetHeight() const {
    return target ? target->GetHeight() : 0;
}
RRect RDrawerToRBitmap::GetClipRect() const {
    return target ? target->GetClipRect() : RRect();
}
void RDrawerToRBitmap::SetClipRect(const RRect& rect) {
    if (target) target->SetClipRect(rect);
}

void RDrawerToRBitmap::BitBlt(const RRect& dest, const RBitmap& source, RPoint from, uint8_t opacity,
                              RColorOp op) {
    // Copy replaces pixels, alpha included, and makes no use of `opacity`. CopyRect also copes
    // with a source that is the target itself.
    if (op == RColorOp::Copy)
        target->CopyRect(dest, source, from);
    else
        RasterBitBlt(*target, dest, source, from, opacity, op == RColorOp::Alphablend ? kSourceOver : op);
}

void RDrawerToRBitmap::AlphaMask(const RRect& dest, const RAlphaMask& mask, RPoint from, RColor color,
                                 RColorOp op) {
    RasterAlphaMask(*target, dest, mask, from, color, op);
}

void RDrawerToRBitmap::PatBlt(const RRect& dest, const RBitmap& source, const RRect& area, uint8_t opacity,
                              RColorOp op) {
    FillFromArea("RDrawerToRBitmap::PatBlt", RasterPatBlt, RBitmapFill::Pattern, *target, dest, source, area,
                 opacity, op);
}
void RDrawerToRBitmap::StretchBlt(const RRect& dest, const RBitmap& source, const RRect& area,
                                  uint8_t opacity, RColorOp op) {
    FillFromArea("RDrawerToRBitmap::StretchBlt", RasterStretchBlt, RBitmapFill::Stretch, *target, dest,
                 source, area, opacity, op);
}
void RDrawerToRBitmap::StretchBltH(const RRect& dest, const RBitmap& source, const RRect& area,
                                   uint8_t opacity, RColorOp op) {
    // The kernel is named for one axis and the fill for the other: H goes with VPattern here, and
    // V with HPattern in StretchBltV.
    FillFromArea("RDrawerToRBitmap::StretchBltH", RasterStretchBltH, RBitmapFill::VPattern, *target, dest,
                 source, area, opacity, op);
}
void RDrawerToRBitmap::StretchBltV(const RRect& dest, const RBitmap& source, const RRect& area,
                                   uint8_t opacity, RColorOp op) {
    FillFromArea("RDrawerToRBitmap::StretchBltV", RasterStretchBltV, RBitmapFill::HPattern, *target, dest,
                 source, area, opacity, op);
}

void RDrawerToRBitmap::AlignedTextOut(const RFont& font, const RRect& rect, const RString& text,
                                      RTextFlags flags, RColor color, RColorOp op) {
    const auto inverse = [](uint8_t channel) { return static_cast<uint8_t>(255 - channel); };
    // The shadow has the inverse colour, black for white text, and fades with the text: alpha 127
    // and a shadow opacity of 100 give 128 * 100 >> 8 = 50.
    const RColor shadow{inverse(color.blue), inverse(color.green), inverse(color.red),
                        static_cast<uint8_t>((color.alpha + 1) * textShadowOpacity >> 8)};
    Guarded("RDrawerToRBitmap::AlignedTextOut", [&] {
        // The shadow is painted first, one pixel to the right and down, so that the text lies on
        // top of it.
        if (shadow.alpha != 0 && font.GetLineHeight() >= kLowestShadedLine)
            RasterTextOut(*target, SaturatedSum(rect, 1, 1), text, font, flags, shadow, op);
        if (color.alpha != 0) RasterTextOut(*target, rect, text, font, flags, color, op);
    });
}

void RDrawerToRBitmap::MoveTo(RPoint point) {
    // Only `pen` moves here and only `penF` in MoveToF, so each kind of line needs its own start.
    target->pen = point;
}
void RDrawerToRBitmap::LineTo(RPoint point, RColor color, RColorOp op) {
    RasterLineTo(*target, point, color, op);
}
void RDrawerToRBitmap::MoveToF(RPointF point) {
    target->penF = point;
}
void RDrawerToRBitmap::LineToF(RPointF point, RColor color, RColorOp op) {
    RasterLineToF(*target, point, color, op);
}
void RDrawerToRBitmap::PolyLine(std::span<const RPoint> points, RColor color, RColorOp op) {
    RasterPolyLine(*target, points, color, op);
}

void RDrawerToRBitmap::Rectangle(const RRect& rect, RColor color, RColorOp op) {
    RasterRectangle(*target, rect, color, op);
}
void RDrawerToRBitmap::FillRectangle(const RRect& rect, RColor color, RColorOp op) {
    // At alpha 255 nothing beneath shows through, so plain copying gives the same colour without
    // mixing. At 254 the blend is still needed.
    const bool opaque = op == RColorOp::Alphablend && color.alpha == 255;
    RasterFillRect(*target, rect, color, opaque ? RColorOp::Copy : op);
}
void RDrawerToRBitmap::FillRectangleGradient(const RRect& rect, RColor start, RColor end,
                                             RGradientDirection direction, RColorOp op) {
    FillGradientStrips(rect, start, end, direction, op);
}
void RDrawerToRBitmap::RoundRectangle(const RRect& rect, int radius, RColor color, RColorOp op) {
    RasterRoundRectangle(*target, rect, radius, color, op);
}
void RDrawerToRBitmap::FillRoundRectangle(const RRect& rect, int radius, RColor color, RColorOp op) {
    RasterFillRoundRectangle(*target, rect, radius, color, op);
}
void RDrawerToRBitmap::Circle(RPoint center, int radius, RColor color, RColorOp op) {
    RasterCircle(*target, center, radius, color, op);
}
void RDrawerToRBitmap::FillCircle(RPoint center, int radius, RColor color, RColorOp op) {
    RasterFillCircle(*target, center, radius, color, op);
}
void RDrawerToRBitmap::FillPolygon(std::span<const RPoint> points, RColor color, RColorOp op) {
    // This is the only shape here that is guarded, since its kernel may fail for want of memory.
    Guarded("RDrawerToRBitmap::FillPolygon", [&] { RasterFillPolygon(*target, points, color, op); });
}

RColor RDrawerToRBitmap::GetPixel(RPoint point) const {
    // The clip rectangle never reaches beyond the bitmap, so this test also keeps At within its
    // bounds. A point outside reads as opaque black, which a caller cannot tell from a black
    // pixel.
    return GetClipRect().Contains(point) ? target->At(point.x, point.y) : RColor{0, 0, 0, 255};
}
void RDrawerToRBitmap::SetPixel(RPoint point, RColor color) {
    // The colour replaces the pixel, alpha included, without blending; a point outside the clip
    // rectangle is ignored.
    if (GetClipRect().Contains(point)) target->At(point.x, point.y) = color;
}
