#pragma once

#include <mutex>

#include "platform/module.h"

namespace apishell {

/// A library behind the shell. It is loaded from the shell's own folder when it is first needed, and stays until the
/// shell is unloaded. A failure is not remembered.
class TargetLibrary {
public:
    explicit TargetLibrary(const char* fileName) : fileName_(fileName) {}

    /// Finds a procedure; null when the library or the name is missing. The thread's last error stays as it is.
    template <class Function>
    Function* find(const char* name) {
        return reinterpret_cast<Function*>(address(name));
    }

private:
    void* address(const char* name);

    const char* fileName_;
    std::recursive_mutex mutex_;
    platform::Module module_;
};

extern TargetLibrary gridLibrary;
extern TargetLibrary spatialLibrary;

}  // namespace apishell
