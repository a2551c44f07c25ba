/*
 * Builds the mutex anew with priority inheritance where the system offers it.
 */
#include "platform/lock.h"

#include <initializer_list>

namespace platform {

void RecursiveLock::InheritPriority() {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    // The mutex already has its static initial value and must be destroyed before another init.
    // Nobody may hold it yet.
    pthread_mutex_destroy(&mutex);
    for (int protocol : {PTHREAD_PRIO_INHERIT, PTHREAD_PRIO_NONE}) {  // not every kernel knows the first
        pthread_mutexattr_setprotocol(&attributes, protocol);
        if (pthread_mutex_init(&mutex, &attributes) == 0) break;
    }
    pthread_mutexattr_destroy(&attributes);
}

}  // namespace platform
