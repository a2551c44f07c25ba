/*
 * Lets separately built modules work with one window system. Install registers an extension with
 * two functions: one adds the services that receive a lent system, the other calls that service in
 * a library to lend ours.
 */
#include "gui/dialogs/windows_module.h"

#include "gui/dialogs/message_dialog.h"
#include "gui/window/window_system.h"
#include "module/dynamic_library.h"
#include "module/module.h"

namespace {

constexpr const char* kConfiguration = "RWindowsConfiguration";

void AddServices(RModule& module) {
    module.AddService(kConfiguration, [](RDispatchArguments& arguments) {
        RWindowSystem::Borrow(arguments.Pointer<RWindowSystem>(0));
        return 0;
    });
    // This library brings no styles for others.
    for (const char* name : {"RWindowsCreateStyle", "RWindowsRegisterStyle"})
        module.AddService(name, [](RDispatchArguments&) { return 0; });
}

// Does nothing while no window system exists. The pointer travels as a plain 64-bit number in
// entry 0, where the receiving service reads it back with Pointer.
void LendWindowSystem(const RDynamicLibrary& library) {
    RWindowSystem* system = RWindowSystem::CurrentOrNull();
    if (!system) return;
    RDispatchArguments arguments;
    arguments.entries[0] = {RDispatchArguments::Plain, reinterpret_cast<uint64_t>(system)};
    Guarded("LendWindowSystem", [&] { library.CallService(kConfiguration, arguments); });
}

constexpr RModule::Extension kExtension{AddServices, LendWindowSystem};

}  // namespace

void RWindowsModule::Install() {
    RModule::SetExtension(&kExtension);
    SetErrorMessageHook(RMessageDialog::PostError);
}
