#pragma once
#include "host/hosted_plugin.h"
#include "platform/library.h"

/// A plug-in library on the disk. It has to outlive its instances.
class PluginLibrary {
public:
    enum class Interface { Vst2, Vst3 };

    /// Throws when there is no library, or none with this interface.
    PluginLibrary(const std::string& path, Interface interface);
    ~PluginLibrary();
    std::unique_ptr<HostedPlugin> Open() const;

private:
    template <class Function>
    Function Find(const char* name) const;

    platform::Library library;
    const Interface interface;
};
