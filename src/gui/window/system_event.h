#pragma once
#include <cstdint>
#include <cstdlib>

#include "gui/raster/geometry.h"
#include "platform/keys.h"

class RWindowClient;

/// What the mouse, the keyboard or the focus did. Fields that a kind does not use are 0.
struct RSystemEvent {
    enum Kind {
        LeftButtonDown,
        RightButtonDown,
        MiddleButtonDown,
        LeftButtonUp,
        RightButtonUp,
        MiddleButtonUp,
        LeftDoubleClick,  ///< a double click that nobody takes comes again as a button down
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        MouseEnter,
        MouseLeave,
        KeyDown,
        KeyUp,
        Character,
        FocusIn,
        FocusOut,
        WindowFocus,
        Resized,
        Hidden,
    };
    static constexpr int kWheelNotch = 120;

    Kind kind = MouseMove;
    int x = 0, y = 0;        ///< of the pointer in the window, also for keys
    uint8_t modifiers = 0;   ///< `RModifier`
    uint32_t code = 0;       ///< `RKey`
    char16_t character = 0;  ///< also 8, 9, 13, 27 for their keys, and 1 to 26 for Ctrl with a letter
    int wheelDelta = 0;      ///< positive away from the user
    bool focusGained = false;
    RWindowClient* otherWindow = nullptr;  ///< which of ours got the focus that this one lost

    RPoint Position() const { return {x, y}; }
    bool IsMouseEvent() const { return kind <= MouseLeave; }
    bool IsButtonDown() const { return kind <= MiddleButtonDown; }
    bool IsButtonUp() const { return kind >= LeftButtonUp && kind <= MiddleButtonUp; }
    bool IsDoubleClick() const { return kind >= LeftDoubleClick && kind <= MiddleDoubleClick; }
    /// The button that is pressed, released or double-clicked, as its `RModifier`; 0 for other kinds.
    uint8_t GetButton() const {
        constexpr uint8_t buttons[] = {RModifier::LeftButton, RModifier::RightButton,
                                       RModifier::MiddleButton};
        return kind < MouseMove ? buttons[kind % 3] : 0;
    }
    /// Whether all of these are held.
    bool Holds(uint8_t wanted) const { return (modifiers & wanted) == wanted; }
};

/// Whole notches; less than one counts as one.
inline int WheelDeltaToSteps(int delta) {
    if (std::abs(delta) >= RSystemEvent::kWheelNotch) return delta / RSystemEvent::kWheelNotch;
    return (delta > 0) - (delta < 0);
}
