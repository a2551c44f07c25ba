#pragma once
#include "core/array.h"
#include "streams/tcp_client.h"

/// A form field or a line of a reply's head.
struct RHTTPField {
    RString name, value;
};

/// One HTTP request. After `SendRequest` the stream reads the body of the reply.
class RHTTPStream : public RTCPClient {
public:
    void OpenGet(const RString& host, const RString& path, const RArray<RHTTPField>& fields, int port = 80);
    void OpenPost(const RString& host, const RString& path, const RArray<RHTTPField>& fields, int port = 80);
    /// Whether the server granted the request, after so many redirections.
    bool SendRequest(int redirects = 1);

    /// Further lines of the request's head.
    RArray<RHTTPField> requestHead;
    /// The milliseconds for everything from opening to the last byte: a large exchange on a slow line needs
    /// minutes. Counts when it is set before opening.
    uint32_t patienceInAll = 10 * 60 * 1000;
    /// The bytes that a reply's body may have.
    int64_t largestBody = 64 << 20;

    int GetStatus() const { return status; }
    const RString& GetReason() const { return reason; }
    /// A line of the reply's head; throws when there is none.
    RString GetHeader(const RString& name) const;
    /// The length of the body as the server promised it, 0 without a promise.
    int64_t GetSize() const override { return contentLength; }

    struct Address {
        RString host, path;
        int port;
    };
    static Address SplitURL(const RString& url);
    /// Only ASCII letters and digits stay.
    static RString EncodeValue(const RString& text);
    /// Keeps what has a meaning in a path.
    static RString EncodePath(const RString& path);

private:
    void ReadReplyHead();

    Address address;
    RString query;
    bool posting = false;
    std::string body;

    int status = -1;
    RString reason;
    RArray<RHTTPField> replyHead;
    int64_t contentLength = 0;
};
