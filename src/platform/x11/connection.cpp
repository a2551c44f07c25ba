/*
 * Wraps an xcb connection for the other X11 code: it picks the default screen, looks up atoms, and
 * reads and writes properties and messages by name. Requests are queued until something sends
 * them; Await and Send do so, while SetWords, SetBytes and CreateMailbox leave their last request
 * to a later flush. A failed lookup shows as a null reply and becomes XCB_NONE or an empty
 * Property.
 */
#include "platform/x11/connection.h"

#include <algorithm>

namespace platform::x11 {

namespace {
/// The most that every server takes in one request, less the request's head.
constexpr size_t kLongestPiece = 16000;
// xcb_get_property counts in units of 4 bytes, so this asks for up to 64 MiB; a longer property
// would come back cut.
constexpr uint32_t kMostWords = 1 << 24;
}  // namespace

std::vector<uint32_t> Property::Words() const {
    // A remainder of less than 4 bytes is dropped: 10 bytes give 2 words.
    std::vector<uint32_t> words(bytes.size() / sizeof(uint32_t));
    if (!words.empty()) std::memcpy(words.data(), bytes.data(), words.size() * sizeof(uint32_t));
    return words;
}

Connection::Connection() {
    int number = 0;
    connection = xcb_connect(nullptr, &number);
    if (xcb_connection_has_error(connection)) return;
    // xcb_connect has stored the number of the default screen; 1 passes over the first screen and
    // takes the second. If none matches, screen stays null and IsBroken tells so.
    for (auto each = xcb_setup_roots_iterator(xcb_get_setup(connection)); each.rem; xcb_screen_next(&each))
        if (number-- == 0) screen = each.data;
}

bool Connection::Has(xcb_extension_t& extension) const {
    const xcb_query_extension_reply_t* answer = xcb_get_extension_data(connection, &extension);
    return answer && answer->present;
}

xcb_atom_t Connection::Atom(const std::string& name) {
    // A failed lookup leaves XCB_NONE in the map, so the next call asks the server again; a found
    // atom costs its round trip only once.
    xcb_atom_t& atom = atoms[name];
    if (atom != XCB_NONE) return atom;
    const auto reply =
        Await(xcb_intern_atom_reply, xcb_intern_atom(connection, false, name.size(), name.data()));
    return atom = reply ? reply->atom : xcb_atom_t{XCB_NONE};
}

Property Connection::GetProperty(xcb_window_t window, const std::string& name, bool remove) {
    const auto reply = Await(xcb_get_property_reply, xcb_get_property(connection, remove, window, Atom(name),
                                                                      XCB_ATOM_ANY, 0, kMostWords));
    if (!reply) return {};
    return {reply->type, std::string(static_cast<const char*>(xcb_get_property_value(reply.get())),
                                     xcb_get_property_value_length(reply.get()))};
}

void Connection::SetWords(xcb_window_t window, const std::string& name, xcb_atom_t type,
                          const std::vector<uint32_t>& words) {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, Atom(name), type, 32, words.size(),
                        words.data());
}

void Connection::SetBytes(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, std::string_view bytes) {
    // The first piece replaces the old value and the others are appended: 40,000 bytes go as
    // 16,000, 16,000 and 8,000. The loop runs once even for empty bytes, so that the old value
    // still goes.
    uint8_t mode = XCB_PROP_MODE_REPLACE;
    do {
        const std::string_view piece = bytes.substr(0, kLongestPiece);
        xcb_change_property(connection, mode, window, name, type, 8, piece.size(), piece.data());
        bytes.remove_prefix(piece.size());
        mode = XCB_PROP_MODE_APPEND;
    } while (!bytes.empty());
}

xcb_client_message_event_t Connection::MakeMessage(xcb_window_t window, const std::string& type,
                                                   std::initializer_list<uint32_t> words) {
    xcb_client_message_event_t message{
        .response_type = XCB_CLIENT_MESSAGE, .format = 32, .window = window, .type = Atom(type)};
    // The message has room for five words, and callers must not pass more; those not given stay 0.
    std::ranges::copy(words, message.data.data32);
    return message;
}

void Connection::SendMessage(xcb_window_t to, const std::string& type,
                             std::initializer_list<uint32_t> words) {
    Send(to, XCB_EVENT_MASK_NO_EVENT, MakeMessage(to, type, words));
}

void Connection::AskWindowManager(xcb_window_t about, const std::string& type,
                                  std::initializer_list<uint32_t> words) {
    // The event goes to the root window, where the window manager listens with these masks, while
    // the message itself names the window it is about.
    Send(Root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
         MakeMessage(about, type, words));
}

xcb_window_t Connection::CreateMailbox() {
    const xcb_window_t window = xcb_generate_id(connection);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // X demands depth 0 and border 0 of an input-only window, and refuses a size of 0.
    xcb_create_window(connection, 0, window, Root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    return window;
}

xcb_window_t Connection::FindTopWindow(xcb_window_t window) {
    // Climbs one parent at a time. The root's parent is XCB_NONE, which ends the search, as does a
    // window that vanishes on the way, because its query gets no reply.
    while (window != XCB_NONE && GetProperty(window, "WM_STATE").type == XCB_NONE) {
        const auto tree = Await(xcb_query_tree_reply, xcb_query_tree(connection, window));
        window = tree ? tree->parent : xcb_window_t{XCB_NONE};
    }
    return window;
}

}  // namespace platform::x11
