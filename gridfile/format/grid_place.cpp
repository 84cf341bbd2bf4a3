#include "gridfile/format/grid_place.h"

#include <algorithm>

#include "gridfile/format/output_name.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/format/status.h"
#include "platform/agreed_loss.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridfile {
namespace {

std::string ownFileOf(const std::string& tablePath) {
    try {
        const auto table = RasterTable::read(tablePath);
        return table ? rasterFilePath(tablePath, table->fileName, table->charset) : "";
    } catch (const StatusError&) {
        return {};
    }
}

/// An empty file has nothing to lose.
bool beginsAs(const std::string& path, std::string_view start) {
    const platform::File file(path, platform::OpenMode::Read);
    std::string bytes(start.size(), '\0');
    bytes.resize(file.readSomeAt(0, bytes.data(), bytes.size()));
    return bytes.empty() || platform::equalsNoCase(bytes, start);
}

}  // namespace

std::vector<std::string> filesInPlaceOfGrid(const std::string& tablePath) {
    const std::string table = platform::resolvePath(tablePath);
    const std::string own = ownFileOf(table);
    std::vector<std::string> files{table, platform::resolvePath(platform::replaceExtension(table, ".grd")),
                                   platform::resolvePath(platform::replaceExtension(table, ".grc"))};
    std::erase_if(files, [&own](const std::string& file) {
        return !platform::fileExists(file) || platform::isSameFile(file, own);
    });
    return files;
}

std::string numberedName(const std::string& name, const std::function<bool(const std::string&)>& isTaken) {
    const platform::PathParts parts = platform::splitPath(name);
    for (int number = 2;; ++number) {
        const std::string numbered = parts.folder + parts.stem + '_' + std::to_string(number) + parts.extension;
        if (!isTaken(numbered)) return numbered;
    }
}

std::string freeName(const std::string& proposed, std::span<const std::string> openFiles,
                     const std::function<bool(const std::string&)>& hasFiles) {
    const auto isOpen = [openFiles](const std::string& name) {
        return faultOfName(name, openFiles) == NameFault::InUse;
    };
    if (!isOpen(proposed)) return proposed;
    return numberedName(proposed, [&](const std::string& name) { return isOpen(name) || hasFiles(name); });
}

std::string strangerInPlaceOfGrid(const std::string& tablePath, GridType type) {
    for (const std::string& file : filesInPlaceOfGrid(tablePath)) {
        const bool isTable = platform::hasExtension(file, ".tab");
        if (!isTable && !platform::hasExtension(file, gridExtension(type))) continue;
        if (!beginsAs(file, isTable ? "!table" : "VIZO") && !platform::isAgreedLoss(file)) return file;
    }
    return {};
}

void requireNoStranger(const std::string& tablePath, GridType type) {
    const std::string stranger = strangerInPlaceOfGrid(tablePath, type);
    require(stranger.empty(), status::cannotOpen, stranger + " is no grid, and would be lost");
}

}  // namespace gridfile
