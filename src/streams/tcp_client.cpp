#include "streams/tcp_client.h"

#include "core/exception.h"
#include "core/string_format.h"
#include "platform/clock.h"

namespace {
constexpr int kNetworkFailure = 512;  // exception code
}

void RTCPClient::StartClock() {
    deadline = platform::Milliseconds() + kPatience;
    received = 0;
}

uint32_t RTCPClient::TimeLeft() const {
    const uint64_t now = platform::Milliseconds();
    return now < deadline ? static_cast<uint32_t>(deadline - now) : 0;
}

void RTCPClient::Open(const RString& host, uint16_t port) {
    Close();
    ended = false;
    StartClock();
    const std::optional<platform::NetworkHost> server = platform::ResolveHost(host.ToUTF8(), TimeLeft());
    if (host.IsEmpty() || !server)
        throw RException(RStringFormat("Could not resolve network name \"{0}\".") << host, kNetworkFailure);
    if (!socket.Create()) throw RException("Could not create TCP socket.", kNetworkFailure);
    if (socket.Connect(*server, port, TimeLeft())) return;
    RString address;
    for (int part : server->address) address += (address.IsEmpty() ? "" : ".") + RString::FromInteger(part);
    throw RException(RStringFormat("Could not connect to a TCP server (host {0}, port {1}, code {2}).")
                         << address << port << -1,
                     kNetworkFailure);
}

void RTCPClient::Write(const void* data, int count) {
    if (!IsOpen()) throw RException("Could not write to socket stream.", kNetworkFailure);
    StartClock();
    const auto* bytes = static_cast<const char*>(data);
    for (int sent = 0; sent < count;) {
        const int moved = socket.Send(bytes + sent, count - sent, TimeLeft());
        if (moved <= 0)
            throw RException(sent == 0 ? "All data were not sent before target disconnected."
                                       : "Not all data have been sent.",
                             kNetworkFailure);
        sent += moved;
    }
}

int RTCPClient::Read(void* data, int count) {
    if (!IsOpen()) throw RException("The network socket stream has not been initialized.", kNetworkFailure);
    auto* bytes = static_cast<char*>(data);
    int total = 0;
    while (total < count && !ended) {
        const int moved = socket.Receive(bytes + total, count - total, TimeLeft());
        ended = moved <= 0;
        if (ended) break;
        total += moved;
        received += moved;
        if (received >= 4096) StartClock();
    }
    return total > 0 || count <= 0 ? total : -1;
}
