// Loads the built plug-in as a music program would and shows that it lives.
#include <cstdio>

#include "core/event.h"
#include "core/path.h"
#include "module/dynamic_library.h"

namespace {
struct Listener : REventTarget {
    void OnNotify(const ROnNotifyParams&) { heard = true; }
    bool heard = false;
};
}  // namespace

int main() {
    try {
        const RString program = RString::FromUTF8(platform::GetOwnPath());
        const RString path = RPath::CombineWithDirectoryOf(program, "Brivokel.so");
        RDynamicLibrary library;
        library.Load(path);
        std::printf("Loaded %s\n", path.ToUTF8().c_str());

        RDispatchArguments none;
        if (library.CallService("RRegisterAllPlugins", none) != 0)
            throw RException("The module gave no answer.");
        std::printf("Its module runs\n");

        Listener listener;
        REvent<ROnNotifyParams> event;
        event.Connect(&listener, &Listener::OnNotify);
        event.Post({});
        REventProcessor::ProcessQueue();
        if (!listener.heard) throw RException("The event was lost.");
        std::printf("A posted event was delivered\n");

        library.Unload();
        std::printf("Unloaded\n");
        return 0;
    } catch (const RException& exception) {
        std::fprintf(stderr, "%s\n", exception.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
