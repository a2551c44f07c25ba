#include "platform/thread.h"

#include <sys/resource.h>
#include <unistd.h>

namespace platform {

int GetThreadId() {
    return gettid();
}

bool SetThreadPriority(int threadId, int niceness) {
    return setpriority(PRIO_PROCESS, threadId, niceness) == 0;
}

}  // namespace platform
