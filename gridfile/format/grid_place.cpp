#include "gridfile/format/grid_place.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "gridfile/format/header_image.h"
#include "gridfile/format/output_name.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/format/status.h"
#include "platform/agreed_loss.h"
#include "platform/file_stamp.h"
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

std::string markOfGrid(const std::string& tablePath) {
    try {
        const platform::File file(ownFileOf(platform::resolvePath(tablePath)), platform::OpenMode::Read);
        const auto header = decodeHeader(readHeaderImage(file));
        if (!header) return {};
        // A program that copies another grid into the file leaves it its number and birth, so some cells count too.
        const platform::FileStamp stamp = platform::FileStamp::of(file);
        std::string mark = std::to_string(stamp.number) + ' ' + std::to_string(stamp.born) +
                           platform::formatted(" %d %d %.9g %.9g ", header->lattice.ncols, header->lattice.nrows,
                                               header->zmin, header->zmax);
        constexpr int pieces = 64;
        const std::uint64_t distance = (header->endOfCells() - headerSize) / pieces;
        for (int piece = 0; piece < pieces; ++piece) {
            std::array<char, 16> cells;
            mark.append(cells.data(), file.readSomeAt(headerSize + piece * distance, cells.data(), cells.size()));
        }
        return mark;
    } catch (const std::runtime_error&) {
        return {};
    }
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
