#include "platform/module.h"

#include <dlfcn.h>
#include <link.h>
#include <unistd.h>

#include <atomic>
#include <map>
#include <mutex>

#include "platform/path.h"
#include "platform/system.h"
#include "platform/text.h"

namespace platform {
namespace {

thread_local std::uint32_t threadError = 0;

// A Module in a static variable ends among the other static destructors, when the library's own statics may be gone.
// The main thread's thread-local objects end before all of them, so this one can tell that the process is exiting.
std::atomic<bool> exiting = false;
struct ExitWatch {
    ~ExitWatch() { exiting = true; }
};
__attribute__((constructor)) void watchForExit() {
    if (gettid() == getpid()) thread_local ExitWatch watch;
}

/// "/app/luGrid.RHL" is "lugrid".
std::string libraryKey(std::string_view name) {
    std::string key = lowerAscii(name.substr(name.find_last_of("/\\") + 1));
    for (const std::string_view ending : {".dll", ".rhl", ".ghl", ".so"})
        if (key.ends_with(ending)) return key.substr(0, key.size() - ending.size());
    return key;
}

/// The path of a library that is in the process; empty when none has the key.
std::string residentPath(const std::string& key) {
    struct Search {
        const std::string& key;
        std::string path;
    } search{key, {}};
    dl_iterate_phdr(
        [](dl_phdr_info* library, std::size_t, void* data) {
            auto& search = *static_cast<Search*>(data);
            if (libraryKey(library->dlpi_name) != search.key) return 0;
            search.path = library->dlpi_name;
            return 1;
        },
        &search);
    return search.path;
}

/// The file that loading `name` means; empty when there is none.
std::string fileToLoad(std::string_view name) {
    const std::string key = libraryKey(name);
    const auto fileIn = [&](std::string_view folder) {
        const std::string path = resolvePath(std::string(folder) + key + ".so");
        return fileExists(path) ? absolutePath(path) : "";
    };
    if (const std::string_view folder = name.substr(0, name.find_last_of("/\\") + 1); !folder.empty())
        return fileIn(folder);
    std::string path = residentPath(key);
    if (path.empty()) path = fileIn(applicationFolder());
    if (path.empty()) path = fileIn(programFolder());
    return path;
}

/// Recursive, since hooks load and free libraries themselves. Never destroyed, like the table that it guards.
std::recursive_mutex& tableMutex() {
    static auto* mutex = new std::recursive_mutex;
    return *mutex;
}

}  // namespace

struct Module::Library {
    explicit Library(void* opened) : handle(opened) {
        dlinfo(handle, RTLD_DI_LINKMAP, &map);
        if (const void* own = symbol("luModuleInfo")) info = *static_cast<const ModuleInfo*>(own);
    }
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    ~Library() {
        if (exiting) return;
        const std::lock_guard lock(tableMutex());
        if (started && info.onUnload) info.onUnload();
        dlclose(handle);
    }

    /// The one Library of a file that dlopen gives with these flags; null when it gives none.
    static std::shared_ptr<Library> open(const std::string& path, int flags) {
        static auto& table = *new std::map<void*, std::weak_ptr<Library>>;
        void* handle = path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | flags);
        if (!handle) return nullptr;
        std::shared_ptr<Library> library = table[handle].lock();
        if (library)
            dlclose(handle);
        else
            table[handle] = library = std::make_shared<Library>(handle);
        return library;
    }

    /// dlsym also searches the libraries that this one links; what it finds there doesn't count.
    void* symbol(const char* name) const {
        void* address = dlsym(handle, name);
        Dl_info place{};
        void* owner = nullptr;
        return address && dladdr1(address, &place, &owner, RTLD_DL_LINKMAP) && owner == map ? address : nullptr;
    }

    void* handle;
    link_map* map = nullptr;
    ModuleInfo info;
    bool started = false;
};

std::uint32_t lastError() noexcept {
    return threadError;
}

void setLastError(std::uint32_t code) noexcept {
    threadError = code;
}

void* Module::address(const char* name) const {
    void* found = library_ && name ? library_->symbol(name) : nullptr;
    if (!found) setLastError(procNotFound);
    return found;
}

void* Module::address(int ordinal) const {
    if (library_)
        for (const Ordinal& entry : library_->info.ordinals)
            if (entry.number == ordinal) return address(entry.name);
    setLastError(procNotFound);
    return nullptr;
}

std::string Module::modulePath() const {
    return library_ ? absolutePath(library_->map->l_name) : "";
}

std::string Module::moduleVersion() const {
    return library_ ? library_->info.version : "";
}

Module loadModule(std::string_view name) {
    const std::lock_guard lock(tableMutex());
    Module module;
    module.library_ = Module::Library::open(fileToLoad(name), 0);
    if (!module) {
        setLastError(moduleNotFound);
        return {};
    }
    Module::Library& library = *module.library_;
    if (library.started) return module;
    // Set first, so that a hook that loads its own library doesn't run twice.
    library.started = true;
    if (!library.info.onLoad || library.info.onLoad()) return module;
    library.started = false;
    setLastError(moduleRefused);
    return {};
}

Module findModule(std::string_view name) {
    const std::lock_guard lock(tableMutex());
    Module module;
    module.library_ = Module::Library::open(residentPath(libraryKey(name)), RTLD_NOLOAD);
    return module;
}

}  // namespace platform
