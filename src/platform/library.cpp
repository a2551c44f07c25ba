/*
 * Holds one dlopen reference at a time; Load and Share drop the previous one first.
 */
#include "platform/library.h"

#include <dlfcn.h>

#include <cstdlib>
#include <memory>

namespace platform {

bool Library::Load(const std::string& path) {
    Unload();
    // RTLD_NOW reports unresolved functions here rather than at their first call.
    handle = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    return IsLoaded();
}

bool Library::Share(const std::string& name) {
    Unload();
    // RTLD_NOLOAD still adds a reference, so Unload gives back only this one.
    handle = dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NOLOAD);
    return IsLoaded();
}

void Library::Unload() {
    if (IsLoaded()) dlclose(handle);
    handle = nullptr;
}

void* Library::Find(const char* name) const {
    return IsLoaded() ? dlsym(handle, name) : nullptr;
}

std::string LibraryErrorText() {
    // dlerror clears the text, so a second call gives an empty one.
    const char* text = dlerror();
    return text ? text : "";
}

std::string GetOwnPath() {
    Dl_info info;
    if (dladdr(reinterpret_cast<void*>(&GetOwnPath), &info) == 0) return "";
    const std::unique_ptr<char, void (*)(void*)> path(realpath(info.dli_fname, nullptr), std::free);
    return path ? path.get() : info.dli_fname;
}

}  // namespace platform
