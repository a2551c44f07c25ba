/*
 * Turns X key events into key codes, modifier bits and text. Translate loads the layout if none is
 * held, sets the xkb state from the event's own state field, then takes the key from GetKey and
 * the characters from GetText, which runs them through the compose table. Notice has to see the
 * connection's events as well: it drops the layout when the server reports a change, and the next
 * key loads the new one. Without the XKB extension only the modifiers are filled in.
 */
#include "platform/x11/keyboard.h"

#include <xkbcommon/xkbcommon-x11.h>

#include "platform/keys.h"

// The header has a field of this name.
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

namespace platform::x11 {

namespace {

// Several symbols may share one code, such as both Shift keys, or the arrows of the keypad and the
// separate ones.
constexpr std::pair<xkb_keysym_t, uint32_t> kKeys[] = {
    {XKB_KEY_BackSpace, RKey::Backspace},
    {XKB_KEY_Tab, RKey::Tab},
    {XKB_KEY_ISO_Left_Tab, RKey::Tab},
    {XKB_KEY_Return, RKey::Enter},
    {XKB_KEY_KP_Enter, RKey::Enter},
    {XKB_KEY_Shift_L, RKey::Shift},
    {XKB_KEY_Shift_R, RKey::Shift},
    {XKB_KEY_Control_L, RKey::Ctrl},
    {XKB_KEY_Control_R, RKey::Ctrl},
    {XKB_KEY_Alt_L, RKey::Alt},
    {XKB_KEY_Alt_R, RKey::Alt},
    {XKB_KEY_Pause, RKey::Pause},
    {XKB_KEY_Caps_Lock, RKey::CapsLock},
    {XKB_KEY_Escape, RKey::Escape},
    {XKB_KEY_space, RKey::Space},
    {XKB_KEY_Prior, RKey::PageUp},
    {XKB_KEY_KP_Prior, RKey::PageUp},
    {XKB_KEY_Next, RKey::PageDown},
    {XKB_KEY_KP_Next, RKey::PageDown},
    {XKB_KEY_End, RKey::End},
    {XKB_KEY_KP_End, RKey::End},
    {XKB_KEY_Home, RKey::Home},
    {XKB_KEY_KP_Home, RKey::Home},
    {XKB_KEY_Left, RKey::Left},
    {XKB_KEY_KP_Left, RKey::Left},
    {XKB_KEY_Up, RKey::Up},
    {XKB_KEY_KP_Up, RKey::Up},
    {XKB_KEY_Right, RKey::Right},
    {XKB_KEY_KP_Right, RKey::Right},
    {XKB_KEY_Down, RKey::Down},
    {XKB_KEY_KP_Down, RKey::Down},
    {XKB_KEY_Print, RKey::Print},
    {XKB_KEY_Insert, RKey::Insert},
    {XKB_KEY_KP_Insert, RKey::Insert},
    {XKB_KEY_Delete, RKey::Delete},
    {XKB_KEY_KP_Delete, RKey::Delete},
    {XKB_KEY_Menu, RKey::Menu},
    {XKB_KEY_KP_Multiply, RKey::Multiply},
    {XKB_KEY_KP_Add, RKey::Add},
    {XKB_KEY_KP_Separator, RKey::Separator},
    {XKB_KEY_KP_Subtract, RKey::Subtract},
    {XKB_KEY_KP_Decimal, RKey::Decimal},
    {XKB_KEY_KP_Divide, RKey::Divide},
    {XKB_KEY_Num_Lock, RKey::NumLock},
    {XKB_KEY_Scroll_Lock, RKey::ScrollLock},
    {XKB_KEY_plus, RKey::Plus},
    {XKB_KEY_equal, RKey::Plus},
    {XKB_KEY_comma, RKey::Comma},
    {XKB_KEY_minus, RKey::Minus},
    {XKB_KEY_period, RKey::Period},
};

struct KeyRun {
    xkb_keysym_t first, last;
    uint32_t key;
};
// Symbols and codes both count up by one within a run, so the symbol c gives 'A' + 2 = 'C'.
// Capital letters need no run, as GetKey looks letters up on a key's unshifted level.
constexpr KeyRun kRuns[] = {
    {XKB_KEY_a, XKB_KEY_z, 'A'},
    {XKB_KEY_0, XKB_KEY_9, '0'},
    {XKB_KEY_KP_0, XKB_KEY_KP_9, RKey::Numpad0},
    {XKB_KEY_F1, XKB_KEY_F12, RKey::F1},
};

constexpr int kLayoutShift = 13;  // in an event's state
constexpr char kDeleteCharacter = 0x7F;

uint32_t ToKey(xkb_keysym_t symbol) {
    for (const KeyRun& run : kRuns)
        if (symbol >= run.first && symbol <= run.last) return run.key + (symbol - run.first);
    for (const auto& [known, key] : kKeys)
        if (known == symbol) return key;
    return RKey::None;
}

uint8_t GetOwnModifier(uint32_t key) {
    return key == RKey::Shift  ? RModifier::Shift
           : key == RKey::Ctrl ? RModifier::Ctrl
           : key == RKey::Alt  ? RModifier::Alt
                               : RModifier::None;
}

/// The host's locale is not ours to set or to rely on, so the environment is asked.
const char* GetLocaleName() {
    // This is the C library's order of precedence; an empty variable counts as unset.
    for (const char* variable : {"LC_ALL", "LC_CTYPE", "LANG"})
        if (const char* name = std::getenv(variable); name && *name) return name;
    return "C";
}

xkb_compose_state* LoadComposeTable(xkb_context* context) {
    // The second locale serves when the first has no compose table. With neither, GetText gives
    // each key's plain text.
    for (const char* locale : {GetLocaleName(), "en_US.UTF-8"}) {
        xkb_compose_table* table =
            xkb_compose_table_new_from_locale(context, locale, XKB_COMPOSE_COMPILE_NO_FLAGS);
        if (!table) continue;
        xkb_compose_state* state = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
        // The state holds its own reference to the table.
        xkb_compose_table_unref(table);
        return state;
    }
    return nullptr;
}

}  // namespace

uint8_t ToModifiers(uint16_t state) {
    constexpr std::pair<uint16_t, uint8_t> kBits[] = {
        {XCB_BUTTON_MASK_1, RModifier::LeftButton},
        {XCB_BUTTON_MASK_2, RModifier::MiddleButton},
        {XCB_BUTTON_MASK_3, RModifier::RightButton},
        {XCB_MOD_MASK_CONTROL, RModifier::Ctrl},
        {XCB_MOD_MASK_1, RModifier::Alt},
        {XCB_MOD_MASK_SHIFT, RModifier::Shift},
    };
    uint8_t modifiers = 0;
    for (const auto& [bit, modifier] : kBits)
        if (state & bit) modifiers |= modifier;
    return modifiers;
}

Keyboard::Keyboard(Connection& connection)
    : connection(connection), context(xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES)) {
    if (!context || !xkb_x11_setup_xkb_extension(
                        connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                        XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &layoutEvent, nullptr))
        return;
    // Keeps lesser messages of the library out of the host's error output.
    xkb_context_set_log_level(context.get(), XKB_LOG_LEVEL_CRITICAL);
    constexpr uint16_t kChanges = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t kAllParts = 0xFF;
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, kChanges, 0, kChanges, kAllParts, kAllParts,
                          nullptr);
    // A key that is held repeats its press, without releases in between.
    constexpr uint32_t kRepeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    // This request has a reply that nobody reads; unless discarded, it would stay stored in the
    // connection.
    xcb_discard_reply(
        connection,
        xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD, kRepeat, kRepeat, 0, 0, 0).sequence);
}

bool Keyboard::Notice(const xcb_generic_event_t& event) {
    // All XKB events share this one number and differ in a field of their own, so each of them
    // that arrives drops the layout. The top bit is not masked off, so an event sent by another
    // program does not match.
    if (layoutEvent == 0 || event.response_type != layoutEvent) return false;
    state.reset();
    return true;
}

bool Keyboard::LoadLayout() {
    if (state || layoutEvent == 0) return state != nullptr;
    const int device = xkb_x11_get_core_keyboard_device_id(connection);
    if (device < 0) return false;
    const Held<xkb_keymap, xkb_keymap_unref> keymap(
        xkb_x11_keymap_new_from_device(context.get(), connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS));
    if (keymap) state.reset(xkb_state_new(keymap.get()));
    // The compose state outlives a change of layout, since it depends on the locale alone. If it
    // is missing, each loading of a layout tries again.
    if (!compose) compose.reset(LoadComposeTable(context.get()));
    return state != nullptr;
}

uint32_t Keyboard::GetKey(xkb_keycode_t code) const {
    const xkb_keysym_t meant = xkb_state_key_get_one_sym(state.get(), code);
    // With Num Lock on, the keypad's 7 means KP_7 and gives Numpad0 + 7; with it off, the key
    // means KP_Home and gives Home.
    if (meant >= XKB_KEY_KP_Space && meant <= XKB_KEY_KP_Equal) return ToKey(meant);  // follows Num Lock

    xkb_keymap* keymap = xkb_state_get_keymap(state.get());
    const auto printed = [&](xkb_layout_index_t layout, xkb_level_index_t level) {
        const xkb_keysym_t* symbols = nullptr;
        return xkb_keymap_key_get_syms_by_level(keymap, code, layout, level, &symbols) > 0 ? ToKey(symbols[0])
                                                                                           : 0;
    };
    const xkb_layout_index_t current = xkb_state_key_get_layout(state.get(), code);
    // Some layouts have the digits above other signs.
    if (const uint32_t shifted = printed(current, 1); shifted >= '0' && shifted <= '9') return shifted;
    // Level 0 is read whatever Shift and Caps Lock say. If its symbol is unknown, as a Cyrillic
    // letter is, the first layout that has a known key in this place decides.
    uint32_t key = printed(current, 0);
    // Ctrl+C has to work while a layout without Latin letters is on.
    for (xkb_layout_index_t layout = 0; key == RKey::None && layout < xkb_keymap_num_layouts(keymap);
         layout++)
        key = printed(layout, 0);
    return key;
}

// Feeding moves the compose state on, so this must run once for each press and not for releases.
std::string Keyboard::GetText(xkb_keycode_t code) {
    char text[64] = {};
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state.get(), code);
    // A modifier is not accepted and leaves the status of the key before it.
    const bool fed = compose && xkb_compose_state_feed(compose.get(), symbol) == XKB_COMPOSE_FEED_ACCEPTED;
    // A dead acute starts a sequence and gives no text; an e after it completes the sequence and
    // gives é. A key that fits no sequence cancels it and gives no text either.
    const xkb_compose_status status = fed ? xkb_compose_state_get_status(compose.get()) : XKB_COMPOSE_NOTHING;
    if (status == XKB_COMPOSE_COMPOSED) xkb_compose_state_get_utf8(compose.get(), text, sizeof text);
    if (status == XKB_COMPOSE_NOTHING) xkb_state_key_get_utf8(state.get(), code, text, sizeof text);
    // The Delete key yields this character, which is not text to insert.
    return text[0] == kDeleteCharacter ? "" : text;
}

void Keyboard::Translate(const xcb_key_press_event_t& key, DisplayEvent& event) {
    uint8_t& modifiers = event.pointer.modifiers = ToModifiers(key.state);
    if (!LoadLayout()) return;
    // The server's state replaces the old one whole, so a missed key event leaves nothing behind.
    // Bits 0 to 7 are modifiers, bits 13 and 14 the layout: 0x2010 gives Mod2 and layout 1, the
    // second one.
    xkb_state_update_mask(state.get(), key.state & 0xFF, 0, 0, 0, 0, key.state >> kLayoutShift & 3);
    event.key = GetKey(key.detail);
    // The state is that before the event.
    if (event.kind == DisplayEvent::KeyUp) {
        // So the release of Shift reports no Shift, while its press, below, does.
        modifiers &= ~GetOwnModifier(event.key);
        return;
    }
    modifiers |= GetOwnModifier(event.key);
    // Ctrl with a letter gives a control character: Ctrl+C is 'C' - 'A' + 1 = 3. With Alt held the
    // text is left as it was, so that shortcuts type nothing.
    if (!(modifiers & (RModifier::Ctrl | RModifier::Alt)))
        event.text = GetText(key.detail);
    else if (!(modifiers & RModifier::Alt) && event.key >= 'A' && event.key <= 'Z')
        event.text = static_cast<char>(event.key - 'A' + 1);
}

}  // namespace platform::x11
