#pragma once
#include <cstdint>

/// Keys by what is printed on them. Letters and digits are their capital characters: 'A', '7'.
namespace RKey {
enum : uint32_t {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Shift = 16,
    Ctrl = 17,
    Alt = 18,
    Pause = 19,
    CapsLock = 20,
    Escape = 27,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Print = 44,
    Insert = 45,
    Delete = 46,
    Menu = 93,
    Numpad0 = 96,  ///< the other digits follow
    Multiply = 106,
    Add = 107,
    Separator = 108,
    Subtract = 109,
    Decimal = 110,
    Divide = 111,
    F1 = 112,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    NumLock = 144,
    ScrollLock = 145,
    Plus = 187,
    Comma = 188,
    Minus = 189,
    Period = 190,
};
}

/// What is held during an event, as bits.
namespace RModifier {
enum : uint8_t {
    None = 0,
    LeftButton = 1,
    MiddleButton = 2,
    RightButton = 4,
    Ctrl = 16,
    Alt = 32,
    Shift = 64,
    Buttons = LeftButton | MiddleButton | RightButton,
    Keys = Ctrl | Alt | Shift,
};
}
