#pragma once
#include <string>

/// Ends the process, under a sanitizer with the calls that led here.
[[noreturn]] void Fail(const std::string& what);

/// Fails when this thread allocates or frees memory in its scope, as it also does for any file. Only the
/// sanitizers can tell.
class NoAllocations {
public:
    /// Before there are threads.
    static void Install();
    explicit NoAllocations(bool forbidden = true);
    NoAllocations(const NoAllocations&) = delete;
    ~NoAllocations();

private:
    const bool earlier;
};

/// Fails when it is not called again soon.
void ExpectProgress();
