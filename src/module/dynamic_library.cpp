/*
 * Loads a shared library, lets it set itself up through an entry point and passes service calls on
 * to the module which that returned.
 */
#include "module/dynamic_library.h"

#include "core/translate.h"
#include "module/library_entry.h"
#include "module/module.h"

namespace {
constexpr const char* kNotLoaded = "Dynamic link library has not been loaded.";
}

void RDynamicLibrary::Load(const RString& newPath) {
    // The old library goes first, so a failed load leaves none.
    Unload();
    path = newPath;
    if (!library.Load(path.ToUTF8()))
        throw RException(RTranslate(kNotLoaded) + " " + RString::FromUTF8(platform::LibraryErrorText()));
    const RLibraryContext context = RLibraryContext::ForLibrary(path);
    const auto initialize = reinterpret_cast<decltype(&RLibraryDLLInitialize)>(Find("RLibraryDLLInitialize"));
    // The entry point is optional; without it module stays null and CallService throws.
    if (initialize) module = initialize(&context);
    RModule::DLLLoaded(*this);
}

void RDynamicLibrary::Unload() {
    // Forgotten before the code it came from is unloaded.
    module = nullptr;
    library.Unload();
}

void RDynamicLibrary::CheckLoaded() const {
    if (!library.IsLoaded()) throw RException(RTranslate(kNotLoaded));
}

int64_t RDynamicLibrary::CallService(const char* name, RDispatchArguments& arguments) const {
    CheckLoaded();
    if (!module) throw RException(RTranslate("The library does not support Sundrel service access."));
    return module->CallService(name, arguments);
}
