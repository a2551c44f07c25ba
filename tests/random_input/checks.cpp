/*
 * Turns silent faults into a failed process: heap use where it is forbidden, and a lack of
 * progress. A flag for each thread carries the ban; the scope object sets it, and the sanitizer's
 * hooks look at it on every allocation and release.
 */
#include "checks.h"

#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <utility>

// Null without a sanitizer.
extern "C" {
[[gnu::weak]] void __sanitizer_print_stack_trace();
[[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                            void (*)(const volatile void*));
}

namespace {
constexpr unsigned kPatience = 60;  // seconds, on a machine that is busy with other tests
thread_local bool allocationsForbidden = false;

void OnMemory(const volatile void* memory) {
    // The ban is lifted before Fail, whose own use of the heap would otherwise lead back here.
    // Freeing null is no use of the heap.
    if (memory && std::exchange(allocationsForbidden, false)) Fail("the audio thread uses the heap");
}
}  // namespace

void Fail(const std::string& what) {
    std::fprintf(stderr, "FAILED: %s\n", what.c_str());
    if (__sanitizer_print_stack_trace) __sanitizer_print_stack_trace();
    _exit(1);
}

void NoAllocations::Install() {
    if (__sanitizer_install_malloc_and_free_hooks)
        __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void* memory, size_t) { OnMemory(memory); }, OnMemory);
}

// Keeping the earlier value lets scopes nest, and one made with false lifts the ban for a while.
NoAllocations::NoAllocations(bool forbidden) : earlier(std::exchange(allocationsForbidden, forbidden)) {}

NoAllocations::~NoAllocations() {
    allocationsForbidden = earlier;
}

void ExpectProgress() {
    signal(SIGALRM, [](int) { Fail("it hangs"); });
    // A new alarm replaces the pending one, so the time counts from the last call.
    alarm(kPatience);
}
