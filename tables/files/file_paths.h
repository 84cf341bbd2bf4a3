#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/door.h"

// The names of a table's files. Paths are the file system's own bytes, of any length; no character set applies.

namespace tabrix LU_DOOR {

/// What a file is for, which decides its extension. Of the 94 kinds only those that code speaks of have a name here.
enum class FileKind : std::uint8_t {
    None = 0,
    Tab = 1,
    BareDot = 2,
    Txt = 4,
    Map = 5,
    Id = 6,
    Ind = 7,
    Dat = 17,
    Dbf = 18,
    Wks = 20,
    Xls = 21,
    Prj = 34,
    Def = 37,
    Bil = 44,
    Cpf = 52,
    Aid = 62,
    Mdb = 63,
    Qry = 67,
    Shp = 76,
    Shx = 77,
    Csv = 85,
};

/// The extension of a kind of file, with its dot; empty for a kind that has none.
std::string_view FileKindExtension(FileKind kind);

/// The absolute path, with "/" and without "." and "..". What exists in another letter case only is spelt as on disk.
std::string NormalisePath(std::string_view path);
/// The normalised path of a file of that kind: companions of a table (.MAP, .ID, .IND, ...) always get their extension.
std::string BuildFilePath(std::string_view path, FileKind kind);

/// Replaces the name's extension when it is that of some file kind, and appends the new one otherwise.
std::string ReplaceExtension(std::string_view path, std::string_view extension);
std::string ChangeExtensionByKind(std::string_view path, FileKind kind);
/// The definition file for a data file; never that file itself.
std::string TabPathForFile(std::string_view path);

/// The normalised path that `path` means when it stands in the file `basePath`.
std::string ResolveRelativePath(std::string_view path, std::string_view basePath);
/// The path as seen from the folder of the file `basePath` when it lies in or below it, else unchanged.
std::string GetRelativeFilePath(std::string_view path, std::string_view basePath);

bool FileExists(std::string_view path, FileKind kind = FileKind::None);
/// Whether it is an ordinary file, and no pipe or device, whose opening could block for ever.
bool isRegularFile(const std::string& path);
/// Looks for a file as named, then beside the program.
std::optional<std::string> LocateSupportFile(std::string_view name, FileKind kind);

/// Creates an empty file "~MAP0001.TMP", or the next free one, in the folder (empty: the current one) and gives its
/// path. Throws platform::FileError when the folder can't be written.
std::string MakeTempFileName(std::string_view folder, std::string_view extension = ".TMP");

/// Gives a file another name, which must be free (859). Across file systems it is copied (1240), then removed (864).
void MoveFile(const std::string& from, const std::string& to);
/// Removes all of these files or none of them. Fails with 864.
void DeleteFilesSafely(std::span<const std::string> paths);

}  // namespace tabrix
