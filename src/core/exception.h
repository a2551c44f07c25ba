#pragma once
#include <cxxabi.h>

#include <utility>

#include "core/string.h"

/// The one exception type: an English message and a code that tells kinds of failure apart.
class RException {
public:
    explicit RException(RString message, int code = 0) : message(std::move(message)), code(code) {}
    virtual ~RException() = default;

    const RString& GetMessage() const { return message; }
    int GetCode() const { return code; }

private:
    RString message;
    int code;
};

/// Why the system refused this thread's last request; ask before the next one.
RString RGetLastErrorText();

/// Takes the text of an unexpected failure. Nothing is done with it unless a hook is set.
void RReportException(const RString& text);
void SetExceptionReportHook(void (*hook)(const RString& text));

/// Tells the user of a failure that no window of ours is there to show. The hook answers whether it could;
/// otherwise the text goes to the host's error output.
void RShowErrorMessage(const RString& text);
void SetErrorMessageHook(bool (*hook)(const RString& text));
/// For an exception that has come as far as the library's entry.
void RShowFatalException();

/// Reports "SYSTEM EXCEPTION! " and the name of the operation that failed.
void ReportSystemException(const char* operation);

/// Wraps an entry point that foreign code calls: no exception leaves it. An expected failure gives the
/// neutral result silently, any other is reported under the operation's name first. Only the end of the whole
/// thread passes: the system would end the host if it were held up.
///
/// Nothing stands behind the reference to such an end, which the sanitizer would report.
template <class Result, class Body>
[[gnu::no_sanitize("undefined")]] Result Guarded(const char* operation, Result neutral, Body&& body) {
    try {
        return body();
    } catch (const RException&) {
    } catch (const abi::__forced_unwind&) {
        throw;
    } catch (...) {
        ReportSystemException(operation);
    }
    return neutral;
}
template <class Body>
void Guarded(const char* operation, Body&& body) {
    Guarded(operation, 0, [&] {
        body();
        return 0;
    });
}
