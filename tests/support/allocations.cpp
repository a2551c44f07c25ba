/*
 * Replaces the global allocation operators so that tests can count allocations. A watch remembers
 * the counter at its creation and reports the difference, so several watches can overlap.
 */
#include "allocations.h"

#include <cstdlib>
#include <new>

// One counter per thread keeps the work of other threads out of a watch, and needs no lock.
static thread_local int allocations = 0;

AllocationWatch::AllocationWatch() : start(allocations) {}
int AllocationWatch::Count() const {
    return allocations - start;
}

// Every allocation of this program passes here.
static void* Allocate(size_t size, size_t alignment) {
    allocations++;
    // aligned_alloc wants a multiple of the alignment: 17 bytes at alignment 16 become 32.
    void* memory = std::aligned_alloc(alignment, (size + alignment - 1) / alignment * alignment);
    if (!memory) throw std::bad_alloc();
    return memory;
}
void* operator new(size_t size) {
    return Allocate(size, __STDCPP_DEFAULT_NEW_ALIGNMENT__);
}
void* operator new(size_t size, std::align_val_t alignment) {
    return Allocate(size, static_cast<size_t>(alignment));
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::align_val_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t, std::align_val_t) noexcept {
    std::free(memory);
}
