// What happens when a host loads and unloads the library.
//
// All process-wide objects are constants of the library, permanent (core/permanent.h) or part of the module,
// so there is no order among static constructors that could be wrong.

#include <chrono>

#include "core/exception.h"
#include "core/random.h"
#include "effect/settings/background_task.h"
#include "gui/dialogs/windows_module.h"
#include "module/module.h"
#include "numeric/dispatch/processor_level.h"
#include "platform/clock.h"

namespace {

[[gnu::constructor]] void OnLoad() try {
    DspLibInit();
    RWindowsModule::Install();
    RRandom::Seed(static_cast<uint32_t>(platform::Milliseconds()));
    RRandom64::Seed(std::chrono::system_clock::now().time_since_epoch().count());
} catch (...) {
    RShowFatalException();
}

[[gnu::destructor]] void OnUnload() {
    RBackgroundTask::EndThread();
    RLibraryShutdown();
}

}  // namespace
