#pragma once
#include <memory>
#include <vector>

#include "tcp_server.h"

/// Answers one request after the other and keeps what it was asked.
class LoopbackServer {
public:
    /// An answer that ends in "..." goes on with a dot now and then until the client hangs up.
    explicit LoopbackServer(std::vector<std::string> answers) : answers(std::move(answers)) {
        server = std::make_unique<TcpServer>([this](TcpServer::Connection client) { Serve(client); });
        port = server->Port();
    }

    const std::vector<std::string>& Finish() {
        server.reset();
        return requests;
    }
    int port;

private:
    void Serve(TcpServer::Connection client) {
        std::string request;
        const std::string& answer = answers.at(requests.size());
        for (std::string piece; !IsComplete(request) && !(piece = client.Read()).empty();) request += piece;
        requests.push_back(request);
        client.Write(answer);
        while (answer.ends_with("...") && client.Write(".")) usleep(200000);
    }
    static bool IsComplete(const std::string& request) {
        const size_t end = request.find("\n\n"), length = request.find("Content-Length: ");
        const size_t body = length == request.npos ? 0 : std::stoul(request.substr(length + 16));
        return end != request.npos && request.size() >= end + 2 + body;
    }

    std::vector<std::string> answers, requests;
    std::unique_ptr<TcpServer> server;
};
