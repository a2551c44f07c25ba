#pragma once
#include <array>

#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"

/// Hue, saturation and value to pick with the mouse: one of them on a strip, the other two in a square. Each
/// pick posts `OnNotify`.
class RColorEditorField : public RControl {
public:
    enum Channel { kHue, kSaturation, kValue, kChannelCount };
    using Channels = std::array<uint8_t, kChannelCount>;
    static RColor ToColor(const Channels& hsv) {
        return RColor::HSVToRGB(hsv[kHue], hsv[kSaturation], hsv[kValue]);
    }

    RColorEditorField(RControl* parent, const RString& name);

    const Channels& GetChannels() const { return channels; }
    void SetChannels(const Channels& newChannels);
    /// Chooses the channel of the strip.
    void SetMode(Channel newMode);

    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;

private:
    Channel Across() const { return mode == kHue ? kSaturation : kHue; }
    Channel Upward() const { return mode == kValue ? kSaturation : kValue; }
    void RenderField();
    void RenderStrip();

    Channels channels{0, 128, 128};
    Channel mode = kHue;
    RBitmap square, strip;
};
