/*
 * Turns errno into the system's text, without changing any state.
 */
#include "platform/error.h"

#include <cerrno>
#include <system_error>

namespace platform {

std::string LastErrorText() {
    return errno == 0 ? "" : std::system_category().message(errno);
}

}  // namespace platform
