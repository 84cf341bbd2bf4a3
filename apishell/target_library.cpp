/*
 * Loads the libraries behind the shell on first use and looks up procedures in them by name. One
 * lock per library covers both steps, and a failed load leaves the module empty, so the next call
 * tries again.
 */
#include "apishell/target_library.h"

#include "platform/path.h"
#include "platform/system.h"

namespace apishell {
namespace {

std::string ownFolder() {
    const platform::Module self = platform::findModule("luApi.dll");
    return self ? platform::folderOf(self.modulePath()) : platform::programFolder();
}

}  // namespace

TargetLibrary gridLibrary("VKGridApi.dll");
TargetLibrary spatialLibrary("vkSpatial.dll");

void* TargetLibrary::address(const char* name) {
    const std::lock_guard lock(mutex_);
    // Loading and looking up can change the thread's last error, so it is kept here and put back
    // below.
    const std::uint32_t callersError = platform::lastError();
    if (!module_) module_ = platform::loadModule(ownFolder() + fileName_);
    void* found = module_.proc(name);
    platform::setLastError(callersError);
    return found;
}

}  // namespace apishell
