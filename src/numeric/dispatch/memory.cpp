#include "numeric/dispatch/memory.h"

#include <cstdlib>

DspMemoryFunctions dspMemory = {std::malloc, std::calloc, std::realloc, std::free};

namespace {
constexpr size_t kAlignment = 32;
// Room to move up to the next multiple of 32 and to keep the block's real start below it.
constexpr size_t kExtra = kAlignment + sizeof(void*);
}  // namespace

void* DspMalloc(int32_t bytes) {
    if (bytes < 1) return nullptr;
    void* start = dspMemory.allocate(size_t(bytes) + kExtra);
    if (!start) return nullptr;
    void** block = reinterpret_cast<void**>((uintptr_t(start) + kExtra - 1) & ~(kAlignment - 1));
    block[-1] = start;
    return block;
}

void DspFree(void* block) {
    if (block) dspMemory.release(static_cast<void**>(block)[-1]);
}
