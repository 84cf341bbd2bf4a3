/*
 * Gives tests a folder of their own, a limit on file sizes and an environment that points into
 * such a folder. The folder and the limit are undone by their destructors, while the variables set
 * by `confineTo` stay set, so its folder has to outlive whatever uses them.
 */
#include "harness/scratch.h"

#include <sys/resource.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/system.h"

namespace harness {
namespace {

// Changes the soft limit alone. The hard one stays, so the old value can be set again later.
std::uint64_t exchangeSizeLimit(std::uint64_t bytes) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const std::uint64_t before = limit.rlim_cur;
    limit.rlim_cur = bytes;
    setrlimit(RLIMIT_FSIZE, &limit);
    return before;
}

}  // namespace

ScratchFolder::ScratchFolder() : path_(platform::tempFolder() + "scratch-XXXXXX") {
    // `mkdtemp` replaces the six X in place and needs them at the end, so the slash is added
    // afterwards.
    if (!mkdtemp(path_.data())) throw std::runtime_error("cannot make " + path_);
    path_ += '/';
}

ScratchFolder::~ScratchFolder() {
    // A destructor must not throw, so a failed removal is passed over.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}

std::string ScratchFolder::write(std::string_view name, std::string_view content) const {
    std::string file = path(name);
    platform::makeFolders(platform::folderOf(file));
    platform::File(file, platform::OpenMode::Create).write(content);
    return file;
}

std::string ScratchFolder::read(std::string_view name) const {
    return platform::readWholeFile(path(name));
}

std::vector<std::string> ScratchFolder::names() const {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(path_)) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

FileSizeLimit::FileSizeLimit(std::uint64_t bytes) : before_(exchangeSizeLimit(bytes)) {
    // By default this signal ends the process; ignored, it leaves the write to fail with an error.
    std::signal(SIGXFSZ, SIG_IGN);
}

FileSizeLimit::~FileSizeLimit() {
    exchangeSizeLimit(before_);
}

void confineTo(const ScratchFolder& folder) {
    const auto point = [&](const char* variable, std::string_view name) {
        const std::string path = folder.path(name);
        platform::makeFolders(path);
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
        setenv(variable, path.c_str(), 1);
    };
    point("HOME", "home");
    point("TMPDIR", "temp");
    point("XDG_RUNTIME_DIR", "runtime");
    point("XDG_CONFIG_HOME", "config");
    point("LUMATRA_SETTINGS", "settings");
    point("LUMATRA_DATA", "data");
}

}  // namespace harness
