/*
 * Translates points and rectangles between the toolkit's types and the platform's without scaling
 * or offset; a platform box holds a corner and a size.
 */
#pragma once
#include "gui/raster/geometry.h"
#include "platform/display.h"

inline RPoint FromDisplay(platform::Point point) {
    return {point.x, point.y};
}
inline RRect FromDisplay(const platform::Box& box) {
    return RRect::FromSize({box.x, box.y}, {box.width, box.height});
}
inline platform::Point ToDisplay(RPoint point) {
    return {point.x, point.y};
}
inline platform::Box ToDisplay(const RRect& rect) {
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}
