/*
 * Plays a fixed list of answers to real socket clients, one connection per answer, on a thread of
 * its own. The constructor has the port ready before the thread starts, so a client can connect as
 * soon as the object exists. The thread alone fills the list of requests, without a lock, and
 * Finish joins it before handing the list out. A test must therefore open as many connections as
 * there are answers, or Finish and the destructor wait forever.
 */
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>
#include <vector>

/// Answers one connection after the other on the loopback address and keeps what it was asked.
class LoopbackServer {
public:
    /// An answer that ends in "..." keeps the connection open until the client hangs up.
    explicit LoopbackServer(std::vector<std::string> answers) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 4) != 0)
            abort();
        // The address was bound with port 0, which lets the system choose a free port, and here
        // the choice is read back.
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        // The answers are captured by value, since the thread outlives the constructor's
        // parameter.
        thread = std::thread([this, answers] {
            for (const std::string& answer : answers) Serve(answer);
        });
    }
    ~LoopbackServer() { Finish(); }

    /// The requests, complete once all answers are given.
    const std::vector<std::string>& Finish() {
        // The destructor calls Finish again after a test did, and then there is nothing left to
        // join or close.
        if (thread.joinable()) {
            thread.join();
            close(listener);
        }
        return requests;
    }
    int port;

private:
    void Serve(std::string answer) {
        const int client = accept(listener, nullptr, nullptr);
        std::string request;
        char piece[4096];
        while (!IsComplete(request)) {
            const ssize_t got = recv(client, piece, sizeof piece, 0);
            if (got <= 0) break;
            request.append(piece, got);
        }
        requests.push_back(request);
        const bool waits = answer.ends_with("...");
        if (waits) answer.resize(answer.size() - 3);
        // Without this flag, a client that has already hung up would end the whole test program
        // with SIGPIPE.
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        // Returns when the client closes its end, which is what keeps the connection open until
        // then.
        if (waits) recv(client, piece, sizeof piece, 0);
        close(client);
    }
    static bool IsComplete(const std::string& request) {
        const size_t end = request.find("\n\n"), length = request.find("Content-Length: ");
        const size_t body = length == request.npos ? 0 : std::stoul(request.substr(length + 16));
        // With "Content-Length: 5", the request is complete five bytes after the empty line.
        // Without the field, it ends at the empty line itself.
        return end != request.npos && request.size() >= end + 2 + body;
    }

    int listener;
    std::thread thread;
    std::vector<std::string> requests;
};
