#include "platform/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "platform/clock.h"

namespace platform {

FileLock::~FileLock() {
    if (file >= 0) close(file);
}

bool FileLock::Lock(const std::string& path, uint32_t milliseconds) {
    file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    // Somebody who once ran a program as root has left a file that others can only read.
    if (file < 0) file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return true;  // whoever goes on to write here will learn the reason
    const uint64_t end = Milliseconds() + milliseconds;
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        // Some network disks know no locks. Better an unguarded file than one that can never be saved.
        if (errno != EWOULDBLOCK && errno != EINTR) return true;
        if (Milliseconds() >= end) return false;
        usleep(5000);
    }
    return true;
}

}  // namespace platform
