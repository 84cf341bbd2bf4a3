// The checking twins of the system's headers would collide with the definitions here.
#undef _FORTIFY_SOURCE

#include "harness/mishaps/file_calls.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <mutex>

#include "platform/door.h"

namespace harness {
namespace {

constexpr std::size_t pageSize = 4096;

// The replaced calls are free functions, so what they consult is global. There can be one watch at
// a time, since a second would overwrite the folder and listener of the first.
std::atomic<bool> watching = false;
std::atomic<bool> isDiskFat = false;
// One flag per thread: the listener's own file calls pass by unheard and don't wait for the mutex
// that their thread holds, while calls of other threads still queue up for it.
thread_local bool listening = false;
std::mutex listenerMutex;
std::string watchedFolder;
FileCallWatch::Listener watchListener;

bool isHeard() {
    return watching && !listening;
}

bool fails(const char* name, const char* path) {
    // The path is compared as text, so a file is heard only when it is named by its canonical
    // absolute path.
    if (!isHeard() || !std::string_view(path).starts_with(watchedFolder)) return false;
    const std::scoped_lock lock(listenerMutex);
    listening = true;
    const int error = watchListener({name, path});
    listening = false;
    // Set after the listener has returned, because its own file calls may change errno.
    errno = error;
    return error != 0;
}

bool fails(const char* name, int descriptor) {
    if (!isHeard()) return false;
    std::error_code notOpen;
    // The link in /proc gives the path of the open file. If it can't be read the path is empty and
    // the call goes unheard.
    return fails(name, std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(descriptor), notOpen).c_str());
}

/// Makes a system call unless it is to fail. `file` is a path or a descriptor.
template <class Result = int>
Result call(const char* name, auto file, long number, auto... arguments) {
    // The raw system call goes past the definitions below, which would otherwise call themselves.
    // It also leaves -1 and errno as the library's functions do.
    return fails(name, file) ? -1 : static_cast<Result>(syscall(number, arguments...));
}

}  // namespace

FileCallWatch::FileCallWatch(const std::string& folder, Listener listener) {
    // Links are resolved here because those in /proc lead to resolved paths too.
    watchedFolder = std::filesystem::canonical(folder);
    watchListener = std::move(listener);
    // Comes last, so that no call is heard before the folder and the listener are in place. The
    // destructor goes the other way round.
    watching = true;
}

FileCallWatch::~FileCallWatch() {
    watching = false;
    watchListener = {};
}

FatDisk::FatDisk() {
    isDiskFat = true;
}

FatDisk::~FatDisk() {
    isDiskFat = false;
}

}  // namespace harness

using harness::call;

LU_EXPORT int open(const char* path, int flags, ...) {
    std::va_list rest;
    va_start(rest, flags);
    // The mode is passed only along with O_CREAT, and reading an argument that isn't there is
    // undefined.
    const mode_t mode = (flags & O_CREAT) != 0 ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return call("open", path, SYS_openat, AT_FDCWD, path, flags, mode);
}

LU_EXPORT int statx(int folder, const char* path, int flags, unsigned mask, struct statx* found) noexcept {
    // Looks are not announced to the listener; only their results are changed.
    const auto result = static_cast<int>(syscall(SYS_statx, folder, path, flags, mask, found));
    if (result != 0 || !harness::isDiskFat) return result;
    static std::atomic<std::uint64_t> lastNumber = 0;
    found->stx_ino = ++lastNumber;
    // Times of birth go down to 10 ms, so 123456789 ns become 120000000. Those of change go down
    // to even seconds, so 1001 s become 1000.
    found->stx_btime.tv_nsec -= found->stx_btime.tv_nsec % 10'000'000;
    found->stx_mtime.tv_sec -= found->stx_mtime.tv_sec % 2;
    found->stx_mtime.tv_nsec = 0;
    return result;
}

LU_EXPORT ssize_t pread(int file, void* data, size_t size, off_t offset) {
    return call<ssize_t>("pread", file, SYS_pread64, file, data, size, offset);
}

LU_EXPORT ssize_t pwrite(int file, const void* data, size_t size, off_t offset) {
    // At offset 4000 a write of 500 bytes stops after 96. The caller has to write the rest with
    // further calls, and each of them is heard.
    if (harness::isHeard()) size = std::min(size, harness::pageSize - offset % harness::pageSize);
    return call<ssize_t>("pwrite", file, SYS_pwrite64, file, data, size, offset);
}

LU_EXPORT int ftruncate(int file, off_t size) noexcept {
    return call("ftruncate", file, SYS_ftruncate, file, size);
}

LU_EXPORT int posix_fallocate(int file, off_t offset, off_t size) {
    // Unlike its neighbours, this function returns the error number itself instead of -1.
    return call("fallocate", file, SYS_fallocate, file, 0, offset, size) == 0 ? 0 : errno;
}

LU_EXPORT int fsync(int file) {
    return call("fsync", file, SYS_fsync, file);
}

LU_EXPORT int fdatasync(int file) {
    return call("fsync", file, SYS_fdatasync, file);
}

LU_EXPORT int renameat2(int fromFolder, const char* from, int toFolder, const char* to, unsigned flags) noexcept {
    return call("rename", from, SYS_renameat2, fromFolder, from, toFolder, to, flags);
}

LU_EXPORT int rename(const char* from, const char* to) noexcept {
    return renameat2(AT_FDCWD, from, AT_FDCWD, to, 0);
}

LU_EXPORT int linkat(int fromFolder, const char* from, int toFolder, const char* to, int flags) noexcept {
    // Heard under the new name, since that is the one this call adds to the folder.
    return call("link", to, SYS_linkat, fromFolder, from, toFolder, to, flags);
}

LU_EXPORT int unlink(const char* path) noexcept {
    return call("unlink", path, SYS_unlinkat, AT_FDCWD, path, 0);
}
