#pragma once
#include <sys/types.h>

#include <optional>
#include <string>

/// An X server without a screen and a window manager on it, on a free display that DISPLAY names meanwhile.
/// The window manager writes into HOME, so set that first.
class XServer {
public:
    /// Throws when they do not start.
    explicit XServer(int depth = 24);
    XServer(const XServer&) = delete;
    ~XServer();

    /// Ends both, as a crash would.
    void Kill();

private:
    pid_t server = 0, manager = 0;
    std::optional<std::string> earlierDisplay;
};

/// Runs a line of the shell and gives what it printed.
std::string Shell(const std::string& command);
