#pragma once
#include "platform/display.h"
#include "platform/x11/connection.h"

namespace platform::x11 {

/// Fetches one format of the clipboard from its owner.
class Paste {
public:
    explicit Paste(Connection& connection) : connection(connection), mailbox(connection.CreateMailbox()) {}

    void Begin(const std::string& format);
    /// True when the event was meant for it.
    bool Notice(const xcb_generic_event_t& event);
    bool IsDone() const { return stage == Stage::Done; }
    std::optional<std::string> TakeAnswer();

private:
    enum class Stage { Done, Asked, InPieces };

    void Ask(xcb_atom_t wanted);
    void Receive(const xcb_selection_notify_event_t& reply);
    void ReceivePiece();

    Connection& connection;
    xcb_window_t mailbox;
    Stage stage = Stage::Done;
    xcb_atom_t target = XCB_NONE;
    std::optional<std::string> answer;
};

/// The receiving side of files that are dragged out of another program.
class FileDrop {
public:
    explicit FileDrop(Connection& connection) : connection(connection) {}

    /// Tells other programs whether to try.
    void Advertise(xcb_window_t window, bool accepts);
    void HandleMessage(const xcb_client_message_event_t& message);
    /// The files and the pointer's place on the screen, once the other program has named them.
    std::optional<DisplayEvent> Receive(const xcb_selection_notify_event_t& reply);

private:
    Connection& connection;
    xcb_window_t source = XCB_NONE;
    bool offersFiles = false;
    Point screen;
};

}  // namespace platform::x11
