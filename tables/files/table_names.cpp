#include "tables/files/table_names.h"

#include <filesystem>

#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/files/file_paths.h"
#include "tables/table_error.h"
#include "tables/text/text_routines.h"

namespace tabrix {

std::string settledPath(std::string_view tabPath) {
    platform::settleFiles(TrimTrailingBlanks(tabPath));
    return NormalisePath(tabPath);
}

void requireOwnCompanions(const std::string& tabPath, const std::string& dataPath) {
    const std::string owner = ChangeExtensionByKind(tabPath, FileKind::Tab);
    if (!platform::equalsNoCase(owner, tabPath)) {
        const std::string found = settledPath(owner);
        require(!platform::fileExists(found) || platform::isSameFile(found, dataPath), error::badArgument, tabPath);
    }
    for (const FileKind kind : {FileKind::Ind, FileKind::Map, FileKind::Id}) {
        require(!platform::equalsNoCase(ChangeExtensionByKind(tabPath, kind), dataPath), error::badArgument, dataPath);
    }
}

void requireNameForNewTable(const std::string& tabPath, const std::string& dataPath) {
    const std::string stem = platform::splitPath(tabPath).stem;
    require(TrimBlanks(stem) == stem, error::badArgument, tabPath);
    requireOwnCompanions(tabPath, dataPath);
}

bool isLinkAwayFrom(const std::string& path, const std::string& other) {
    std::error_code error;
    if (!std::filesystem::is_symlink(path, error)) return false;
    const auto nameBehind = [&](const std::string& file) {
        return platform::replaceExtension(std::filesystem::canonical(file, error).string(), "");
    };
    return !platform::equalsNoCase(nameBehind(path), nameBehind(other));
}

std::string behindLink(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_symlink(path, error)) return path;
    const auto file = std::filesystem::canonical(path, error);
    return error ? path : file.string();
}

bool isLink(const std::string& path) {
    return behindLink(path) != path;
}

std::string placeOfTable(const std::string& tabPath) {
    const std::string place = behindLink(tabPath);
    const auto holdsItsRows = [&](FileKind kind) {
        const std::string rows = NormalisePath(ChangeExtensionByKind(tabPath, kind));
        return isLink(rows) && !isLinkAwayFrom(rows, tabPath);
    };
    const bool isShared = place != tabPath && (holdsItsRows(FileKind::Dat) || holdsItsRows(FileKind::Dbf));
    return isShared ? place : tabPath;
}

}  // namespace tabrix
