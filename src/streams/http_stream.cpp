/*
 * Speaks HTTP/1.0 as a client over its own connection. Opening notes the address and the encoded
 * fields and connects; sending then writes the request, reads the head of the reply and follows
 * redirections by opening again. The address, the kind of request and the body are kept between
 * these steps, so opening comes before sending. After the head the stream stands at the first byte
 * of the body, which the caller reads from it.
 */
#include "streams/http_stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/path.h"
#include "core/translate.h"
#include "streams/text_stream.h"

namespace {
[[noreturn]] void Fail(const char* message) {
    constexpr int kProtocolFailure = 513;
    throw RException(RTranslate(message), kProtocolFailure);
}

bool IsLetterOrDigit(unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

/// Writes every byte that `keep` refuses as "%" and two hexadecimal digits.
template <class Keep>
RString PercentEncode(std::string_view bytes, Keep keep) {
    RString encoded;
    for (unsigned char byte : bytes) {
        if (keep(byte))
            encoded += char16_t(byte);
        else
            encoded += "%" + RString::FromInteger(byte, 16, 2, u'0');
    }
    return encoded;
}

/// One byte a character.
std::string LowBytes(const RString& text) {
    std::string bytes;
    REncoding::GetCodec("").WriteText(text.ToWide(), bytes);
    return bytes;
}

/// The head of a reply. One that never ends must not keep anybody waiting, so it is cut off.
class ReplyHead : public RStream {
public:
    explicit ReplyHead(RStream& reply) : reply(reply) {}
    // Counts calls, which equals bytes only because the reader asks for one at a time. After 65535
    // of them it reports the end.
    int Read(void* data, int count) override { return --left > 0 ? reply.Read(data, count) : 0; }

private:
    RStream& reply;
    int left = 1 << 16;
};

template <class Encode>
RString FormText(const RArray<RHTTPField>& fields, Encode encode) {
    RString text;
    for (const RHTTPField& field : fields) {
        if (!text.IsEmpty()) text += u'&';
        // Only values are encoded; names go in as they are.
        text += field.name + "=" + encode(field.value);
    }
    return text;
}
}  // namespace

RString RHTTPStream::EncodeValue(const RString& text) {
    return PercentEncode(LowBytes(text), IsLetterOrDigit);
}

RString RHTTPStream::EncodePath(const RString& path) {
    // Signs such as "%", "?" and "/" stay, so a path that is already encoded or carries a query
    // keeps its meaning.
    return PercentEncode(LowBytes(path), [](unsigned char byte) { return byte > ' ' && byte < 0x80; });
}

RHTTPStream::Address RHTTPStream::SplitURL(const RString& url) {
    const int scheme = url.FindNoCase("://");
    Address address{scheme < 0 ? url : url.Mid(scheme + 3), "/", 80};
    if (const int slash = address.host.Find(u'/'); slash >= 0) {
        address.path = address.host.Mid(slash);
        address.host = address.host.Mid(0, slash);
    }
    if (const int colon = address.host.Find(u':'); colon >= 0) {
        const int64_t port = address.host.Mid(colon + 1).ToInteger();
        // Anything outside 1 to 65535 leaves port 80.
        if (port > 0 && port <= UINT16_MAX) address.port = static_cast<int>(port);
        address.host = address.host.Mid(0, colon);
    }
    return address;
}

void RHTTPStream::OpenGet(const RString& host, const RString& path, const RArray<RHTTPField>& fields,
                          int port) {
    address = {host, path, port};
    posting = false;
    query = FormText(fields, EncodeValue);
    LimitTime(patienceInAll);
    Open(host, port);
}

void RHTTPStream::OpenPost(const RString& host, const RString& path, const RArray<RHTTPField>& fields,
                           int port) {
    address = {host, path, port};
    posting = true;
    // Values go out as UTF-8 here, but in a GET with one byte a character.
    body = FormText(fields, [](const RString& value) {
               return PercentEncode(value.ToUTF8(), IsLetterOrDigit);
           }).ToUTF8();
    LimitTime(patienceInAll);
    Open(host, port);
}

bool RHTTPStream::SendRequest(int redirects) {
    const RString port = RString::FromInteger(address.port);
    if (address.path[0] != u'/') address.path = "/" + address.path;
    RString head = posting ? "POST " : "GET ";
    head += EncodePath(address.path);
    if (!posting && !query.IsEmpty()) head += "?" + query;
    head += " HTTP/1.0\n";
    if (posting)
        head += "Content-Type: application/x-www-form-urlencoded\nContent-Length: " +
                RString::FromInteger(body.size()) + "\n";
    head += "Host: " + address.host + ":" + port + "\nConnection: Close\n";
    for (const RHTTPField& line : requestHead) head += line.name + ": " + line.value + "\n";
    head += "\n";
    WriteText(head);
    // In pieces, each of which has its time.
    for (size_t sent = 0; posting && sent < body.size(); sent += 4096)
        Write(body.data() + sent, static_cast<int>(std::min<size_t>(4096, body.size() - sent)));

    ReadReplyHead();
    // With no redirections left, a 3xx reply counts as a failure like any other that is not 2xx.
    if (redirects < 1 || status / 100 != 3) return status / 100 == 2;

    const RString location = GetHeader("Location");
    // A full URL replaces host, port and path, a leading slash only the path, and anything else is
    // taken from the directory of the present path.
    if (location.FindNoCase("://") >= 0)
        address = SplitURL(location);
    else if (location[0] == u'/')
        address.path = location;
    else
        address.path = RPath::CombineWithDirectoryOf(address.path, location);
    // The new location brings its own query. `posting` and `body` stay, so a POST is sent again as
    // a POST.
    query = "";
    Open(address.host, address.port);
    return SendRequest(redirects - 1);
}

void RHTTPStream::ReadReplyHead() {
    // One byte at a time, as the body belongs to whoever reads the stream afterwards.
    ReplyHead head(*this);
    RStreamReader reader(head, REncoding::GetCodec("utf-8"), 1);
    replyHead.Clear();
    contentLength = 0;
    bool hasLength = false;
    // Stays -1 when the first line cannot be read or split.
    status = -1;
    RString line;
    if (!reader.ReadLine(line)) Fail("Invalid HTTP reply header.");
    const int blank = line.Find(u' ');
    if (blank < 0) Fail("Invalid HTTP reply header line.");
    // "HTTP/1.0 200 OK" has its first blank at 8, so the status is read from 9 and the reason from
    // 12, where the blank before "OK" is trimmed.
    status = static_cast<int>(line.Mid(blank + 1, 3).ToInteger());
    reason = line.Mid(blank + 4);
    reason.Trim();

    for (;;) {
        if (!reader.ReadLine(line)) Fail("RHTTPStream reading HTTP reply header.");
        // An empty line ends the head. Without a length header INT64_MAX is passed on, which keeps
        // that case apart from a stated length of 0.
        if (line.IsEmpty()) return LimitAnswer(hasLength ? contentLength : INT64_MAX, largestBody);
        // The first colon divides, so a value may hold more of them, as a URL does.
        const int colon = line.Find(u':');
        if (colon < 0) Fail("RHTTPStream invalid HTTP reply header line.");
        RHTTPField field{line.Mid(0, colon), line.Mid(colon + 1)};
        field.name.Trim();
        field.value.Trim();
        if (field.name.EqualsNoCase("Content-length")) {
            contentLength = field.value.ToInteger();
            hasLength = true;
        }
        replyHead.Append(field);
    }
}

// The first field of that name counts, and a missing one throws.
RString RHTTPStream::GetHeader(const RString& name) const {
    for (const RHTTPField& field : replyHead)
        if (field.name.EqualsNoCase(name)) return field.value;
    Fail("Requested HTTP header not found.");
}
