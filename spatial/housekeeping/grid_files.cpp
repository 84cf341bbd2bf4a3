// A grid as its two files. They are found without opening the grid, which may write default colours into it.
#include "gridfile/format/grid_place.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/grid_name.h"
#include "platform/file.h"
#include "platform/file_set.h"
#include "spatial/grids/output_names.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

struct GridFiles {
    std::string table;
    std::string grid;
    gridfile::GridType type;
};

std::string settledTable(const char* path) {
    const std::string table = tablePathOf(path);
    platform::settleFiles(table);
    return platform::resolvePath(table);
}

GridFiles findGridFiles(const char* tablePath) {
    const std::string table = settledTable(tablePath);
    const platform::File file(gridfile::GridPathFromRasterTable(table), platform::OpenMode::Read);
    gridfile::HeaderImage image{};
    const bool isWhole = file.readSomeAt(0, image.data(), image.size()) == image.size();
    const std::optional<gridfile::GridFileHeader> header = gridfile::decodeHeader(image);
    if (!isWhole || !header) throw StatusError(status::cannotOpen, file.path() + " is no grid");
    return {table, file.path(), header->type};
}

/// A table whose grid file has gone is of no more use.
GridFiles filesToDelete(const char* tablePath) {
    const std::string table = settledTable(tablePath);
    const std::string grid = gridfile::GridPathFromRasterTable(table);
    return platform::fileExists(grid) ? findGridFiles(tablePath) : GridFiles{table, grid, {}};
}

GridFiles targetFiles(const GridFiles& source, const char* targetTable) {
    const std::string table = settledTable(targetTable);
    const std::string grid =
        platform::resolvePath(platform::replaceExtension(table, gridfile::gridExtension(source.type)));
    require(gridfile::suitsNewGrid(table) && gridfile::suitsNewGrid(grid), status::cannotOpen, table);
    refuseToReplace(table, source.table);
    refuseToReplace(grid, source.grid);
    require(!platform::isReadOnly(grid), status::writeFailed, grid);
    gridfile::requireNoStranger(table, source.type);
    return {table, grid, source.type};
}

/// Whatever goes wrong with the files in `work` is a failed write.
void changeFiles(auto work) {
    gridfile::withFileStatus(work, status::writeFailed);
}

/// The table for its new place.
platform::NewFile prepareTable(const GridFiles& source, const GridFiles& target) {
    const std::optional<std::string> text =
        gridfile::withFileName(gridfile::readTableText(source.table), platform::fileNameOf(target.grid));
    if (!text) throw StatusError(status::cannotOpen, source.table + " names no file");
    platform::NewFile table(target.table);
    table.write(*text);
    return table;
}

void requireChangeable(const GridFiles& files) {
    for (const std::string& file : {files.grid, files.table})
        require(!platform::isReadOnly(file), status::writeFailed, file);
}

}  // namespace

LuErrorCode luCopyGrid(const char* sourceTable, const char* targetTable) {
    return runOperation([&] {
        const GridFiles source = findGridFiles(sourceTable);
        const GridFiles target = targetFiles(source, targetTable);
        changeFiles([&] {
            platform::NewFile table = prepareTable(source, target);
            const platform::File cells(source.grid, platform::OpenMode::Read);
            platform::NewFile grid(target.grid);
            grid.append(cells, cells.size());
            platform::commitTogether(grid, table);
        });
    });
}

LuErrorCode luRenameGrid(const char* oldTable, const char* newTable) {
    return runOperation([&] {
        const GridFiles source = findGridFiles(oldTable);
        const GridFiles target = targetFiles(source, newTable);
        requireChangeable(source);
        changeFiles([&] {
            platform::FileSet changes;
            changes.add(platform::NewFile::twinOf(source.grid, target.grid));
            changes.add(prepareTable(source, target));
            changes.remove(source.table);
            changes.remove(source.grid);
            changes.commit();
        });
    });
}

LuErrorCode luDeleteGrid(const char* table) {
    return runOperation([&] {
        const GridFiles files = filesToDelete(table);
        requireChangeable(files);
        changeFiles([&] {
            platform::FileSet changes;
            changes.remove(files.table);
            changes.remove(files.grid);
            changes.commit();
        });
    });
}

LuErrorCode GridCheck(GridHeader* grid) {
    return runOperation([&] {
        const std::optional<std::uint64_t> size = platform::fileSize(validGrid(grid).gridPath);
        if (!size) return status::cannotOpen;
        return *size >= grid->endOfCells() ? status::ok : status::readFailed;
    });
}

}  // namespace spatial
