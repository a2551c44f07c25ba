/*
 * Gives GoogleTest, which finds PrintTo by argument-dependent lookup, a readable text for points
 * and rectangles, such as (3, 4).
 */
#pragma once
#include <ostream>

#include "gui/raster/geometry.h"

// Failures show numbers instead of bytes.

inline void PrintTo(const RPoint& point, std::ostream* out) {
    *out << '(' << point.x << ", " << point.y << ')';
}
inline void PrintTo(const RRect& rect, std::ostream* out) {
    *out << '(' << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << ')';
}
