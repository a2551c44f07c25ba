// What hosts look for in the library, by name.

#include "editor/editor_view.h"
#include "hosts/vst2/adapter.h"
#include "hosts/vst3/factory.h"
#include "product/effect_factory.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

EXPORTED vst2::Effect* VSTPluginMain(vst2::Callback host) {
    // Whoever has no version is no host.
    if (!host || host(nullptr, static_cast<int32_t>(vst2::HostOperation::Version), 0, 0, nullptr, 0) == 0)
        return nullptr;
    return RAudioPluginVSTAdapter::Create(host, CreateBrivokelPlugin, CreateEditorView);
}
/// Older hosts know the same function as "main", a name that the language keeps for programs.
EXPORTED vst2::Effect* OldMain(vst2::Callback host) __asm__("main") __attribute__((alias("VSTPluginMain")));

EXPORTED vst3::PluginFactory* GetPluginFactory() {
    static RPluginFactory factory(CreateBrivokelPlugin, CreateEditorView);
    factory.addRef();
    return &factory;
}

// The module starts with its first instance and ends with the last, so there is nothing to do here.
EXPORTED bool InitDll() {
    return true;
}
EXPORTED bool ExitDll() {
    return true;
}
EXPORTED bool ModuleEntry(void* /*library*/) {
    return true;
}
EXPORTED bool ModuleExit() {
    return true;
}
