/*
 * Checks the socket against small local servers: a full exchange until the peer closes, then a
 * timeout and a refused connection. Each server's handler decides how the peer behaves, and the
 * sign of the count returned by Receive or Send tells data, end and error apart.
 */
#include "platform/socket.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/error.h"
#include "tcp_server.h"

using platform::Socket;

TEST(Socket, TalksToAServer) {
    TcpServer server([](TcpServer::Connection client) { client.Write("echo " + client.Read()); });
    const auto host = platform::ResolveHost("localhost", 5000);
    ASSERT_TRUE(host);
    EXPECT_EQ(host->address, (std::array<uint8_t, 4>{127, 0, 0, 1}));
    Socket socket;
    ASSERT_TRUE(socket.Connect(*host, server.Port(), 5000)) << platform::LastErrorText();
    EXPECT_EQ(socket.Send("hello", 5, 5000), 5);
    std::string answer;
    // Smaller than the ten-byte answer, so it has to be put together from several reads.
    char bytes[4];
    int count;
    while ((count = socket.Receive(bytes, sizeof bytes, 5000)) > 0) answer.append(bytes, count);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(answer, "echo hello");
    // The peer has gone: an error, not a signal that ends the host.
    while ((count = socket.Send("more", 4, 5000)) > 0) {
    }
    EXPECT_EQ(count, -1);
}

TEST(Socket, GivesUpInTime) {
    EXPECT_FALSE(platform::ResolveHost("no such host", 5000));
    // A numeric address needs no lookup, so even a timeout of 0 is enough.
    const auto host = platform::ResolveHost("127.0.0.1", 0);
    ASSERT_TRUE(host);
    Socket socket;
    uint16_t port;
    {
        TcpServer silent([](TcpServer::Connection client) { client.Read(); });
        port = silent.Port();
        ASSERT_TRUE(socket.Connect(*host, port, 5000));
        const uint64_t start = platform::Milliseconds();
        char byte;
        EXPECT_EQ(socket.Receive(&byte, 1, 50), -1);
        // Has no upper limit, because a busy machine may wake the test late.
        EXPECT_GE(platform::Milliseconds() - start, 50u);
        // Ends the handler's Read, which otherwise keeps waiting for data.
        socket.Close();
    }
    EXPECT_FALSE(socket.Connect(*host, port, 5000));
    EXPECT_EQ(platform::LastErrorText(), "Connection refused");
}
