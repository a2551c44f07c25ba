#pragma once
#include "core/event.h"

/// A key was pressed while the sender or one of its children had the focus.
struct ROnKeyboardShortcutParams {
    RObject* sender = nullptr;
    uint32_t key = 0;
    uint8_t modifiers = 0;
    int x = 0, y = 0;
    uint8_t stage = 0;
    // From the shortcut that matched:
    uint32_t id = 0;
    uint64_t value = 0;
};

/// Which keys a handler hears.
struct RKeyboardShortcut {
    uint32_t key = 0;
    uint8_t modifiers = 0;
    bool allowOtherModifiers = false;
    uint8_t stage = 0;  ///< 0 after the focused control refused the key, 1 before it sees the key
    uint32_t id = 0;
    uint64_t value = 0;

    bool Matches(uint32_t pressed, uint8_t held) const {
        return key == pressed && (allowOtherModifiers ? (held & modifiers) == modifiers : held == modifiers);
    }
    bool Accept(ROnKeyboardShortcutParams& params) const {
        constexpr uint8_t kMouseButtons = 7;
        if (params.stage != stage || !Matches(params.key, params.modifiers & ~kMouseButtons)) return false;
        params.id = id;
        params.value = value;
        return true;
    }
};

/// The shortcuts of one control. `Post` tells whether one of them took the key.
class ROnKeyboardShortcut : public REvent<ROnKeyboardShortcutParams, RKeyboardShortcut> {
public:
    /// For key releases, which belong to a shortcut only while no mouse button is held.
    bool HasShortcut(uint32_t key, uint8_t modifiers, uint8_t stage = 0) const {
        return HasHandler([&](const RKeyboardShortcut& shortcut) {
            return shortcut.stage == stage && shortcut.Matches(key, modifiers);
        });
    }
};
