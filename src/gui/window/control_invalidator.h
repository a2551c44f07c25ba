#pragma once
#include <atomic>

#include "gui/raster/geometry.h"
#include "gui/window/timer.h"

/// Lets any thread ask for a control to be repainted: it leaves a rectangle, which the editor looks at 20
/// times a second. Marking neither waits nor allocates, and nothing piles up while the editor is closed.
class RControlInvalidator {
public:
    /// On the editor's stack. The control outlives the invalidator, or is replaced by null before it goes.
    template <class Control>
    void SetControl(Control* control) {
        if (!control) return SetTarget(nullptr);
        SetTarget([control](const RRect& area) { control->InvalidateRect(area); });
    }
    void SetTarget(std::function<void(const RRect& area)> invalidate);
    bool IsActive() const { return active; }

    void InvalidateWholeControl();
    /// Replaces a rectangle that still waits.
    void InvalidateRect(const RRect& area);

private:
    RTimer timer;
    std::atomic<bool> active = false;
    std::atomic<uint64_t> waiting = 0;  // corner and size, 16 bits each
};
