#pragma once
#include <string>

namespace platform {

/// A loaded dynamic library; its end unloads it.
class Library {
public:
    Library() = default;
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;
    ~Library() { Unload(); }

    bool Load(const std::string& path);
    /// The same, but only for a library that the process holds already.
    bool Share(const std::string& name);
    void Unload();
    bool IsLoaded() const { return handle != nullptr; }
    /// The address of an exported function; null without one.
    void* Find(const char* name) const;
    void* GetHandle() const { return handle; }

private:
    void* handle = nullptr;
};

/// Why the last `Load` of this thread failed.
std::string LibraryErrorText();

/// The file that holds this code: the plug-in's library, or a program that was linked with it.
std::string GetOwnPath();

}  // namespace platform
