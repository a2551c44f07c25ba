/*
 * Looks up IPv4 hosts and moves bytes over TCP with time limits and a way to stop early. The
 * sockets never block by themselves: Connect, Receive and Send wait in WaitFor, which sleeps in
 * short naps so that a stop request is noticed soon. Name lookups follow the same pattern in Ask,
 * where the C library works in the background. Connect creates the socket if there is none yet and
 * closes it after a failure.
 */
#include "platform/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>

#include "platform/clock.h"

namespace platform {

namespace {

constexpr uint64_t kLongestNap = 100;  // in milliseconds, between two looks whether to stop

// `request` points into `name` and `wanted`, so the whole must stay at one address while the
// lookup runs. That is why it lives on the heap.
struct Question {
    std::string name;
    addrinfo wanted{};
    gaicb request{};
};

#ifdef __SANITIZE_THREAD__
/// The thread sanitizer does not survive the threads that the C library starts for itself.
bool Ask(std::unique_ptr<Question>& question, uint32_t, const std::stop_token&) {
    gaicb& request = question->request;
    return getaddrinfo(request.ar_name, nullptr, request.ar_request, &request.ar_result) == 0;
}
#else
/// Whether the name service answered in time. It writes the answer whenever it comes, so a question that was
/// given up is left behind for it.
bool Ask(std::unique_ptr<Question>& question, uint32_t timeout, const std::stop_token& stop) {
    gaicb* requests[] = {&question->request};
    if (getaddrinfo_a(GAI_NOWAIT, requests, 1, nullptr) != 0) return false;
    const uint64_t end = Milliseconds() + timeout;
    while (gai_error(requests[0]) == EAI_INPROGRESS) {
        const uint64_t now = Milliseconds();
        if (now >= end || stop.stop_requested()) {
            const int cancelled = gai_cancel(requests[0]);
            // The answer came between the last look and the cancelling, so it is used after all.
            if (cancelled == EAI_ALLDONE) break;
            // The library may still write into the question, so it must never be freed. After a
            // successful cancel the caller's pointer frees it as usual.
            if (cancelled == EAI_NOTCANCELED) question.release();
            return false;
        }
        // A nap is at most 100 ms, or 100000000 ns, so the field for seconds can stay 0.
        const timespec rest{0, static_cast<long>(std::min(end - now, kLongestNap) * 1000000)};
        gai_suspend(requests, 1, &rest);
    }
    return gai_error(requests[0]) == 0;
}
#endif

/// Whether the socket became ready; false with a reason in `errno` after the time-out.
bool WaitFor(int handle, short event, uint32_t timeout, const std::stop_token& stop) {
    const uint64_t end = Milliseconds() + timeout;
    while (!stop.stop_requested()) {
        const uint64_t now = Milliseconds();
        pollfd state{handle, event, 0};
        // A time-out of 250 ms gives naps of about 100, 100 and 50 ms, then a last look without
        // waiting. Even a time-out of 0 looks once.
        const int ready = poll(&state, 1, now < end ? static_cast<int>(std::min(end - now, kLongestNap)) : 0);
        // poll also reports errors and hang-ups this way; the call that follows finds out which.
        if (ready > 0) return true;
        if (ready < 0 && errno != EINTR) return false;
        if (ready == 0 && now >= end) {
            errno = ETIMEDOUT;
            return false;
        }
    }
    errno = ECANCELED;
    return false;
}

}  // namespace

std::optional<NetworkHost> ResolveHost(const std::string& name, uint32_t timeout,
                                       const std::stop_token& stop) {
    NetworkHost host{name, {}};
    if (inet_pton(AF_INET, name.c_str(), host.address.data()) == 1) return host;

    auto question = std::make_unique<Question>();
    question->name = name;
    question->wanted.ai_family = AF_INET;
    question->wanted.ai_socktype = SOCK_STREAM;
    question->wanted.ai_flags = AI_CANONNAME;
    question->request.ar_name = question->name.c_str();
    question->request.ar_request = &question->wanted;
    if (!Ask(question, timeout, stop)) return {};
    // From here the answer is freed separately; the question itself doesn't own it.
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> answer(question->request.ar_result, freeaddrinfo);
    if (answer->ai_canonname) host.name = answer->ai_canonname;
    // Only IPv4 was asked for, so the first answer has this type. Further addresses are ignored.
    const auto* address = reinterpret_cast<const sockaddr_in*>(answer->ai_addr);
    std::memcpy(host.address.data(), &address->sin_addr, host.address.size());
    return host;
}

std::string GetHostName(const std::array<uint8_t, 4>& address) {
    sockaddr_in asked{};
    asked.sin_family = AF_INET;
    std::memcpy(&asked.sin_addr, address.data(), address.size());
    char name[NI_MAXHOST];
    const auto* any = reinterpret_cast<const sockaddr*>(&asked);
    // NI_NAMEREQD makes an address without a name fail, instead of giving its digits back as text.
    return getnameinfo(any, sizeof asked, name, sizeof name, nullptr, 0, NI_NAMEREQD) == 0 ? name : "";
}

std::string GetLocalHostName() {
    char name[256] = "";
    // The last byte stays zero, so a name that is cut short still ends properly.
    gethostname(name, sizeof name - 1);
    return name;
}

bool Socket::Create() {
    Close();
    handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    // The system takes megabytes at once if it may. On a slow line they are still on their way when the wait
    // for an answer is over.
    constexpr int kSecondOnASlowLine = 32 << 10;
    setsockopt(handle, SOL_SOCKET, SO_SNDBUF, &kSecondOnASlowLine, sizeof kSecondOnASlowLine);
    return IsOpen();
}

bool Socket::Connect(const NetworkHost& host, uint16_t port, uint32_t timeout, const std::stop_token& stop) {
    if (!IsOpen() && !Create()) return false;
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    std::memcpy(&address.sin_addr, host.address.data(), host.address.size());

    int error = 0;
    if (connect(handle, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
        error = errno;
        // The usual case for a socket that doesn't block: the connection is still being made.
        if (error == EINPROGRESS) {
            socklen_t size = sizeof error;
            if (!WaitFor(handle, POLLOUT, timeout, stop))
                error = errno;
            else
                getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &size);
        }
    }
    if (error != 0) Close();
    // Closing may have changed errno, so the reason is put back afterwards.
    errno = error;
    return error == 0;
}

void Socket::Close() {
    if (IsOpen()) close(handle);
    // Forgetting the number keeps a second Close from closing a file that has received it since.
    handle = -1;
}

/// Repeats a transfer until it moves something, fails or runs out of time.
template <class Transfer>
int Socket::TransferWithin(short event, uint32_t timeout, const std::stop_token& stop, Transfer transfer) {
    hasGivenUp = false;
    while (WaitFor(handle, event, timeout, stop)) {
        const ssize_t moved = transfer();
        // May be fewer bytes than asked for, so callers must go on with the rest. For Receive, 0
        // means that the other side has finished sending.
        if (moved >= 0) return static_cast<int>(moved);
        // Readiness can be gone again by the time of the call; then the wait starts over.
        if (errno != EAGAIN && errno != EINTR) return -1;
    }
    // Both failures return -1; this tells a wait that ended without readiness from a transfer that
    // failed.
    hasGivenUp = true;
    return -1;
}

int Socket::Receive(void* data, int count, uint32_t timeout, const std::stop_token& stop) {
    return TransferWithin(POLLIN, timeout, stop, [&] { return recv(handle, data, count, 0); });
}

int Socket::Send(const void* data, int count, uint32_t timeout, const std::stop_token& stop) {
    // Without MSG_NOSIGNAL, sending to a closed connection would raise SIGPIPE, which by default
    // ends the whole process.
    return TransferWithin(POLLOUT, timeout, stop, [&] { return send(handle, data, count, MSG_NOSIGNAL); });
}

}  // namespace platform
