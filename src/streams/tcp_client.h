#pragma once
#include "platform/socket.h"
#include "streams/stream.h"

/// A connection to a server. Nobody waits for long: a server that stays silent counts as gone.
class RTCPClient : public RStream {
public:
    /// The longest wait of an operation in milliseconds.
    static constexpr uint32_t kPatience = 5000;

    /// `host` is a name or a dotted address.
    void Open(const RString& host, uint16_t port);
    void Close() { socket.Close(); }
    bool IsOpen() const override { return socket.IsOpen(); }

    void Write(const void* data, int count) override;
    /// Waits for all that was asked for. Fewer bytes, or -1 for none, mean that the connection has ended.
    int Read(void* data, int count) override;

protected:
    /// While set, the operations together have the time that each of them has otherwise.
    void ShareTime(bool share);

private:
    void StartClock();
    uint32_t TimeLeft() const;

    platform::Socket socket;
    uint64_t deadline = 0;
    bool timeIsShared = false;
    bool ended = false;
};
