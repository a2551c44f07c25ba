/*
 * Keeps the clipboard's content ready for other programs, since X stores no copy and has each
 * paste fetch the bytes from the owner. OfferOnClipboard hands the bytes to the one Owner, which
 * notes them with their targets and claims the selection; the Owner's thread then answers requests
 * from them. The Owner's lock guards bytes and targets between the two sides, and ownerLock lets
 * one call at a time use or replace the Owner.
 */
#include "platform/x11/clipboard_owner.h"

#include <sys/socket.h>

#include <algorithm>
#include <mutex>
#include <thread>

#include "platform/display.h"
#include "platform/x11/connection.h"

namespace platform::x11 {

namespace {

class Owner {
public:
    Owner() {
        if (connection.IsBroken()) return;
        window = connection.CreateMailbox();
        thread = std::thread([this] { Serve(); });
    }
    ~Owner() {
        if (!thread.joinable()) return;
        // With the reading side shut, xcb_wait_for_event returns null and Serve ends. The join has
        // to come before the connection is destroyed, as the thread uses it until then.
        shutdown(xcb_get_file_descriptor(connection), SHUT_RD);  // ends the thread's wait
        thread.join();
    }

    bool Offer(const std::string& format, const std::string& newBytes) {
        if (connection.IsBroken()) return false;
        const std::lock_guard guard(lock);
        bytes = newBytes;
        targets = {connection.Atom(format)};
        if (format == kClipboardText) {
            targets.push_back(connection.Atom("text/plain;charset=utf-8"));
            // STRING means Latin-1, so the UTF-8 bytes fit that target only when they are plain
            // ASCII: é is C3 A9 in UTF-8 and would be pasted as two characters.
            const bool ascii = std::ranges::none_of(bytes, [](unsigned char byte) { return byte > 0x7F; });
            if (ascii) targets.push_back(XCB_ATOM_STRING);
        }
        targets.push_back(connection.Atom("TARGETS"));
        const xcb_atom_t clipboard = connection.Atom("CLIPBOARD");
        xcb_set_selection_owner(connection, window, clipboard, XCB_CURRENT_TIME);
        // The round trip also sends the claim. Only a missing reply counts as failure, whichever
        // owner the reply names.
        return connection.Await(xcb_get_selection_owner_reply,
                                xcb_get_selection_owner(connection, clipboard)) != nullptr;
    }

private:
    void Serve() {
        while (const RawEvent event{xcb_wait_for_event(connection)})
            if (GetType(*event) == XCB_SELECTION_REQUEST)
                Answer(EventAs<xcb_selection_request_event_t>(*event));
    }

    void Answer(const xcb_selection_request_event_t& request) {
        const std::lock_guard guard(lock);
        // Old clients may name no property; by convention the target's name then serves as one.
        xcb_atom_t property = request.property != XCB_NONE ? request.property : request.target;
        // A property of XCB_NONE in the notice tells the requestor that the target is refused.
        // This test comes first, so back() is not reached with an empty list.
        if (!std::ranges::count(targets, request.target))
            property = XCB_NONE;
        else if (request.target == targets.back())
            xcb_change_property(connection, XCB_PROP_MODE_REPLACE, request.requestor, property, XCB_ATOM_ATOM,
                                32, targets.size(), targets.data());
        else
            connection.SetBytes(request.requestor, property, request.target, bytes);
        connection.Send(request.requestor, XCB_EVENT_MASK_NO_EVENT,
                        xcb_selection_notify_event_t{.response_type = XCB_SELECTION_NOTIFY,
                                                     .time = request.time,
                                                     .requestor = request.requestor,
                                                     .selection = request.selection,
                                                     .target = request.target,
                                                     .property = property});
    }

    Connection connection;
    xcb_window_t window = XCB_NONE;
    std::mutex lock;
    std::vector<xcb_atom_t> targets;  // the last asks for this list
    std::string bytes;
    std::thread thread;
};

constinit std::mutex ownerLock;
constinit std::unique_ptr<Owner> owner;

}  // namespace

bool OfferOnClipboard(const std::string& format, const std::string& bytes) {
    const std::lock_guard guard(ownerLock);
    // A broken connection does not recover, so a failed offer is tried once more with a new Owner.
    if (owner && owner->Offer(format, bytes)) return true;
    owner = std::make_unique<Owner>();
    return owner->Offer(format, bytes);
}

}  // namespace platform::x11
