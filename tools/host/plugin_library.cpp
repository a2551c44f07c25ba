/*
 * Loads a plug-in library, looks up its entry functions by name and makes instances through the
 * one that belongs to the chosen interface. A VST3 library is also started once after loading and
 * ended once before it goes; instances can live only in between.
 */
#include "host/plugin_library.h"

#include "core/exception.h"
#include "core/string_format.h"

PluginLibrary::PluginLibrary(const std::string& path, Interface interface) : interface(interface) {
    if (!library.Load(path))
        throw RException(RStringFormat("The plug-in cannot be loaded: {0}")
                         << RString::FromUTF8(platform::LibraryErrorText()));
    if (interface == Interface::Vst3 && !Find<bool (*)(void*)>("ModuleEntry")(library.GetHandle()))
        throw RException("The plug-in's library does not start.");
}

// The member `library` is destroyed after this body, so the function can still be called here.
PluginLibrary::~PluginLibrary() {
    if (interface == Interface::Vst3) Find<bool (*)()>("ModuleExit")();
}

std::unique_ptr<HostedPlugin> PluginLibrary::Open() const {
    return interface == Interface::Vst2 ? OpenVst2(Find<Vst2Entry>("VSTPluginMain"))
                                        : OpenVst3(Find<Vst3Entry>("GetPluginFactory"));
}

template <class Function>
Function PluginLibrary::Find(const char* name) const {
    void* found = library.Find(name);
    if (!found) throw RException(RStringFormat("The plug-in's library has no function {0}.") << name);
    return reinterpret_cast<Function>(found);
}
