#pragma once
#include <cstdint>
#include <string>

namespace platform {

/// Keeps other programs, and other threads of this one, away from something they all change. It hangs on a
/// file of its own, which stays; the system lets go of it when a program dies.
class FileLock {
public:
    FileLock() = default;
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    ~FileLock();

    /// False when somebody else holds the lock for longer than this.
    bool Lock(const std::string& path, uint32_t milliseconds);

private:
    int file = -1;
};

}  // namespace platform
