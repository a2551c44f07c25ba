#pragma once
#include <cstddef>

namespace platform {

/// Fills `data` with bytes that nobody can foresee; false when the system has none.
bool FillWithSecureRandom(void* data, size_t count);

}  // namespace platform
