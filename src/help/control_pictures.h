#pragma once
#include "gui/raster/bitmap.h"

class RCaptionButton;
class RControl;

/// Pictures of controls, all cut from one picture of their window. A control that is not seen has an empty
/// one.
class RControlPictures {
public:
    explicit RControlPictures(RControl& inWindow);

    RBitmap Of(const RControl& control) const;
    RBitmap Of(const RControl& owner, const RCaptionButton& button) const;

private:
    RBitmap window;
};
