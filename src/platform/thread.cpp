#include "platform/thread.h"

#include <sys/resource.h>
#include <unistd.h>

namespace platform {

int GetThreadId() {
    static thread_local const int id = gettid();  // every block asks, and a system call takes long
    return id;
}

bool SetThreadPriority(int threadId, int niceness) {
    return setpriority(PRIO_PROCESS, threadId, niceness) == 0;
}

}  // namespace platform
