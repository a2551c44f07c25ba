#include "gui/controls/color_field.h"

#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"

namespace {
constexpr int kSide = 256, kTop = kSide - 1;
constexpr int kStripLeft = kSide + 16, kStripWidth = 24, kFieldWidth = 312;
constexpr int kMarkLength = 8, kMarkRadius = 4;

uint8_t ToByte(int number) {
    return static_cast<uint8_t>(std::clamp(number, 0, kTop));
}

RColor ContrastTo(RColor color) {
    const int luminance = (color.red * 19595 + color.green * 38469 + color.blue * 7471) >> 16;
    return luminance >= 128 ? RColor{} : RColor{}.Inverted();
}
}  // namespace

RColorEditorField::RColorEditorField(RControl* parent, const RString& name)
    : RControl(parent, name, RControlType::NoBackground), square(kSide, kSide), strip(kStripWidth, kSide) {
    flags.tabStop = false;
    SetMode(mode);
}

void RColorEditorField::SetChannels(const Channels& newChannels) {
    const Channels earlier = std::exchange(channels, newChannels);
    if (earlier[mode] != channels[mode]) RenderField();
    RenderStrip();
    Invalidate();
}

void RColorEditorField::SetMode(Channel newMode) {
    mode = newMode;
    RenderField();
    RenderStrip();
    Invalidate();
}

void RColorEditorField::RenderField() {
    Channels shade = channels;
    for (int y = 0; y < kSide; y++) {
        shade[Upward()] = ToByte(kTop - y);
        for (int x = 0; x < kSide; x++) {
            shade[Across()] = ToByte(x);
            square.At(x, y) = ToColor(shade);
        }
    }
}

void RColorEditorField::RenderStrip() {
    Channels shade = mode == kHue ? Channels{0, kTop, kTop} : channels;
    for (int y = 0; y < kSide; y++) {
        shade[mode] = ToByte(kTop - y);
        std::fill_n(strip.GetRow(y), kStripWidth, ToColor(shade));
    }
}

RPoint RColorEditorField::GetContentSize() const {
    return {kFieldWidth, kSide};
}

void RColorEditorField::DrawContent(RDrawer& drawer) {
    const RPoint corner = GetFrameRect().TopLeft();
    drawer.BitBlt(square.GetRect().Moved(corner), square, {}, 255, RColorOp::Copy);
    const RPoint mark{channels[Across()], kTop - channels[Upward()]};
    drawer.Circle(corner + mark, kMarkRadius, ContrastTo(square.At(mark.x, mark.y)));

    const RRect band = strip.GetRect().Moved(corner + RPoint{kStripLeft, 0});
    drawer.BitBlt(band, strip, {}, 255, RColorOp::Copy);
    const int y = band.bottom - channels[mode];
    const RColor color = drawer.GetColor(RStdColor::Shape);
    drawer.FillRectangle({band.left - kMarkLength, y, band.left - 1, y}, color);
    drawer.FillRectangle({band.right + 1, y, band.right + 1 + kMarkLength, y}, color);
}

bool RColorEditorField::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind != RSystemEvent::LeftButtonDown && event.kind != RSystemEvent::MouseMove)
        return RControl::OnSystemEvent(event);
    if (event.kind == RSystemEvent::MouseMove && !IsLeftPressed()) return true;

    const RPoint point = ToOwn(event.Position()) - GetFrameRect().TopLeft();
    Channels picked = channels;
    if (point.x >= kStripLeft - kMarkLength) {
        picked[mode] = ToByte(kTop - point.y);
    } else {
        picked[Across()] = ToByte(point.x);
        picked[Upward()] = ToByte(kTop - point.y);
    }
    SetChannels(picked);
    PostNotify();
    return true;
}
