#pragma once
#include <xcb/xcb.h>

#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform::x11 {

struct Free {
    void operator()(void* block) const { std::free(block); }
};
/// A reply or an event; null when the request failed.
template <class T>
using Owned = std::unique_ptr<T, Free>;
using RawEvent = Owned<xcb_generic_event_t>;

/// Whether or not another program sent it.
inline int GetType(const xcb_generic_event_t& event) {
    return event.response_type & 0x7F;
}
template <class T>
T EventAs(const xcb_generic_event_t& event) {
    T typed;
    static_assert(sizeof typed <= sizeof event);
    std::memcpy(&typed, &event, sizeof typed);
    return typed;
}

struct Property {
    xcb_atom_t type = XCB_NONE;
    std::string bytes;

    std::vector<uint32_t> Words() const;
};

/// A connection to the X server that is ours alone. Errors are only events here, so none can end the host.
class Connection {
public:
    Connection();
    Connection(const Connection&) = delete;
    ~Connection() { xcb_disconnect(connection); }

    operator xcb_connection_t*() const { return connection; }
    bool IsBroken() const { return !screen || xcb_connection_has_error(connection); }
    bool Has(xcb_extension_t& extension) const;
    const xcb_screen_t& Screen() const { return *screen; }
    xcb_window_t Root() const { return screen->root; }
    void Flush() const { xcb_flush(connection); }

    /// Waits for the answer to a request: `Await(xcb_get_geometry_reply, xcb_get_geometry(...))`.
    template <class Reply, class Cookie>
    Owned<Reply> Await(Reply* (*receive)(xcb_connection_t*, Cookie, xcb_generic_error_t**),
                       Cookie cookie) const {
        return Owned<Reply>(receive(connection, cookie, nullptr));
    }

    xcb_atom_t Atom(const std::string& name);
    Property GetProperty(xcb_window_t window, const std::string& name, bool remove = false);
    void SetWords(xcb_window_t window, const std::string& name, xcb_atom_t type,
                  const std::vector<uint32_t>& words);
    void SetBytes(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, std::string_view bytes);

    template <class Event>
    void Send(xcb_window_t to, uint32_t mask, const Event& event) const {
        char wire[32] = {};
        std::memcpy(wire, &event, sizeof event);
        xcb_send_event(connection, false, to, mask, wire);
        Flush();
    }
    /// To the program that owns the window.
    void SendMessage(xcb_window_t to, const std::string& type, std::initializer_list<uint32_t> words);
    void AskWindowManager(xcb_window_t about, const std::string& type, std::initializer_list<uint32_t> words);

    /// A window that is never shown and hears of changes of its properties.
    xcb_window_t CreateMailbox();
    /// The nearest window around this one that the window manager knows; none before the host shows it.
    xcb_window_t FindTopWindow(xcb_window_t window);

private:
    xcb_client_message_event_t MakeMessage(xcb_window_t window, const std::string& type,
                                           std::initializer_list<uint32_t> words);

    xcb_connection_t* connection;
    const xcb_screen_t* screen = nullptr;
    std::map<std::string, xcb_atom_t> atoms;
};

}  // namespace platform::x11
