#include "streams/tcp_client.h"

#include "core/exception.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "platform/clock.h"

namespace {
template <class... Arguments>
[[noreturn]] void Fail(const char* message, const Arguments&... arguments) {
    constexpr int kNetworkFailure = 512;
    RStringFormat text(RTranslate(message));
    throw RException((text << ... << arguments), kNetworkFailure);
}
}  // namespace

void RNetEntity::Resolve(const RString& host) {
    const auto found = platform::ResolveHost(host.ToUTF8(), RTCPClient::kPatience);
    if (host.IsEmpty() || !found) Fail("Could not resolve network name \"{0}\".", host);
    name = RString::FromUTF8(found->name);
    address = found->address;
}

void RNetEntity::ResolveLocalHost() {
    name = RString::FromUTF8(platform::GetLocalHostName());
    if (name.IsEmpty()) Fail("Could not resolve host network name.");
    Resolve(name);
}

void RNetEntity::SetAddress(const std::array<uint8_t, 4>& newAddress) {
    address = newAddress;
    name = RString::FromUTF8(platform::GetHostName(address));
}

RString RNetEntity::GetAddressText() const {
    return RStringFormat("{0}.{1}.{2}.{3}") << address[0] << address[1] << address[2] << address[3];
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
    StartClock();
    remote.Resolve(host);
    ConnectInTimeLeft(port);
}

void RTCPClient::Connect(uint16_t port) {
    StartClock();
    ConnectInTimeLeft(port);
}

void RTCPClient::ConnectInTimeLeft(uint16_t port) {
    if (port != 0) remote.port = port;
    ended = false;
    if (!socket.Create()) Fail("Could not create TCP socket.");
    if (!socket.Connect({.name = {}, .address = remote.address}, remote.port, TimeLeft()))
        Fail("Could not connect to a TCP server (host {0}, port {1}, code {2}).", remote.GetAddressText(),
             remote.GetPortText(), -1);
}

void RTCPClient::Write(const void* data, int count) {
    if (!IsOpen()) Fail("Could not write to socket stream.");
    StartClock();
    const auto* bytes = static_cast<const char*>(data);
    for (int sent = 0; sent < count;) {
        const int moved = socket.Send(bytes + sent, count - sent, TimeLeft());
        if (moved <= 0)
            Fail(sent == 0 ? "All data were not sent before target disconnected."
                           : "Not all data have been sent.");
        sent += moved;
    }
}

int RTCPClient::Read(void* data, int count) {
    if (!IsOpen()) Fail("The network socket stream has not been initialized.");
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
