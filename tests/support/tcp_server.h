#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

/// Serves one connection at a time on a free port of this machine: the test's function gets each connection
/// and talks through `Read` and `Write`; its end closes the connection.
class TcpServer {
public:
    class Connection {
    public:
        explicit Connection(int handle) : handle(handle) {}
        /// Whatever has come, at least one byte; empty when the client has closed.
        std::string Read() {
            char bytes[4096];
            const ssize_t count = recv(handle, bytes, sizeof bytes, 0);
            return std::string(bytes, count > 0 ? count : 0);
        }
        /// False once the client has closed.
        bool Write(const std::string& text) {
            return send(handle, text.data(), text.size(), MSG_NOSIGNAL) >= 0;
        }

    private:
        int handle;
    };

    explicit TcpServer(std::function<void(Connection)> serve) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 8);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread = std::thread([this, serve] {
            for (;;) {
                const int client = accept(listener, nullptr, nullptr);
                if (client < 0) return;
                serve(Connection(client));
                close(client);
            }
        });
    }
    ~TcpServer() {
        shutdown(listener, SHUT_RDWR);  // ends accept
        thread.join();
        close(listener);
    }

    uint16_t Port() const { return port; }

private:
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    uint16_t port = 0;
    std::thread thread;
};
