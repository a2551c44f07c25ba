#include "streams/web_service.h"

#include <algorithm>
#include <optional>

#include "core/exception.h"
#include "core/string_format.h"
#include "streams/hash_stream.h"
#include "streams/http_stream.h"
#include "streams/memory_stream.h"

namespace {

constexpr int kLongestRefusal = 400;

/// A refusal is shown in a box, which has to fit on the screen.
[[noreturn]] void Refuse(const RString& text) {
    constexpr int kMostLines = 10;
    int end = text.Find(u'\n');
    for (int line = 1; line < kMostLines && end >= 0; line++) end = text.Find(u'\n', end + 1);
    throw RException(text.Mid(0, end < 0 ? kLongestRefusal : std::min(end, kLongestRefusal)));
}

}  // namespace

void SendWebServiceMessage(const RString& url, const RWebServiceMessage& message, const RString& check,
                           const std::stop_token& stop) {
    RArray<RHTTPField> form = {{"email", message.email},
                               {"text", message.text},
                               {"subject", message.subject},
                               {"hash", RMD5Stream::HashText(check + message.subject + message.email)}};
    if (!message.attachmentName.IsEmpty()) {
        form.Append({"attachementname", message.attachmentName});
        form.Append({message.attachmentIsHex ? "attachementhex" : "attachement", message.attachment});
    }
    const RHTTPStream::Address service = RHTTPStream::SplitURL(url);
    RHTTPStream http;
    http.stop = stop;
    http.OpenPost(service.host, service.path, form, service.port);
    const bool granted = http.SendRequest();

    // A refusal counts even when the service never comes to its end.
    RMemoryStream reply;
    std::optional<RException> failure;
    try {
        for (char byte; reply.GetSize() < kLongestRefusal && http.Read(&byte, 1) == 1;) reply.Write(&byte, 1);
    } catch (const RException& exception) {
        failure = exception;
    }
    const RString refusal = reply.ReadAllText(true);
    if (!refusal.IsEmpty()) Refuse(refusal);
    if (failure) throw *failure;
    if (!granted)
        Refuse(RStringFormat("The service did not accept the message ({0} {1}).")
               << http.GetStatus() << http.GetReason());
    if (reply.GetSize() < http.GetSize())
        throw RException("The connection ended before the service accepted the message.");
}
