/*
 * Passes controls on to the installed maker of preset bars, and draws the colour patches that
 * stand for a preset.
 */
#include "gui/controls/preset_client.h"

#include <atomic>

#include "gui/raster/bitmap.h"

namespace {
constinit std::atomic<RPresetClient::BarMaker> barMaker = nullptr;
}

void RPresetClient::SetBarMaker(BarMaker maker) {
    barMaker = maker;
}

void RPresetClient::AddPresetBar(RControl& captioned) {
    // Read once into a local, so that the pointer tested is also the one called.
    if (const BarMaker maker = barMaker) maker(captioned, *this);
}

RContentDataPtr RPresetClient::MakeSwatches(std::span<const RColor> colors, RPoint size) {
    const auto picture = std::make_shared<RBitmap>(size.x * static_cast<int>(colors.size()), size.y);
    for (int y = 0; y < picture->GetHeight(); y++)
        for (int x = 0; x < picture->GetWidth(); x++) picture->At(x, y) = colors[x / size.x];
    RContentDataPtr content = RContent::CreateReference(picture.get());
    // The content only refers to the picture, so the attachment keeps it alive.
    content.Edit().attachment = picture;
    return content;
}
