#pragma once
#include <memory>

#include "core/string.h"
#include "gui/raster/geometry.h"

class RContentData;

/// A caption that controls, menus and rows share: text, picture, styled text or a painter.
class RContentDataPtr {
public:
    /// An empty caption.
    RContentDataPtr() = default;

private:
    std::shared_ptr<RContentData> data;
};
