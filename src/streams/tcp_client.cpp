#include "streams/tcp_client.h"

#include <algorithm>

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

[[noreturn]] void FailLate() {
    Fail("The server did not answer in time.");
}
}  // namespace

void RNetEntity::Resolve(const RString& host, const std::stop_token& stop) {
    const auto found = platform::ResolveHost(host.ToUTF8(), RTCPClient::kPatience, stop);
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
    deadline = std::min(platform::Milliseconds() + kPatience, lastDeadline);
    received = 0;
}

/// A server that is never silent would always be in time.
void RTCPClient::CheckTime() const {
    if (platform::Milliseconds() >= lastDeadline) FailLate();
}

void RTCPClient::LimitTime(uint32_t milliseconds) {
    lastDeadline = platform::Milliseconds() + milliseconds;
}

void RTCPClient::LimitAnswer(int64_t promised, int64_t largest) {
    promisedLeft = promised;
    allowedLeft = largest;
}

uint32_t RTCPClient::TimeLeft() const {
    const uint64_t now = platform::Milliseconds();
    return now < deadline ? static_cast<uint32_t>(deadline - now) : 0;
}

void RTCPClient::Open(const RString& host, uint16_t port) {
    Close();
    StartClock();
    remote.Resolve(host, stop);
    ConnectInTimeLeft(port);
}

void RTCPClient::Connect(uint16_t port) {
    StartClock();
    ConnectInTimeLeft(port);
}

void RTCPClient::ConnectInTimeLeft(uint16_t port) {
    if (port != 0) remote.port = port;
    ended = false;
    LimitAnswer(INT64_MAX, INT64_MAX);
    if (!socket.Create()) Fail("Could not create TCP socket.");
    if (!socket.Connect({.name = {}, .address = remote.address}, remote.port, TimeLeft(), stop))
        Fail("Could not connect to a TCP server (host {0}, port {1}, code {2}).", remote.GetAddressText(),
             remote.GetPortText(), -1);
}

void RTCPClient::Write(const void* data, int count) {
    if (!IsOpen()) Fail("Could not write to socket stream.");
    StartClock();
    const auto* bytes = static_cast<const char*>(data);
    for (int sent = 0; sent < count;) {
        CheckTime();
        const int moved = socket.Send(bytes + sent, count - sent, TimeLeft(), stop);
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
        CheckTime();
        const int moved = socket.Receive(bytes + total, count - total, TimeLeft(), stop);
        if (moved < 0 && socket.HasGivenUp() && promisedLeft > 0) FailLate();
        ended = moved <= 0;
        if (ended) break;
        total += moved;
        received += moved;
        promisedLeft -= moved;
        if ((allowedLeft -= moved) < 0) Fail("The answer of the server is too large.");
        if (received >= 4096) StartClock();
    }
    return total > 0 || count <= 0 ? total : -1;
}
