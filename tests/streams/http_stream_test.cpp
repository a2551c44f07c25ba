/*
 * Drives the HTTP client, the web service call and the TCP client below them against servers on
 * the loopback address. A scripted server plays back raw answers and records the requests, so the
 * tests can compare both directions byte for byte. Failures are checked by their message, because
 * the message tells which step gave up. Servers that hold a connection open show that waiting and
 * reading have limits.
 */
#include "streams/http_stream.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <future>

#include "core/exception.h"
#include "failure_message.h"
#include "loopback_server.h"
#include "platform/clock.h"
#include "streams/web_service.h"

namespace {
// Builds the request text the client must send, with bare newlines as line ends. Further header
// lines must bring their own newline, since only the closing empty line is added after them.
std::string Head(const std::string& request, int port, const std::string& further = "") {
    return request + " HTTP/1.0\nHost: 127.0.0.1:" + std::to_string(port) + "\nConnection: Close\n" +
           further + "\n";
}
RString UrlOf(int port) {
    return RString("http://127.0.0.1:") + RString::FromInteger(port) + "/note.php";
}
}  // namespace

TEST(HTTPStream, SendsTheExactRequestAndFollowsOneRedirection) {
    // One answer is used up per connection, and a redirection costs one more connection. The two
    // calls of SendRequest therefore use up all four answers.
    LoopbackServer server({"HTTP/1.0 302 Found\r\nLocation: ../next.php\r\n\r\n",
                           "HTTP/1.1 200  OK \r\ncontent-length: 12\r\nX: y\r\n\r\nOK\r\nline two!",
                           "HTTP/1.0 302 Found\nLocation: /b.php\n\n", "HTTP/1.0 404 Not Found\n\n"});
    RHTTPStream http;
    http.OpenGet("127.0.0.1", "dir/sub/a b.php", {{"cmd", "check"}, {"product", u"Filter 1\u00FC"}},
                 server.port);
    EXPECT_TRUE(http.SendRequest());
    EXPECT_EQ(http.GetReason(), "OK");
    // The size comes from the header field, whose name is written in lower case here. The body has
    // 13 bytes, one more than announced, and the last one is still read below.
    EXPECT_EQ(http.GetSize(), 12);
    EXPECT_EQ(http.GetHeader("x"), "y");
    RString line;
    EXPECT_TRUE(http.ReadLine(line));
    EXPECT_EQ(line, "OK");
    EXPECT_EQ(http.ReadAllText(), "line two!");

    http.OpenGet("127.0.0.1", "/dir/a.php", {}, server.port);
    // The field is added after OpenGet and before SendRequest, and must also appear in the request
    // that follows the redirection.
    http.requestHead.Append({"Accept", "text/plain"});
    // The result reflects the answer at the end of the redirection, here 404, and a refusal of
    // this kind is no exception.
    EXPECT_FALSE(http.SendRequest());
    EXPECT_EQ(http.GetStatus(), 404);
    const std::vector<std::string> requests = server.Finish();
    // A slash is put before the path, a space becomes %20, and the u with two dots becomes the
    // single byte %FC.
    EXPECT_EQ(requests[0], Head("GET /dir/sub/a%20b.php?cmd=check&product=Filter%201%FC", server.port));
    // The new location is relative to the folder of the first request: from /dir/sub/, one step up
    // leads to /dir/next.php.
    EXPECT_EQ(requests[1], Head("GET /dir/next.php", server.port));
    EXPECT_EQ(requests[3], Head("GET /b.php", server.port, "Accept: text/plain\n"));
}

TEST(HTTPStream, ReportsWhatGoesWrong) {
    // The answers break off or go wrong at successive points: no reply at all, an empty first
    // line, a head without its closing empty line, a field without a colon, and a redirection
    // without a target. The overlong field at the end fails with the same message as the head that
    // breaks off.
    const struct {
        std::string answer;
        const char* message;
    } cases[] = {
        {"", "Invalid HTTP reply header."},
        {"\n", "Invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\nA: b\n", "RHTTPStream reading HTTP reply header."},
        {"HTTP/1.0 200 OK\nnothing\n\n", "RHTTPStream invalid HTTP reply header line."},
        {"HTTP/1.0 301 Moved\n\n", "Requested HTTP header not found."},
        {"HTTP/1.0 200 OK\n" + std::string(100000, ':') + "\n\n", "RHTTPStream reading HTTP reply header."},
    };
    for (const auto& c : cases) {
        LoopbackServer server({c.answer});
        RHTTPStream http;
        http.OpenGet("localhost", "/", {}, server.port);
        try {
            http.SendRequest();
            ADD_FAILURE() << c.message;
        } catch (const RException& exception) {
            EXPECT_EQ(exception.GetMessage(), c.message);
        }
    }
    RHTTPStream http;
    // An empty host is refused by OpenGet already, before a request is sent.
    EXPECT_THROW(http.OpenGet("", "/", {}), RException);
}

TEST(HTTPStream, GivesUpOnAServerThatHardlyAnswers) {
    LoopbackServer server({"HTTP/1.0 200 ..."});
    RHTTPStream http;
    http.OpenGet("127.0.0.1", "/", {}, server.port);
    const uint64_t start = platform::Milliseconds();
    // Sends a complete head and then no body, and keeps reading until the client hangs up. The
    // client thus waits at a later point than with the first server, which stops within the status
    // line.
    TcpServer stalling([](TcpServer::Connection client) {
        client.Write("HTTP/1.0 200 OK\n\n");
        while (!client.Read().empty()) continue;
    });
    // Both waits run side by side, so the test takes about one period of patience instead of two.
    // The launch policy matters: a deferred call would only start at get().
    std::future<std::string> message = std::async(std::launch::async, [&] {
        return FailureMessage([&] { SendWebServiceMessage(UrlOf(stalling.Port()), {}, ""); });
    });
    EXPECT_THROW(http.SendRequest(), RException);
    EXPECT_NEAR(platform::Milliseconds() - start, RTCPClient::kPatience, 1000);
    // Hanging up ends the recv in which the loopback server waits, so its thread can be joined.
    http.Close();
    EXPECT_EQ(message.get(), "The server did not answer in time.") << "nothing was accepted";
}

TEST(HTTPStream, EndsAReplyThatGoesOnAndOn) {
    // Each case sets one limit low and leaves the other roomy, so the message shows which of them
    // ended the reading.
    const struct {
        uint32_t patience;
        int64_t largest;
        const char* message;
    } cases[] = {{300, 1000, "The server did not answer in time."},
                 {5000, 12, "The answer of the server is too large."}};
    for (const auto& c : cases) {
        LoopbackServer server({"HTTP/1.0 200 OK\n\n0123456789..."});
        RHTTPStream http;
        http.patienceInAll = c.patience;
        http.largestBody = c.largest;
        http.OpenGet("127.0.0.1", "/", {}, server.port);
        // The head arrives complete, so the request itself succeeds and the limit is met only
        // while the body is read.
        EXPECT_TRUE(http.SendRequest());
        EXPECT_EQ(FailureMessage([&] { http.ReadAllText(); }), c.message);
        http.Close();
    }
}

TEST(HTTPStream, SplitsAddresses) {
    // The scheme, the port and the path may each be absent. Port 0 counts as absent and gives 80,
    // and a missing path becomes a slash.
    const struct {
        const char *url, *host, *path;
        int port;
    } cases[] = {{"http://server:8080/a/b.php", "server", "/a/b.php", 8080},
                 {"server", "server", "/", 80},
                 {"server:0/x", "server", "/x", 80},
                 {"", "", "/", 80}};
    for (const auto& c : cases) {
        const RHTTPStream::Address address = RHTTPStream::SplitURL(c.url);
        EXPECT_EQ(address.host, c.host);
        EXPECT_EQ(address.path, c.path);
        EXPECT_EQ(address.port, c.port);
    }
}

TEST(WebService, TellsAcceptanceFromEveryFailure) {
    // Only a good status with an empty body counts as acceptance. Any text in the body becomes the
    // failure message, cut after 400 characters or ten lines. An empty body that was announced
    // with 5 bytes is a broken connection and no acceptance.
    const struct {
        std::string answer, message;
    } cases[] = {
        {"HTTP/1.0 200 OK\n\n", "accepted"},
        {"HTTP/1.0 200 OK\n\nToo long.", "Too long."},
        {"HTTP/1.0 200 OK\n\n" + std::string(1000, 'x'), std::string(400, 'x')},
        {"HTTP/1.0 200 OK\n\n1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n", "1\n2\n3\n4\n5\n6\n7\n8\n9\n10"},
        {"HTTP/1.0 500 Broken\n\n", "The service did not accept the message (500 Broken)."},
        {"HTTP/1.0 200 OK\nContent-Length: 5\n\n",
         "The connection ended before the service accepted the message."},
    };
    for (const auto& c : cases) {
        LoopbackServer server({c.answer});
        // Stays in place when nothing is thrown, so success can be compared like the failures.
        RString message = "accepted";
        try {
            SendWebServiceMessage(UrlOf(server.port), {"S", u"A&B=\u00FC", "e@x", "p.xml", "00FF", true},
                                  "secret");
        } catch (const RException& exception) {
            message = exception.GetMessage();
        }
        EXPECT_EQ(message.ToUTF8(), c.message);
        const std::string request = server.Finish()[0];
        // The form follows the first empty line. Here the u with two dots is sent as UTF-8,
        // %C3%BC, unlike the single byte in the query of a GET request.
        EXPECT_EQ(request.substr(request.find("\n\n") + 2),
                  "email=e%40x&text=A%26B%3D%C3%BC&subject=S&hash=07F7EEEE985CD89C55ED6EFE544FB873"
                  "&attachementname=p%2Exml&attachementhex=00FF");
        EXPECT_TRUE(
            request.starts_with("POST /note.php HTTP/1.0\nContent-Type: application/x-www-form-urlencoded\n"
                                "Content-Length: "));
    }
}

TEST(TcpClient, TellsAMissingSocketFromAMissingServer) {
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // A soft limit of 0 lets the process open no further descriptor, so creating a socket must
    // fail. The hard limit stays as it was, because an ordinary process could not raise it again.
    const rlimit none{0, before.rlim_max};
    std::optional<RException> failure;
    RTCPClient client;
    setrlimit(RLIMIT_NOFILE, &none);
    try {
        client.Open("127.0.0.1", 1);
    } catch (const RException& exception) {
        failure = exception;
    }
    // Restored before the assertion, which leaves the test when it fails and would otherwise keep
    // the limit at 0 for the tests that follow.
    setrlimit(RLIMIT_NOFILE, &before);
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->GetMessage(), "Could not create TCP socket.");
}

TEST(TCPClient, KnowsItsServerAndComesBackToIt) {
    LoopbackServer server({"first", "second"});
    RTCPClient client;
    client.Open("localhost", server.port);
    EXPECT_EQ(client.remote.GetAddressText(), "127.0.0.1");
    for (const char* answer : {"first", "second"}) {
        // The first round uses the connection made by Open. The second has been closed and must
        // reach the same server again without being told its address.
        if (!client.IsOpen()) client.Connect();
        client.WriteText("GET /\n\n");
        EXPECT_EQ(client.ReadAllText(), answer);
        client.Close();
    }
    RNetEntity named;
    // Given only the numeric address, the entity must find a host name, and not repeat the number
    // as text.
    named.SetAddress(client.remote.address);
    EXPECT_FALSE(named.name.IsEmpty() || named.name == "127.0.0.1");
}
