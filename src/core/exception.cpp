#include "core/exception.h"

#include <atomic>

#include "platform/error.h"

namespace {
std::atomic<void (*)(const RString&)> reportHook = nullptr;
}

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

void ReportSystemException(const char* operation) {
    RReportException(RString("SYSTEM EXCEPTION! ") + RString::FromNarrow(operation));
}
