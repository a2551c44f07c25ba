#pragma once
#include "platform/socket.h"
#include "streams/stream.h"

/// One end of a connection.
struct RNetEntity {
    RString name;
    std::array<uint8_t, 4> address{};
    uint16_t port = 0;

    /// Takes a name or a dotted address; throws when nobody knows it.
    void Resolve(const RString& host, const std::stop_token& stop = {});
    void ResolveLocalHost();
    /// Looks the name up, without a time limit; an address may have none.
    void SetAddress(const std::array<uint8_t, 4>& newAddress);
    RString GetAddressText() const;
    RString GetPortText() const { return RString::FromInteger(port); }
};

/// A connection to a server. Nobody waits for long: a server that stays silent counts as gone.
class RTCPClient : public RStream {
public:
    /// The milliseconds that connecting, one `Write` and every 4 KB of an answer may take.
    static constexpr uint32_t kPatience = 5000;

    /// `host` is a name or a dotted address.
    void Open(const RString& host, uint16_t port);
    /// To `remote`, whose port stays when none is given.
    void Connect(uint16_t port = 0);
    void Close() { socket.Close(); }
    bool IsOpen() const override { return socket.IsOpen(); }

    void Write(const void* data, int count) override;
    /// Waits for all that was asked for. Fewer bytes, or -1 for none, mean that the connection has ended;
    /// throws when the server has only fallen silent.
    int Read(void* data, int count) override;

    RNetEntity remote;
    /// A request to stop makes whatever waits fail soon.
    std::stop_token stop;

protected:
    /// From now on everything together may take so many milliseconds.
    void LimitTime(uint32_t milliseconds);
    /// What the server may still send on this connection. After `promised` bytes its silence is an end, too.
    void LimitAnswer(int64_t promised, int64_t largest);

private:
    void ConnectInTimeLeft(uint16_t port);
    void StartClock();
    uint32_t TimeLeft() const;
    void CheckTime() const;

    platform::Socket socket;
    uint64_t deadline = 0, lastDeadline = UINT64_MAX;
    int received = 0;  // bytes since the clock was started
    int64_t promisedLeft = INT64_MAX, allowedLeft = INT64_MAX;
    bool ended = false;
};
