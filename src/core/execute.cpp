/*
 * Starts programs and hands documents, web addresses and mail links to whatever is registered for
 * them. Execute and OpenDocument throw when nothing could be started, whereas the web and mail
 * calls run inside Guarded and answer false.
 */
#include <cstring>

#include "core/file.h"
#include "core/lock.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "platform/process.h"

namespace {
/// Mail programs take everything after "&" or "?" for further fields, such as files to attach.
std::string EncodeForLink(const RString& text) {
    std::string encoded;
    for (const unsigned char c : text.ToUTF8()) {
        // Printable ASCII outside the listed characters passes unchanged; a blank becomes %20.
        // Text beyond ASCII is encoded byte by byte from its UTF-8 form.
        if (c > ' ' && c < 0x7F && !std::strchr("%&?#\"<>", c))
            encoded += static_cast<char>(c);
        else
            encoded += (RStringFormat("%{0x;02}") << c).ToString().ToNarrow();
    }
    return encoded;
}
}  // namespace

int RFile::Execute(const RString& file, const RArray<RString>& arguments, const RString& folder, bool wait) {
    std::vector<std::string> texts = {file.ToUTF8()};
    for (const RString& argument : arguments) texts.push_back(argument.ToUTF8());
    if (const auto process = platform::StartProgram(texts, folder.ToUTF8()))
        return wait ? *platform::WaitForProgram(*process, kWaitForever) : *process;
    // Read before the second attempt, whose own failure could replace the reason why the start
    // failed.
    const RString reason = RGetLastErrorText();
    // A document is no program, so a failed start leads here. There is no process to wait for, and
    // the result is 0 even if the caller asked to wait.
    if (platform::OpenWithRegisteredProgram(texts[0])) return 0;
    throw RException((RStringFormat(RTranslate("Could not execute file \"{0}\".")) << file).ToString() + " " +
                     reason);
}

void RFile::OpenDocument(const RString& path) {
    // Only a full path cannot be taken for an address or an option.
    if (!platform::OpenWithRegisteredProgram(RPath::MakeAbsolute(path).ToUTF8()))
        throw RException(RStringFormat(RTranslate("Could not execute file \"{0}\".")) << path);
}

bool RFile::ExecuteWWW(const RString& address) {
    if (address.IsEmpty()) return false;
    // Any colon counts as the end of a scheme, so example.org gets the prefix and mailto:x stays
    // as it is.
    const RString complete = address.Find(u':') < 0 ? "http://" + address : address;
    return Guarded("RFile::ExecuteWWW", false,
                   [&] { return platform::OpenWithRegisteredProgram(complete.ToUTF8()); });
}

bool RFile::ExecuteMail(const RString& address, const RString& subject) {
    return Guarded("RFile::ExecuteMail", false, [&] {
        const std::string recipient = "mailto:" + EncodeForLink(address);
        return platform::OpenWithRegisteredProgram(
            subject.IsEmpty() ? recipient : recipient + "?subject=" + EncodeForLink(subject));
    });
}
