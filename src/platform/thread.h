#pragma once

namespace platform {

/// The system's number of the calling thread.
int GetThreadId();
/// From -20, before all others, to 19, when nobody else wants the processor; 0 is normal. A user may only
/// lower a thread.
bool SetThreadPriority(int threadId, int niceness);

}  // namespace platform
