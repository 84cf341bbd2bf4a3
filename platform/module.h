// Libraries that are found at run time, and their procedures by name or ordinal.
//
//     const Module engine = loadModule("luTIN.dll");
//     if (auto* run = engine.proc<decltype(tin::luGetTriangles)>("luGetTriangles")) run(...);
//
// In a library's name neither case nor the endings .dll, .rhl, .ghl and .so matter.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

/// The calling thread's last error. A success leaves it alone.
std::uint32_t lastError() noexcept;
void setLastError(std::uint32_t code) noexcept;

/// What loading and looking up leave as the last error.
constexpr std::uint32_t moduleNotFound = 126;
constexpr std::uint32_t procNotFound = 127;
constexpr std::uint32_t moduleRefused = 1114;

/// The version of all of Lumatra's libraries and programs.
constexpr const char* productVersion = "3, 5, 0, 31";

/// A procedure of the same library that also has a number.
struct Ordinal {
    int number;
    const char* name;
};

/// What a library may tell about itself: `LU_MODULE{.ordinals = ordinals, .onUnload = closeAll};`.
struct ModuleInfo {
    const char* version = productVersion;
    std::span<const Ordinal> ordinals;
    /// Runs at the first loadModule; false refuses the load. It doesn't run for a library that is only linked.
    bool (*onLoad)() = nullptr;
    /// Runs when the last reference to a library that loadModule loaded ends, but not while the process exits.
    void (*onUnload)() = nullptr;
};

#define LU_MODULE LU_EXPORT const platform::ModuleInfo luModuleInfo

/// A counted reference to a loaded library, or an empty one. The library is unloaded with the last.
class Module {
public:
    Module() = default;
    explicit operator bool() const { return library_ != nullptr; }

    /// A procedure of the library itself, never of one that it links. Null, with procNotFound as the last error,
    /// when it has none of that name or the reference is empty.
    template <class Function = void>
    Function* proc(const char* name) const {
        return reinterpret_cast<Function*>(address(name));
    }
    template <class Function = void>
    Function* proc(int ordinal) const {
        return reinterpret_cast<Function*>(address(ordinal));
    }

    /// The library's path and its version; both are empty for an empty reference.
    std::string modulePath() const;
    std::string moduleVersion() const;

private:
    struct Library;
    friend Module loadModule(std::string_view name);
    friend Module findModule(std::string_view name);

    void* address(const char* name) const;
    void* address(int ordinal) const;

    std::shared_ptr<Library> library_;
};

/// Loads a library by its path. A bare name means one that is loaded already, else one in the application's folder or
/// the program's. Empty on failure, with moduleNotFound or moduleRefused as the last error.
Module loadModule(std::string_view name);

/// The library of that file name when it is in the process, loaded or linked. Never loads and never sets an error.
Module findModule(std::string_view name);

inline void freeModule(Module& module) {
    module = {};
}

}  // namespace platform
