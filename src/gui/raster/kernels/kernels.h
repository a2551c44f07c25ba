#pragma once
#include <cstdint>
#include <span>

#include "core/color.h"
#include "gui/raster/geometry.h"

// The routines that put pixels into a bitmap. Each combines a colour or a source bitmap into `target` by
// `op`, and does nothing for None or an unknown operation. Whatever the coordinates, nothing is written
// outside the target's clip rectangle and nothing is read outside the source.

class RAlphaMask;
class RBitmap;
enum class RColorOp : int;

/// Not an operation that styles can name: lays a picture over the target. Unlike Alphablend it leaves what
/// lies under transparent pixels alone, takes opaque ones as they are, and adds to the target's alpha.
inline constexpr RColorOp kSourceOver = RColorOp(-1);

void RasterFillRect(RBitmap& target, RRect rect, RColor color, RColorOp op);
/// The corners of the polygon belong to it. Overlapping parts are filled, once.
void RasterFillPolygon(RBitmap& target, std::span<const RPoint> corners, RColor color, RColorOp op);

/// `from` is the source pixel that lands on the top left of `rect`.
void RasterBitBlt(RBitmap& target, RRect rect, const RBitmap& source, RPoint from, uint8_t opacity,
                  RColorOp op);
/// Repeats `area` of the pattern, starting at the top left of `rect`.
void RasterPatBlt(RBitmap& target, RRect rect, const RBitmap& pattern, RRect area, uint8_t opacity,
                  RColorOp op);
/// Paints the colour as strongly as the mask covers. If the mask has spans, pixels outside them are not
/// touched.
void RasterAlphaMask(RBitmap& target, RRect rect, const RAlphaMask& mask, RPoint from, RColor color,
                     RColorOp op);

/// Scales `area` of the source onto `rect`, so that the edge pixels of both meet.
void RasterStretchBlt(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                      RColorOp op);
/// Scales across and repeats downwards.
void RasterStretchBltH(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                       RColorOp op);
/// Scales downwards and repeats across.
void RasterStretchBltV(RBitmap& target, RRect rect, const RBitmap& source, RRect area, uint8_t opacity,
                       RColorOp op);

/// A smoothed line between two pixels, both included.
void RasterLine(RBitmap& target, RPoint from, RPoint to, RColor color, RColorOp op);
/// Draws from the target's pen and moves the pen. A line without length is not drawn.
void RasterLineTo(RBitmap& target, RPoint to, RColor color, RColorOp op);
/// An open line; leaves the pen on its last point.
void RasterPolyLine(RBitmap& target, std::span<const RPoint> points, RColor color, RColorOp op);
/// Blends `even` into the pixels whose x + y is even, `odd` into the others, without smoothing.
void RasterLineTwoColor(RBitmap& target, RPoint from, RPoint to, RColor even, RColor odd);

/// An anti-aliased line between any two places.
void RasterLineF(RBitmap& target, RPointF from, RPointF to, RColor color, RColorOp op);
/// Draws from the target's floating pen and moves it. A line without length is not drawn.
void RasterLineToF(RBitmap& target, RPointF to, RColor color, RColorOp op);

// Outlines are one pixel wide. Round shapes are anti-aliased; their radius counts up to 46340.
void RasterRectangle(RBitmap& target, RRect rect, RColor color, RColorOp op);
void RasterCircle(RBitmap& target, RPoint centre, int radius, RColor color, RColorOp op);
void RasterFillCircle(RBitmap& target, RPoint centre, int radius, RColor color, RColorOp op);
void RasterRoundRectangle(RBitmap& target, RRect rect, int radius, RColor color, RColorOp op);
void RasterFillRoundRectangle(RBitmap& target, RRect rect, int radius, RColor color, RColorOp op);
