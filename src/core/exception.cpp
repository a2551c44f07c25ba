/*
 * Passes failure texts to hooks that the host may set, and turns the system's last error into
 * readable text. The hooks are atomic and start empty; a report without a hook is dropped, while a
 * message falls back to the error output.
 */
#include "core/exception.h"

#include <atomic>
#include <cstdio>

#include "platform/error.h"

namespace {
std::atomic<void (*)(const RString&)> reportHook = nullptr;
std::atomic<bool (*)(const RString&)> messageHook = nullptr;
}  // namespace

RString RGetLastErrorText() {
    const std::string text = platform::LastErrorText();
    return text.empty() ? "No error description available." : RString::FromUTF8(text);
}

void SetExceptionReportHook(void (*hook)(const RString& text)) {
    reportHook = hook;
}

void RReportException(const RString& text) {
    if (auto hook = reportHook.load()) hook(text);
}

void SetErrorMessageHook(bool (*hook)(const RString& text)) {
    messageHook = hook;
}

void RShowErrorMessage(const RString& text) {
    // The hook is loaded once, so the test and the call see the same function.
    if (auto hook = messageHook.load(); !hook || !hook(text))
        std::fprintf(stderr, "%s\n", text.ToUTF8().c_str());
}

void RShowFatalException() {
    RShowErrorMessage("Fatal exception occured. Please contact the developer.");
}

void ReportSystemException(const char* operation) {
    RReportException(RString("SYSTEM EXCEPTION! ") + RString::FromNarrow(operation));
}
