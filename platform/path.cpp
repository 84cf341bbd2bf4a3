#include "platform/path.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <memory>

#include "platform/text.h"

namespace platform {
namespace {

constexpr mode_t writeBits = S_IWUSR | S_IWGRP | S_IWOTH;

std::optional<struct stat> statusOf(const std::string& path) {
    struct stat status{};
    if (stat(path.c_str(), &status) != 0) return std::nullopt;
    return status;
}

/// The names in a folder that pass a test, sorted. Folders may hold tens of thousands.
template <class Test>
std::vector<std::string> sortedNamesIn(const std::string& folder, const Test& passes) {
    std::vector<std::string> names;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()), closedir);
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != ".." && passes(name)) names.emplace_back(name);
    }
    std::sort(names.begin(), names.end());
    return names;
}

/// A folder whose disk tells names apart by their case. Another disk may come to its place later.
struct StrictFolder {
    std::string path;
    dev_t disk = 0;
};

/// The name of an existing file on `disk` as the disk lists it. Disks that ignore case, such as USB sticks and the
/// shares of many offices, find it under others too. Asking for one of these is cheap, a folder's list is not.
std::string listedName(const std::string& folder, const std::string& name, dev_t disk) {
    thread_local StrictFolder last;  // tables are opened with some twenty questions about one folder
    if (last.disk == disk && last.path == folder) return name;
    const std::string lower = lowerAscii(name);
    const std::string other = lower == name ? upperAscii(name) : lower;
    if (other == name) return name;
    if (!statusOf(folder + other)) {
        if (folder.starts_with('/')) last = {folder, disk};
        return name;
    }
    const auto alike = sortedNamesIn(folder, [&](std::string_view each) { return equalsNoCase(each, name); });
    return alike.size() == 1 ? alike.front() : name;
}

/// Two tables may differ in the case of their names only, and neither is to be given the other's files.
std::string spellingIn(const std::string& folder, std::string_view name) {
    if (const auto status = statusOf(folder + std::string(name)))
        return listedName(folder, std::string(name), status->st_dev);
    const auto hasTable = [&](const std::string& stem) {
        return !sortedNamesIn(folder, [&](std::string_view each) {
                    return each.starts_with(stem) && equalsNoCase(each.substr(stem.size()), ".tab");
                }).empty();
    };
    const std::string stem = splitPath(name).stem;
    std::optional<std::string> found;
    for (const std::string& present :
         sortedNamesIn(folder, [&](std::string_view each) { return equalsNoCase(each, name); })) {
        if (present.starts_with(stem)) return present;
        if (!found && !(hasTable(stem) && hasTable(present.substr(0, stem.size())))) found = present;
    }
    return found.value_or(std::string(name));
}

}  // namespace

PathParts splitPath(std::string_view path) {
    const std::string name = fileNameOf(path);
    const std::size_t dot = name == "." || name == ".." ? name.size() : std::min(name.rfind('.'), name.size());
    return {folderOf(path), name.substr(0, dot), name.substr(dot)};
}

std::string folderOf(std::string_view path) {
    return std::string(path.substr(0, path.rfind('/') + 1));
}

std::string fileNameOf(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
}

std::string joinPath(std::string_view folder, std::string_view name) {
    if (folder.empty() || name.starts_with('/')) return std::string(name);
    std::string path(folder);
    if (!path.ends_with('/')) path += '/';
    return path.append(name);
}

std::string replaceExtension(std::string_view path, std::string_view extension) {
    const PathParts parts = splitPath(path);
    return parts.folder + parts.stem + std::string(extension);
}

bool hasExtension(std::string_view path, std::string_view extension) {
    return equalsNoCase(splitPath(path).extension, extension);
}

std::string absolutePath(std::string_view path) {
    std::error_code error;
    const std::filesystem::path absolute = std::filesystem::absolute(path.empty() ? "./" : path, error);
    return error ? std::string(path) : absolute.lexically_normal().string();
}

std::string resolvePath(std::string_view path) {
    std::string native(path);
    if (const auto status = statusOf(native)) {
        if (native.ends_with('/')) return native;
        const std::string folder = folderOf(native);
        return folder + listedName(folder, fileNameOf(native), status->st_dev);
    }
    std::replace(native.begin(), native.end(), '\\', '/');

    // Mostly only the last name is missing or spelt otherwise.
    std::string resolved = folderOf(native);
    if (!folderExists(resolved)) resolved.clear();
    for (const std::string_view name : split(std::string_view(native).substr(resolved.size()), '/')) {
        if (!name.empty()) resolved += spellingIn(resolved, name);
        resolved += '/';
    }
    resolved.pop_back();
    return resolved;
}

bool fileExists(const std::string& path) {
    const auto status = statusOf(path);
    return status && !S_ISDIR(status->st_mode);
}

bool folderExists(const std::string& path) {
    const auto status = statusOf(path);
    return status && S_ISDIR(status->st_mode);
}

bool isSameFile(const std::string& a, const std::string& b) {
    const auto first = statusOf(a);
    const auto second = statusOf(b);
    return first && second && first->st_dev == second->st_dev && first->st_ino == second->st_ino;
}

bool namesSameFile(const std::string& a, const std::string& b) {
    const std::string first = resolvePath(a);
    const std::string second = resolvePath(b);
    return fileExists(first) && fileExists(second) ? isSameFile(first, second) : equalsNoCase(first, second);
}

bool isReadOnly(const std::string& path) {
    const auto status = statusOf(path);
    return status && (status->st_mode & writeBits) == 0;
}

bool setReadOnly(const std::string& path, bool readOnly) {
    const auto status = statusOf(path);
    if (!status) return false;
    const mode_t mode = status->st_mode & ALLPERMS;
    return chmod(path.c_str(), readOnly ? mode & ~writeBits : mode | S_IWUSR) == 0;
}

std::optional<std::int64_t> modTime(const std::string& path) {
    const auto status = statusOf(path);
    if (!status) return std::nullopt;
    return status->st_mtime;
}

std::optional<std::uint64_t> fileSize(const std::string& path) {
    const auto status = statusOf(path);
    if (!status) return std::nullopt;
    return status->st_size;
}

bool matchesPattern(std::string_view name, std::string_view pattern) {
    // Only the latest "*" ever needs to take more, so a mismatch returns to it and no further.
    std::size_t at = 0, patternAt = 0;
    std::size_t behindStar = std::string_view::npos, starTookUpTo = 0;
    while (at < name.size()) {
        const bool patternLeft = patternAt < pattern.size();
        if (patternLeft && pattern[patternAt] == '*') {
            behindStar = ++patternAt;
            starTookUpTo = at;
        } else if (patternLeft &&
                   (pattern[patternAt] == '?' || lowerAscii(pattern[patternAt]) == lowerAscii(name[at]))) {
            ++patternAt;
            ++at;
        } else if (behindStar != std::string_view::npos) {
            patternAt = behindStar;
            at = ++starTookUpTo;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', patternAt) == std::string_view::npos;
}

std::vector<std::string> findFiles(std::string_view pattern, Finding finding) {
    const std::string folder = resolvePath(folderOf(pattern));
    const std::string wanted = fileNameOf(pattern);
    std::vector<std::string> paths;
    for (const std::string& name : sortedNamesIn(folder, [&](auto each) { return matchesPattern(each, wanted); })) {
        std::string path = folder + name;
        if (finding == Finding::Files ? fileExists(path) : folderExists(path)) paths.push_back(std::move(path));
    }
    return paths;
}

}  // namespace platform
