#pragma once
#include <cstddef>

#include "core/lock.h"
#include "core/string.h"

class RModule;

/// Memory for what passes from one library to another.
struct RMemoryFunctions {
    void* (*allocate)(size_t size);
    void (*release)(void* block);
    void* (*reallocate)(void* block, size_t size);
    void (*spare1)();
    void (*spare2)();
};

/// What a program gives to a library that was built on the same framework.
struct RLibraryContext {
    const RMemoryFunctions* memory;
    RSynchronizer* eventLock;  ///< guards the events of both from now on
    RString path;

    /// What this library received itself, or its own.
    static RLibraryContext ForLibrary(const RString& path);
};

/// Starts the library's module for such a program; null after a failure. Called before anything else.
extern "C" __attribute__((visibility("default"))) RModule* RLibraryDLLInitialize(
    const RLibraryContext* context);
