#include "platform/system.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>
#include <utility>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace platform {
namespace {

constexpr std::string_view tempExtension = ".tmp";

std::string variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::string asFolder(std::string_view path) {
    return joinPath(absolutePath(path), "");
}

/// One of the desktop's base folders: its variable, else its usual place in the home folder.
std::string baseFolder(const char* name, std::string_view usualPlace) {
    if (const std::string folder = variable(name); !folder.empty()) return asFolder(folder);
    const std::string home = variable("HOME");
    return asFolder(joinPath(home.empty() ? tempFolder() : home, usualPlace));
}

std::string ownFolder() {
    Dl_info library{};
    dladdr(reinterpret_cast<void*>(&ownFolder), &library);
    return folderOf(absolutePath(library.dli_fname));
}

// Noted while the library loads: the path it was loaded by may be relative to a folder that is left later.
const std::string libraryFolder = ownFolder();

}  // namespace

std::string tempFolder() {
    const std::string folder = variable("TMPDIR");
    return folder.empty() ? "/tmp/" : asFolder(folder);
}

std::string programFolder() {
    std::error_code error;
    return folderOf(std::filesystem::read_symlink("/proc/self/exe", error).string());
}

std::string applicationFolder() {
    return libraryFolder;
}

std::string commonDataFolder() {
    const std::string folder = variable("LUMATRA_DATA");
    return folder.empty() ? baseFolder("XDG_DATA_HOME", ".local/share") : asFolder(folder);
}

std::string settingsFolder() {
    const std::string folder = variable("LUMATRA_SETTINGS");
    return folder.empty() ? baseFolder("XDG_CONFIG_HOME", ".config") + "lumatra/" : asFolder(folder);
}

bool isTemporary(std::string_view path) {
    return path.starts_with(tempFolder().append(temporaryPrefix));
}

std::string makeTempFile(std::string_view prefix) {
    std::string path = tempFolder().append(prefix).append("XXXXXX").append(tempExtension);
    const int descriptor = mkostemps(path.data(), int(tempExtension.size()), O_CLOEXEC);
    if (descriptor < 0) throw FileError(FileStep::Open, errno, path);
    close(descriptor);
    return path;
}

TempFile::TempFile(std::string_view prefix) : stem_(replaceExtension(makeTempFile(prefix), "")) {}

TempFile::TempFile(TempFile&& other) noexcept : stem_(std::exchange(other.stem_, {})) {}

TempFile& TempFile::operator=(TempFile&& other) noexcept {
    TempFile taken(std::move(other));
    stem_.swap(taken.stem_);
    return *this;
}

TempFile::~TempFile() {
    if (stem_.empty()) return;
    // The search ignores case; a name that differs only in case is somebody else's.
    for (const std::string& file : findFiles(stem_ + ".*"))
        if (file.starts_with(stem_)) removeFile(file);
}

std::optional<std::uint64_t> freeSpace(std::string_view path) {
    std::string folder = resolvePath(path);
    if (!folderExists(folder)) folder = folderOf(folder);
    struct statvfs disk{};
    if (statvfs(folder.empty() ? "." : folder.c_str(), &disk) != 0) return std::nullopt;
    return std::uint64_t(disk.f_bavail) * disk.f_frsize;
}

std::uint64_t availableMemory() {
    constexpr std::string_view label = "MemAvailable:";
    std::ifstream report("/proc/meminfo");
    for (std::string line; std::getline(report, line);)
        if (line.starts_with(label)) return std::uint64_t(leadingInteger(line.substr(label.size()))) * 1024;
    return std::uint64_t(sysconf(_SC_AVPHYS_PAGES)) * std::uint64_t(sysconf(_SC_PAGESIZE));
}

std::string userName() {
    for (const char* name : {"USERNAME", "USER"})
        if (std::string user = variable(name); !user.empty()) return user;
    passwd account{};
    passwd* found = nullptr;
    char texts[4096];
    getpwuid_r(getuid(), &account, texts, sizeof texts, &found);
    return found ? found->pw_name : "";
}

std::uint64_t tickCount() {
    using namespace std::chrono;
    return std::uint64_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

std::string timeText() {
    return timeText(std::time(nullptr));
}

std::string timeText(std::int64_t secondsSince1970) {
    const std::time_t time = secondsSince1970;
    std::tm local{};
    char text[64];
    if (!localtime_r(&time, &local) || !asctime_r(&local, text)) return {};
    return std::string(trimmed(text));
}

bool startProgram(const std::string& path, const std::vector<std::string>& arguments) {
    std::vector<char*> words{const_cast<char*>(path.c_str())};
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    const int error = posix_spawnp(&child, path.c_str(), nullptr, &attributes, words.data(), environ);
    posix_spawnattr_destroy(&attributes);
    if (error != 0) return false;
    // Somebody must collect the child's exit status, or it lingers in the table of processes.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return true;
}

}  // namespace platform
