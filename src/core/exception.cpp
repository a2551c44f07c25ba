#include "core/exception.h"

#include <atomic>

namespace {
std::atomic<void (*)(const RString&)> reportHook = nullptr;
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
