#include "hosts/library_use.h"

#include "core/lock.h"
#include "module/module.h"

namespace {
/// Held while the module is made or ended, so that a new instance never meets a module on its way out.
struct Users {
    RLock lock;
    int count = 0;
};
Users& GetUsers() {
    static Users users;
    return users;
}
}  // namespace

RLibraryUse::RLibraryUse() {
    const RLocker lock(GetUsers().lock);
    RModule::GetInstance();
    GetUsers().count++;
}

RLibraryUse::~RLibraryUse() {
    const RLocker lock(GetUsers().lock);
    if (--GetUsers().count == 0) RLibraryShutdown();
}
