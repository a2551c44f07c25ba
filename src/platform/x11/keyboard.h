#pragma once
#include <xkbcommon/xkbcommon-compose.h>

#include "platform/display.h"
#include "platform/x11/connection.h"

namespace platform::x11 {

/// The buttons and keys of an event's state, as `RModifier` bits.
uint8_t ToModifiers(uint16_t state);

/// Says what keys mean in the user's layout, dead keys and compose sequences included.
class Keyboard {
public:
    explicit Keyboard(Connection& connection);

    /// True when the event told of another layout.
    bool Notice(const xcb_generic_event_t& event);
    /// Fills in key, text and modifiers.
    void Translate(const xcb_key_press_event_t& key, DisplayEvent& event);

private:
    template <class T, void (*release)(T*)>
    struct Releaser {
        void operator()(T* object) const { release(object); }
    };
    template <class T, void (*release)(T*)>
    using Held = std::unique_ptr<T, Releaser<T, release>>;

    bool LoadLayout();
    uint32_t GetKey(xkb_keycode_t code) const;
    std::string GetText(xkb_keycode_t code);

    Connection& connection;
    uint8_t layoutEvent = 0;  // 0 without the extension
    Held<xkb_context, xkb_context_unref> context;
    Held<xkb_state, xkb_state_unref> state;  // loaded at the first key
    Held<xkb_compose_state, xkb_compose_state_unref> compose;
};

}  // namespace platform::x11
