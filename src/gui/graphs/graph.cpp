/*
 * Works out a graph's colour and stores its range and pixel mappings for painting.
 */
#include "gui/graphs/graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"

RColor RGraph::GetColor(const RDrawer& drawer) const {
    RColor result = color.alpha != 0 ? color : drawer.GetColor(colorIndex);
    // Half opacity turns an alpha of 200 into 100; a product under 1 becomes 1.
    result.alpha = static_cast<uint8_t>(RGraphRange{1, 255}.Clamp(result.alpha * opacity));
    return result;
}

void RGraphWithRanges::UpdateMapping(RGraphEditor& editor) {
    mappedRange = GetRange();
    mappingX = editor.MapX(mappedRange.x);
    mappingY = editor.MapY(mappedRange.y);
}
