#include "gridfile/format/grid_place.h"

#include <algorithm>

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
