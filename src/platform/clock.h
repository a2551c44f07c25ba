#pragma once
#include <cstdint>

namespace platform {

/// Milliseconds of a clock that never goes back.
uint64_t Milliseconds();

}  // namespace platform
