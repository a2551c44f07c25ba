#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <stop_token>
#include <string>

namespace platform {

/// A machine on the network.
struct NetworkHost {
    std::string name;
    std::array<uint8_t, 4> address{};  ///< 192, 168, 1, 20
};

// A wait lasts no longer than its time-out in milliseconds, and ends soon after a stop was requested.

/// Finds the IPv4 address of a name or of a dotted address, which needs no name service.
std::optional<NetworkHost> ResolveHost(const std::string& name, uint32_t timeout,
                                       const std::stop_token& stop = {});
/// Empty when there is none. The first waits as long as the name service likes.
std::string GetHostName(const std::array<uint8_t, 4>& address);
std::string GetLocalHostName();

/// One TCP connection. A peer that has gone raises no signal.
class Socket {
public:
    Socket() = default;
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;
    ~Socket() { Close(); }

    /// Makes a socket without a connection; `Connect` does so itself where there is none.
    bool Create();
    bool Connect(const NetworkHost& host, uint16_t port, uint32_t timeout, const std::stop_token& stop = {});
    void Close();
    bool IsOpen() const { return handle >= 0; }

    /// The bytes moved, at least 1; 0 when the peer has closed the connection, -1 after a failure.
    /// `HasGivenUp` then tells whether it was the wait that ended.
    int Receive(void* data, int count, uint32_t timeout, const std::stop_token& stop = {});
    int Send(const void* data, int count, uint32_t timeout, const std::stop_token& stop = {});
    bool HasGivenUp() const { return hasGivenUp; }

private:
    template <class Transfer>
    int TransferWithin(short event, uint32_t timeout, const std::stop_token& stop, Transfer transfer);

    int handle = -1;
    bool hasGivenUp = false;
};

}  // namespace platform
