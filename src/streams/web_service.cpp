#include "streams/web_service.h"

#include "core/exception.h"
#include "core/string_format.h"
#include "streams/hash_stream.h"
#include "streams/http_stream.h"
#include "streams/memory_stream.h"

void SendWebServiceMessage(const RString& url, const RWebServiceMessage& message, const RString& check) {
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
    http.OpenPost(service.host, service.path, form, service.port);
    const bool granted = http.SendRequest();

    RMemoryStream reply;
    http.CopyTo(reply);
    const RString refusal = reply.ReadAllText(true);
    if (!refusal.IsEmpty()) throw RException(refusal);
    if (!granted)
        throw RException(RStringFormat("The service did not accept the message ({0} {1}).")
                         << http.GetStatus() << http.GetReason());
    if (reply.GetSize() < http.GetSize())
        throw RException("The connection ended before the service accepted the message.");
}
