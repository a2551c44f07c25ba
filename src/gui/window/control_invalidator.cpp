/*
 * Collects an area to repaint in one 64-bit value, which a timer hands to the target every period.
 */
#include "gui/window/control_invalidator.h"

#include <bit>

namespace {
constexpr int kPeriod = 50;
constexpr int kFarthest = 0x7FFF;
constexpr RRect kEverything{0, 0, kFarthest, kFarthest};

// Four 16-bit fields make exactly the 64 bits that bit_cast needs.
struct PackedArea {
    uint16_t x, y, width, height;
};
}  // namespace

void RControlInvalidator::SetTarget(std::function<void(const RRect& area)> invalidate) {
    timer.Start(invalidate ? kPeriod : 0, [this, invalidate] {
        // Reading and clearing are one step, so an area stored meanwhile is not wiped out.
        const auto area = std::bit_cast<PackedArea>(waiting.exchange(0));
        if (area.width > 0) invalidate(RRect::FromSize({area.x, area.y}, {area.width, area.height}));
    });
    active = timer.IsRunning();
}

void RControlInvalidator::InvalidateWholeControl() {
    InvalidateRect(kEverything);
}

void RControlInvalidator::InvalidateRect(const RRect& area) {
    // Cutting to 0 to 0x7FFF makes every field fit, even the full width of 0x8000.
    const RRect inside = area.Intersection(kEverything);
    if (!active || inside.IsEmpty()) return;
    waiting = std::bit_cast<uint64_t>(PackedArea{uint16_t(inside.left), uint16_t(inside.top),
                                                 uint16_t(inside.Width()), uint16_t(inside.Height())});
}
