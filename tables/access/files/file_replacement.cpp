/*
 * Undoes or completes a group of file changes: each step is noted once it is done or announced,
 * the destructor walks the notes backwards, and `commit` empties them.
 */
#include "tables/access/files/file_replacement.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "platform/file.h"
#include "platform/path.h"
#include "tables/access/errors.h"
#include "tables/access/files/file_paths.h"

namespace tabrix {

FileReplacement::~FileReplacement() {
    // New files go first, which frees the names that the old ones take back.
    for (auto path = created_.rbegin(); path != created_.rend(); ++path) platform::removeFile(*path);
    for (auto file = moved_.rbegin(); file != moved_.rend(); ++file) {
        std::rename(file->asidePath.c_str(), file->path.c_str());
    }
}

void FileReplacement::setAside(const std::string& path) {
    // The same folder keeps the rename within one file system.
    const std::optional<std::string> asidePath = MakeTempFileName(platform::folderOf(path));
    require(asidePath.has_value(), error::fileReadOnly, path);
    if (std::rename(path.c_str(), asidePath->c_str()) != 0) {
        platform::removeFile(*asidePath);
        throw TableError(error::fileReadOnly, path);
    }
    moved_.push_back({path, *asidePath});
}

void FileReplacement::duplicate(const std::string& from, const std::string& to) {
    if (linkat(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), AT_SYMLINK_FOLLOW) != 0) {
        // A taken name is an error; only other failures lead to a copy, which might overwrite it.
        require(errno != EEXIST, error::notRenamed, to);
        platform::copyFile(from, to);
    }
    created_.push_back(to);
}

void FileReplacement::commit() {
    // The old files go only when the new names are on the disk.
    if (!moved_.empty()) platform::syncFolder(platform::folderOf(moved_.front().path));
    for (const Moved& file : moved_) platform::removeFile(file.asidePath);
    // With both lists empty the destructor has nothing to take back.
    moved_.clear();
    created_.clear();
}

}  // namespace tabrix
