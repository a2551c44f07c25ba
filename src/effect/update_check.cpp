/*
 * Sends the product's name to the service and expects two lines back: OK, then a version. The
 * version is compared for equality, not for order, so an older one is returned too.
 */
#include "effect/update_check.h"

#include "core/exception.h"
#include "core/product.h"
#include "streams/http_stream.h"
#include "streams/memory_stream.h"

namespace {
constexpr const char* kPage = "/updatecheck.php";
/// Two short lines are expected; a server that never ends must not keep us.
constexpr int kLongestReply = 256;
}  // namespace

std::optional<RString> CheckForUpdate(const RMakerService& service, const RString& product) {
    const RHTTPStream::Address address = RHTTPStream::SplitURL(service.GetAddress(kPage));
    RHTTPStream http;
    http.stop = service.stop;
    http.OpenGet(address.host, address.path, {{"cmd", "check"}, {"product", product}}, address.port);
    if (!http.SendRequest()) throw RException("The update check was refused.");

    char bytes[kLongestReply];
    RMemoryStream reply;
    // A negative count from Read is written as no bytes.
    reply.Write(bytes, std::max(http.Read(bytes, kLongestReply), 0));
    reply.Seek(0);
    if (!reply.ReadLine().EqualsNoCase("OK")) return {};
    const RString version = reply.ReadLine();
    if (version.EqualsNoCase(kProduct.version)) return {};
    return version;
}

RString GetDownloadPage(const RString& product) {
    // Gives a path without a host. Encoding keeps a character such as & in the name from ending
    // the value.
    return RString(kPage) + "?cmd=redirect&product=" + RHTTPStream::EncodeValue(product);
}
