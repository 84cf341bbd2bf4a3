// Paths are the file system's own bytes with "/". Names that come out of files or from users may differ from those on
// disk in the case of ASCII letters and may use "\": resolvePath finds what they mean. All else here takes a path as
// it stands.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace platform LU_DOOR {

/// A path in three parts that join to give it again: "/data/hills.grd" is {"/data/", "hills", ".grd"}.
struct PathParts {
    std::string folder;
    std::string stem;
    std::string extension;
};

PathParts splitPath(std::string_view path);

/// The folder of a path, up to and with the last "/"; empty for a bare name.
std::string folderOf(std::string_view path);
/// The file's name: what stands behind the last "/".
std::string fileNameOf(std::string_view path);

/// `name` in `folder`; an absolute `name` stays as it is.
std::string joinPath(std::string_view folder, std::string_view name);

/// The path with another extension, which comes with its dot or is empty. A dot in a folder's name doesn't count.
std::string replaceExtension(std::string_view path, std::string_view extension);
/// Whether the path has this extension, in any case; `extension` comes with its dot.
bool hasExtension(std::string_view path, std::string_view extension);

/// The path from the root, without "." and ".."; links are not followed.
std::string absolutePath(std::string_view path);

/// The path as the disk spells it: the path itself when it exists (on a disk that ignores case, with the file's name as
/// the folder lists it), else with "\" read as "/" and each name matched without case. Names that don't exist keep
/// their spelling, so the result also serves to create a file. Where "Roads.tab" and "roads.tab" both exist,
/// "Roads.map" never means "roads.map".
std::string resolvePath(std::string_view path);

bool fileExists(const std::string& path);
bool folderExists(const std::string& path);

/// Whether both exist and are one file, under whatever names.
bool isSameFile(const std::string& a, const std::string& b);
/// Whether two names mean one file, also where none exists yet. Two files whose names differ only in case may lie side
/// by side.
bool namesSameFile(const std::string& a, const std::string& b);

/// Whether a file is read-only by its mode bits, so that it holds for the superuser too. False for a missing file.
bool isReadOnly(const std::string& path);
bool setReadOnly(const std::string& path, bool readOnly);

/// When the file was last changed, in seconds since 1970.
std::optional<std::int64_t> modTime(const std::string& path);
std::optional<std::uint64_t> fileSize(const std::string& path);

/// Whether a name fits a pattern in which "*" stands for any run of bytes and "?" for one; case doesn't matter.
bool matchesPattern(std::string_view name, std::string_view pattern);

enum class Finding { Files, Folders };

/// The paths in one folder whose names match the last part of `pattern` ("/data/*.grd"), sorted.
std::vector<std::string> findFiles(std::string_view pattern, Finding finding = Finding::Files);

}  // namespace platform
