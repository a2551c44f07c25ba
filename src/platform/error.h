#pragma once
#include <string>

namespace platform {

/// The reason why this thread's last call of the system failed; empty when there is none.
std::string LastErrorText();

}  // namespace platform
