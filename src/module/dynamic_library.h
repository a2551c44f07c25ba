#pragma once
#include "core/dispatch_arguments.h"
#include "core/string.h"
#include "platform/library.h"

class RModule;

/// A library that this program has loaded. One that was built on the same framework shares this program's
/// events and offers services.
class RDynamicLibrary {
public:
    void Load(const RString& path);
    void Unload();
    void CheckLoaded() const;

    const RString& GetPath() const { return path; }
    /// The address of an exported function; null without one.
    void* Find(const char* name) const { return library.Find(name); }
    int64_t CallService(const char* name, RDispatchArguments& arguments) const;

private:
    RString path;
    platform::Library library;
    RModule* module = nullptr;  // the library's; null when it knows nothing of this framework
};
