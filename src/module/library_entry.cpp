#include "module/library_entry.h"

#include <cstdlib>

#include "core/event.h"
#include "core/translate.h"
#include "module/module.h"

namespace {

void* CheckAllocated(void* block) {
    if (!block) throw RException(RTranslate("Out of memory."));
    return block;
}

RMemoryFunctions memoryFunctions = {
    .allocate = [](size_t size) { return CheckAllocated(std::malloc(size)); },
    .release =
        [](void* block) {
            if (!block) throw RException("NULL cannot be released.");
            std::free(block);
        },
    .reallocate = [](void* block, size_t size) -> void* {
        if (!block) return memoryFunctions.allocate(size);
        if (size > 0) return CheckAllocated(std::realloc(block, size));
        memoryFunctions.release(block);
        return nullptr;
    },
    .spare1 = [] {},
    .spare2 = [] {},
};

}  // namespace

RLibraryContext RLibraryContext::ForLibrary(const RString& path) {
    return {&memoryFunctions, &RGlobalLock::Get(), path};
}

RModule* RLibraryDLLInitialize(const RLibraryContext* context) {
    return Guarded("RLibraryDLLInitialize", static_cast<RModule*>(nullptr), [&] {
        memoryFunctions = *context->memory;
        RGlobalLock::Set(*context->eventLock);
        return &RModule::GetInstance();
    });
}
