/*
 * Turns the names that callers give into normalised paths, swaps extensions by file kind, and
 * makes, moves and deletes files without overwriting others. BuildFilePath is the usual way in: it
 * normalises a name and, for a companion kind, gives it that kind's extension. Two tables drive
 * this, one giving an extension for each kind and one listing the companion kinds. Temporary names
 * and fallback moves both rest on takeName, which reserves a name by creating an empty file.
 */
#include "tables/files/file_paths.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <vector>

#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/text.h"
#include "tables/table_error.h"
#include "tables/text/text_routines.h"

namespace tabrix {
namespace {

// A FileKind's value is the index here, so entries must keep their places. Some extensions occur
// more than once, such as .TAB at 1 and 30, so an extension can't be turned back into one kind.
constexpr std::array<std::string_view, 94> extensionsByKind{
    "",     ".TAB", ".",    ".WOR", ".TXT", ".MAP", ".ID",  ".IND", ".TMA", ".TIN", ".TDA", ".PRF", ".CHM", ".FNT",
    ".ABB", ".QX",  ".QXX", ".DAT", ".DBF", ".WK1", ".WKS", ".XLS", ".KVF", ".XKV", ".QXI", ".IMG", ".DXF", ".PIC",
    ".KVD", ".RPT", ".TAB", ".BMP", ".LAY", ".PEN", ".PRJ", ".WMF", "",     ".DEF", ".ERR", ".EXE", ".MNU", ".QXO",
    ".QXP", ".CLR", ".BIL", ".EPS", ".RAS", ".GIF", ".TIF", ".TLB", ".TMP", ".wk3", ".cpf", ".PCX", ".JPG", ".TGA",
    ".LDA", ".LMA", ".LIN", ".lnk", ".sql", ".wk4", ".aid", ".mdb", ".png", ".psd", ".thm", ".QRY", ".mtf", ".kvg",
    ".rpt", ".3tf", ".emf", ".tif", ".jp2", "",     ".shp", ".shx", ".ODA", ".OMA", ".OIN", ".gml", "",     "",
    ".kws", ".csv", ".tif", ".tif", ".xml", ".tif", ".emf", ".emf", ".fid", ".bmp"};

/// The kinds of a table's companion files, whose extension always replaces that of a given name.
constexpr std::array companionKinds{5,  6,  7,  8,  9,  10, 16, 28, 29, 41, 52, 56, 57,
                                    58, 66, 67, 70, 71, 72, 76, 77, 78, 79, 80, 84, 92};

// Fits the four digits of the name pattern: the counter runs from 0 to 9999.
constexpr int tempNameCount = 10000;

bool isKnownExtension(std::string_view extension) {
    return std::ranges::any_of(extensionsByKind, [&](auto known) { return platform::equalsNoCase(extension, known); });
}

bool renamePath(const std::string& from, const std::string& to) {
    return std::rename(from.c_str(), to.c_str()) == 0;
}

/// Takes a name by creating an empty file, so that no other program can take it too. False when it is taken.
bool takeName(const std::string& path) {
    try {
        platform::File(path, platform::OpenMode::CreateNew).close();
        return true;
    } catch (const platform::FileError& failure) {
        if (failure.cause() == platform::FileFailure::Exists) return false;
        throw;
    }
}

/// `to` is an empty file of ours, which goes again when the move fails.
void moveByCopy(const std::string& from, const std::string& to) {
    // Whichever step fails, the copy is removed and the original stays, so the file never ends up
    // in both places.
    try {
        platform::copyFile(from, to);
        if (platform::removeFile(from)) return;
    } catch (const platform::FileError& failure) {
        platform::removeFile(to);
        throw TableError(error::fileNotCopied, platform::fileNameOf(to), FileCause::of(failure));
    }
    platform::removeFile(to);
    throw TableError(error::notDeleted, from);
}

}  // namespace

std::string_view FileKindExtension(FileKind kind) {
    const auto index = static_cast<std::size_t>(kind);
    return index < extensionsByKind.size() ? extensionsByKind[index] : "";
}

std::string NormalisePath(std::string_view path) {
    // Blanks are trimmed first, so that a name padded with trailing blanks and the bare name give
    // one path and are seen as one claim.
    return platform::absolutePath(platform::resolvePath(TrimTrailingBlanks(path)));
}

std::string BuildFilePath(std::string_view path, FileKind kind) {
    const bool isCompanion = std::ranges::binary_search(companionKinds, static_cast<int>(kind));
    // Normalised twice: first to settle which file is meant, then because the new extension names
    // a different file.
    return isCompanion ? NormalisePath(ChangeExtensionByKind(NormalisePath(path), kind)) : NormalisePath(path);
}

std::string ReplaceExtension(std::string_view path, std::string_view extension) {
    const std::string folder = platform::folderOf(path);
    std::string_view name = TrimTrailingBlanks(path.substr(folder.size()));
    if (!extension.empty()) name = TrimLeadingBlanks(name);
    const std::size_t dot = name.rfind('.');
    // Only a known extension is cut off. With .MAP, "roads.TAB" and "roads .TAB" both become
    // "roads.MAP", while "roads.v2" becomes "roads.v2.MAP" because .v2 belongs to the name.
    if (dot != std::string_view::npos && isKnownExtension(name.substr(dot))) {
        name = TrimTrailingBlanks(name.substr(0, dot));
    }
    return folder + std::string(name) + std::string(extension);
}

std::string ChangeExtensionByKind(std::string_view path, FileKind kind) {
    const std::string_view extension = FileKindExtension(kind);
    return extension.empty() ? std::string(path) : ReplaceExtension(path, extension);
}

std::string TabPathForFile(std::string_view path) {
    // A path that ends in the table extension already would come back unchanged, so it gets the
    // BareDot extension instead.
    const bool isTab = platform::hasExtension(TrimTrailingBlanks(path), FileKindExtension(FileKind::Tab));
    return ChangeExtensionByKind(path, isTab ? FileKind::BareDot : FileKind::Tab);
}

std::string ResolveRelativePath(std::string_view path, std::string_view basePath) {
    if (path.starts_with('\\')) return NormalisePath(path);
    return NormalisePath(platform::joinPath(platform::folderOf(basePath), path));
}

std::string GetRelativeFilePath(std::string_view path, std::string_view basePath) {
    const std::string folder = platform::folderOf(basePath);
    // A plain comparison of text, including case, so both paths should be normalised the same way.
    // With the base "/data/roads.TAB", "/data/old/a.DAT" gives "old/a.DAT"; a path outside that
    // folder is returned whole.
    return std::string(path.starts_with(folder) ? path.substr(folder.size()) : path);
}

bool FileExists(std::string_view path, FileKind kind) {
    return platform::fileExists(BuildFilePath(path, kind));
}

bool isRegularFile(const std::string& path) {
    struct stat status{};
    // stat follows symbolic links, so a link to a regular file counts as one.
    return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

std::optional<std::string> LocateSupportFile(std::string_view name, FileKind kind) {
    // The order sets the priority: the name without an added folder, then the program's folder,
    // then the application's. The first file found wins.
    for (const std::string& folder : {std::string(), platform::programFolder(), platform::applicationFolder()}) {
        std::string path = BuildFilePath(platform::joinPath(folder, name), kind);
        if (platform::fileExists(path)) return path;
    }
    return std::nullopt;
}

std::string MakeTempFileName(std::string_view folder, std::string_view extension) {
    // Shared by all calls, so a search goes on after the last number used instead of trying the
    // same names again. The first name tried is ~MAP0001, and ~MAP0000 comes after ~MAP9999.
    static int counter = 0;
    for (int attempt = 1;; ++attempt) {
        counter = (counter + 1) % tempNameCount;
        std::string path =
            platform::joinPath(folder, platform::formatted("~MAP%04d", counter)) + std::string(extension);
        if (takeName(path)) return path;
        // By now each number has been tried once. On success the empty file stays behind and
        // belongs to the caller.
        if (attempt == tempNameCount)
            throw platform::FileError(platform::FileStep::Open, platform::FileFailure::Exists, path, "no name is free");
    }
}

void MoveFile(const std::string& from, const std::string& to) {
    // The check for an existing target and the rename are one step in the kernel, so no other
    // program can slip in between.
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return;
    // Another file system, or one that can't promise not to replace: take the name first.
    const bool worthRetrying = errno == EXDEV || errno == EINVAL || errno == ENOSYS;
    try {
        // takeName runs only when a retry makes sense, so a target that exists already is refused
        // without being touched.
        require(worthRetrying && takeName(to), error::notRenamed, to);
    } catch (const platform::FileError& failure) {
        throw TableError(error::notRenamed, to, FileCause::of(failure));
    }
    // This rename may replace the target, but that is the empty file just made here. Between two
    // file systems it fails again, and the contents are copied.
    if (!renamePath(from, to)) moveByCopy(from, to);
}

void DeleteFilesSafely(std::span<const std::string> paths) {
    try {
        platform::FileSet files;
        for (const std::string& path : paths) {
            // A missing path throws before the commit is reached, so the list is completed only as
            // a whole.
            require(platform::fileExists(path), error::notDeleted, path);
            files.remove(path);
        }
        files.commit();
    } catch (const platform::FileError& failure) {
        throw TableError(error::notDeleted, failure.path(), FileCause::of(failure));
    }
}

}  // namespace tabrix
