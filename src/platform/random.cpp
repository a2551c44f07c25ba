/*
 * Fills the buffer piece by piece from the kernel's generator: 600 bytes take requests of 256, 256
 * and 88.
 */
#include "platform/random.h"

#include <sys/random.h>

#include <algorithm>
#include <cerrno>

namespace platform {

bool FillWithSecureRandom(void* data, size_t count) {
    constexpr size_t kMostAtOnce = 256;  // such requests are never cut short
    auto* bytes = static_cast<char*>(data);
    while (count > 0) {
        const ssize_t filled = getrandom(bytes, std::min(count, kMostAtOnce), 0);
        // A signal may interrupt the wait; the same piece is then asked for again.
        if (filled < 0 && errno != EINTR) return false;
        if (filled > 0) {
            bytes += filled;
            count -= filled;
        }
    }
    return true;
}

}  // namespace platform
