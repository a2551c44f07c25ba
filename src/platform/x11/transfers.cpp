/*
 * Gets data from other X programs, pasted or dropped, by selection conversion: the owner is asked
 * to write into the kInbox property of one of our windows, and a selection notify tells when to
 * read it. A paste goes from Asked to Done, by way of InPieces when the owner sends portions, and
 * a refused request for text is repeated as Latin-1. A drop runs through XdndEnter, XdndPosition
 * and XdndDrop, until the converted list of addresses becomes one event. The source window ties
 * these steps together and is cleared at the end.
 */
#include "platform/x11/transfers.h"

#include <algorithm>
#include <charconv>
#include <sstream>
#include <utility>

namespace platform::x11 {

namespace {

constexpr const char* kInbox = "RWINDOWS_TRANSFER";
constexpr const char* kFileList = "text/uri-list";
constexpr size_t kLongestPaste = 64 << 20;
constexpr uint32_t kDragVersion = 5;

// A Latin-1 byte equals its code point, so one from 0x80 up becomes two: 0xE9 gives 0xC0 | 3 =
// 0xC3, then 0x80 | 0x29 = 0xA9.
std::string Latin1ToUTF8(const std::string& text) {
    std::string result;
    for (const unsigned char byte : text) {
        if (byte >= 0x80) result += static_cast<char>(0xC0 | byte >> 6);
        result += static_cast<char>(byte >= 0x80 ? 0x80 | (byte & 0x3F) : byte);
    }
    return result;
}

/// Empty for an address that names no file.
std::string ToPath(std::string_view address) {
    constexpr std::string_view kScheme = "file:";
    if (!address.starts_with(kScheme)) return {};
    address.remove_prefix(kScheme.size());
    // Drops the host: "//pc/home/a" leaves "/home/a". Without another slash, find returns npos,
    // which min cuts to the length, and nothing remains.
    if (address.starts_with("//")) address.remove_prefix(std::min(address.find('/', 2), address.size()));
    std::string path;
    for (size_t i = 0; i < address.size(); i++) {
        uint8_t byte = 0;
        const char* digits = address.data() + i + 1;
        // Unless two hexadecimal digits follow, the percent sign stays as it is, as in "50%" or
        // "%4z".
        const bool escaped = address[i] == '%' && i + 2 < address.size() &&
                             std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        path += escaped ? static_cast<char>(byte) : address[i];
        if (escaped) i += 2;
    }
    // A decoded %00 would end the path early wherever it is used as a C string.
    return path.find('\0') == std::string::npos ? path : "";
}

}  // namespace

void Paste::Begin(const std::string& format) {
    answer.reset();
    Ask(connection.Atom(format));
}

void Paste::Ask(xcb_atom_t wanted) {
    target = wanted;
    stage = Stage::Asked;
    xcb_convert_selection(connection, mailbox, connection.Atom("CLIPBOARD"), target, connection.Atom(kInbox),
                          XCB_CURRENT_TIME);
    connection.Flush();
}

bool Paste::Notice(const xcb_generic_event_t& event) {
    if (GetType(event) == XCB_SELECTION_NOTIFY) {
        const auto reply = EventAs<xcb_selection_notify_event_t>(event);
        if (reply.requestor != mailbox) return false;
        // A late reply to an earlier request for another format is consumed without touching the
        // current one.
        if (stage == Stage::Asked && reply.target == target) Receive(reply);
        return true;
    }
    const auto change = EventAs<xcb_property_notify_event_t>(event);
    if (GetType(event) != XCB_PROPERTY_NOTIFY || change.window != mailbox) return false;
    // Deleting the property raises this event too, but brings no piece.
    if (stage == Stage::InPieces && change.state == XCB_PROPERTY_NEW_VALUE) ReceivePiece();
    return true;
}

void Paste::Receive(const xcb_selection_notify_event_t& reply) {
    // Has to precede Ask, which sets the stage back to Asked.
    stage = Stage::Done;
    if (reply.property == XCB_NONE) {
        if (target == connection.Atom(kClipboardText)) Ask(XCB_ATOM_STRING);  // old programs know no other
        return;
    }
    Property content = connection.GetProperty(mailbox, kInbox, true);
    if (content.type == connection.Atom("INCR")) {
        stage = Stage::InPieces;
        // ReceivePiece dereferences the answer, so it must hold a value while the stage is
        // InPieces.
        answer.emplace();
    } else if (content.type == target) {  // some owners answer every request with what they have
        answer = std::move(content.bytes);
    }
}

void Paste::ReceivePiece() {
    const Property piece = connection.GetProperty(mailbox, kInbox, true);
    // An empty piece of the right type ends the transfer and keeps the answer; a wrong type, or a
    // total above 64 MiB, discards everything.
    const bool failed = piece.type != target || answer->size() + piece.bytes.size() > kLongestPaste;
    if (failed || piece.bytes.empty()) stage = Stage::Done;
    if (failed)
        answer.reset();
    else
        *answer += piece.bytes;
}

std::optional<std::string> Paste::TakeAnswer() {
    // Converted only here, once whole. Taking it leaves nothing, so a second call returns none.
    if (answer && target == XCB_ATOM_STRING) answer = Latin1ToUTF8(*answer);
    return std::exchange(answer, std::nullopt);
}

void FileDrop::Advertise(xcb_window_t window, bool accepts) {
    if (accepts)
        connection.SetWords(window, "XdndAware", XCB_ATOM_ATOM, {kDragVersion});
    else
        xcb_delete_property(connection, window, connection.Atom("XdndAware"));
}

void FileDrop::HandleMessage(const xcb_client_message_event_t& message) {
    const uint32_t* words = message.data.data32;
    if (message.type == connection.Atom("XdndEnter")) {
        source = words[0];
        const bool moreThanThree = words[1] & 1;
        const auto types = moreThanThree ? connection.GetProperty(source, "XdndTypeList").Words()
                                         : std::vector(words + 2, words + 5);
        offersFiles = std::ranges::count(types, connection.Atom(kFileList)) > 0;
    }
    // Ignores messages from any program but the one that entered last.
    if (words[0] != source) return;
    if (message.type == connection.Atom("XdndPosition")) {
        // Two signed halves: 0x0780FFF6 means x = 1920 and y = -10, on a monitor above the origin.
        screen = {static_cast<int16_t>(words[2] >> 16), static_cast<int16_t>(words[2])};
        connection.SendMessage(
            source, "XdndStatus",
            {message.window, offersFiles, 0, 0, offersFiles ? connection.Atom("XdndActionCopy") : 0});
    } else if (message.type == connection.Atom("XdndDrop")) {
        // The last word is the time of the drop. The answer arrives as a selection notify, which
        // Receive handles.
        xcb_convert_selection(connection, message.window, connection.Atom("XdndSelection"),
                              connection.Atom(kFileList), connection.Atom(kInbox), words[2]);
        connection.Flush();
    }
}

std::optional<DisplayEvent> FileDrop::Receive(const xcb_selection_notify_event_t& reply) {
    if (source == XCB_NONE || reply.selection != connection.Atom("XdndSelection")) return {};
    DisplayEvent event{.kind = DisplayEvent::Dropped, .window = reply.requestor, .pointer = {screen}};
    std::istringstream lines(connection.GetProperty(reply.requestor, kInbox, true).bytes);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        // Comment lines of the list and addresses with other schemes yield an empty path and drop
        // out.
        if (std::string path = ToPath(line); !path.empty()) event.paths.push_back(std::move(path));
    }
    const bool taken = !event.paths.empty();
    // Sent even when no file was usable, as the source waits for it. Clearing the source makes a
    // repeated notify count for nothing.
    connection.SendMessage(std::exchange(source, XCB_NONE), "XdndFinished",
                           {reply.requestor, taken, taken ? connection.Atom("XdndActionCopy") : 0});
    return taken ? std::optional(std::move(event)) : std::nullopt;
}

}  // namespace platform::x11
