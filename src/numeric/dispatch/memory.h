#pragma once
#include <cstddef>
#include <cstdint>

/// Where the library gets its memory.
struct DspMemoryFunctions {
    void* (*allocate)(size_t bytes);
    void* (*allocateZeroed)(size_t count, size_t size);
    void* (*reallocate)(void* block, size_t bytes);
    void (*release)(void* block);
};
extern DspMemoryFunctions dspMemory;

/// A block of at least `bytes` bytes that starts at a multiple of 32; null when `bytes` is below 1
/// or memory is short.
void* DspMalloc(int32_t bytes);
void DspFree(void* block);
